#pragma once

struct ALCdevice_struct;

namespace Engine {

// The system's output device, opened; none where there is none. Its drivers' own complaints are kept from standard error.
ALCdevice_struct* OpenSoundCard();

}  // namespace Engine
