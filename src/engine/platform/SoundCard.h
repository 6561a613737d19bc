#pragma once
#include <AL/alc.h>

namespace Engine {

ALCdevice* OpenSoundCard();  // the system's output device; none where there is none

// Keeps the drivers' own complaints from standard error. They look for a device with the sound library's first call, whatever it is.
void QuietenSoundDrivers();

}  // namespace Engine
