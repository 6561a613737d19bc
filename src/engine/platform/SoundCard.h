#pragma once
#include <AL/alc.h>

namespace Engine {

ALCdevice* OpenSoundCard();  // the system's output device; none where there is none

// Before the sound library's first call, whatever it is: the drivers keep their complaints from standard error, and the system may move
// the game's sound to another output.
void PrepareSoundLibrary();

}  // namespace Engine
