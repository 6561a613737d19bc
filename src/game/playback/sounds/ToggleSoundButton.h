#pragma once
#include <array>

#include "engine/core/EnumName.h"
#include "engine/scene/Component.h"

namespace Engine {
class Button;
}
namespace Orvik::StateControls::Toggle {
class AToggleableBehaviour;
}

namespace Kelmar::Sound {
class SoundManager;

// Makes a button switch one of the mute settings of SoundManager.
class ToggleSoundButton : public Engine::Component {
public:
    enum class MuteOptions : int { MuteAll = 0, MuteMusic = 1, MuteEffects = 2 };
    static void Describe(Engine::TypeBuilder<ToggleSoundButton>& type);

protected:
    void OnWake() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    bool IsMuted() const;
    void OnClicked();
    void OnMuteAllChanged();
    void OnMuteMusicChanged();
    void OnMuteEffectsChanged();

    Engine::Ref<Orvik::StateControls::Toggle::AToggleableBehaviour> _SoundToggle;
    MuteOptions _MuteOption = MuteOptions::MuteAll;
    Engine::Ref<Engine::Button> _button;
    Engine::Ref<SoundManager> _soundManager;
};
inline std::array<Engine::EnumName, 3> EnumNames(ToggleSoundButton::MuteOptions) {
    return {{{"MuteAll", 0}, {"MuteMusic", 1}, {"MuteEffects", 2}}};
}

}  // namespace Kelmar::Sound
