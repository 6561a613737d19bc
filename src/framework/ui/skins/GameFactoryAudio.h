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

// Holds the name by which a sound group is played. Belongs on the root of the group's template.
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

// Makes the current skin's sound groups children of the audio manager before it reads its groups. Must wake before the audio manager.
class GameFactoryAudioManager : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<GameFactoryAudioManager>& type);
    static Skin::GameFactorySkin* CurrentGameFactorySkin();
    void OnBeforeAudioAwake(Engine::AudioManager& audioManager);

protected:
    void OnWake() override;
};

}  // namespace Orvik::GameFactory::Utils
