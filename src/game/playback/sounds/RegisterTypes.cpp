#include "engine/core/TypeBuilder.h"
#include "game/RegisterGame.h"
#include "game/playback/sounds/SoundManager.h"
#include "game/playback/sounds/SoundModel.h"
#include "game/playback/sounds/ToggleSoundButton.h"

using namespace Engine;

namespace Kelmar {

void RegisterLevelSoundTypes() {
    RegisterType<Sound::SoundManager>();
    RegisterType<Sound::SoundModel>();
    RegisterType<Sound::ToggleSoundButton>();
}

}  // namespace Kelmar
