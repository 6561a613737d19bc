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

// Stores the name under which a sound group is played. Belongs on the root object of the sound group's template.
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

// Adds the sound groups of the current skin to the AudioManager as child objects, in place of earlier skin sound groups. This component
// must wake before the AudioManager, because the AudioManager collects its sound groups when it wakes.
class GameFactoryAudioManager : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<GameFactoryAudioManager>& type);
    static Skin::GameFactorySkin* CurrentGameFactorySkin();
    void OnBeforeAudioAwake(Engine::AudioManager& audioManager);

protected:
    void OnWake() override;
};

}  // namespace Orvik::GameFactory::Utils
