#pragma once
#include <AL/alc.h>

namespace Engine {

ALCdevice* OpenSoundCard();  // returns the default output device of the system, or null if it cannot be opened

// Configures OpenAL and the audio drivers. Must be called before any function of OpenAL. OpenSoundCard() calls PrepareSoundLibrary()
// itself.
void PrepareSoundLibrary();

}  // namespace Engine
