#pragma once
#include <string>

#include "engine/scene/Component.h"

namespace Engine {
class AudioManager;
class SoundGroup;
}  // namespace Engine
namespace Orvik::GameFactory::Skin {
class GameFactorySkin;
}

namespace Orvik::GameFactory::Utils {

// On the template of a sound group: the name by which the group is played.
class GameFactoryAudioGroupHandler : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<GameFactoryAudioGroupHandler>& type);

    Engine::SoundGroup* AudioGroup();
    const std::string& AudioGroupName() const { return audioGroupName; }
    void UpdateName() { SetName(audioGroupName); }
    void FromCurrentName() { audioGroupName = Name(); }

private:
    std::string audioGroupName;
    Engine::Ref<Engine::SoundGroup> _audioGroup;
};

// Puts the skin's sound groups under the audio manager before that one reads its groups. It must wake first.
class GameFactoryAudioManager : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<GameFactoryAudioManager>& type);
    static Skin::GameFactorySkin* CurrentGameFactorySkin();
    void OnBeforeAudioAwake(Engine::AudioManager& audioManager);

protected:
    void OnWake() override;
};

}  // namespace Orvik::GameFactory::Utils
