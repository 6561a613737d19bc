#pragma once
#include <AL/alc.h>

namespace Engine {

ALCdevice* OpenSoundCard();  // the default output device of the system, or null

// Has to be called before any function of OpenAL. Keeps the messages of audio drivers off standard error, and lets the system move the
// game's sound to another output device.
void PrepareSoundLibrary();

}  // namespace Engine
