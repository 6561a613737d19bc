#include "engine/core/Type.h"
#include "game/RegisterGame.h"
#include "game/flow/states/GameState.h"
#include "game/playback/sounds/SoundManager.h"
#include "game/playback/sounds/ToggleSoundButton.h"

using namespace Engine;

namespace Kelmar {

void RegisterLevelSoundTypes() {
    RegisterType<Sound::KelmarSoundMixer>();
    RegisterType<Sound::SoundManager>();
    RegisterType<Sound::ToggleSoundButton>();
}

}  // namespace Kelmar
