#pragma once
#include <string>

#include "engine/core/TypeBuilder.h"
#include "engine/scene/Component.h"

namespace Engine {
class Button;
}
namespace Orvik::StateControls::Toggle {
class AToggleableBehaviour;
}

// The rows of the settings window: a button that turns something on and off, and a toggle that shows how it stands.
namespace Kelmar::UI {

class AToggleSettingButton : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<AToggleSettingButton>& type);
    virtual bool GetState() const = 0;
    virtual void SetState(bool value) = 0;  // stores and applies it

protected:
    void OnWake() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    void OnClick();
    void Refresh();

    Engine::Ref<Engine::Button> _Button;  // none: the one on its object
    Engine::Ref<Orvik::StateControls::Toggle::AToggleableBehaviour> _ButtonStateToggle;
};

// Turns a saved flag on and off by the key it has in the file: a new switch is a member with its key in AppDataSO and a row in the
// window. Whoever heeds the flag asks for it when it matters.
class ToggleSettingButton : public AToggleSettingButton {
public:
    static void Describe(Engine::TypeBuilder<ToggleSettingButton>& type);
    bool GetState() const override;
    void SetState(bool value) override;

private:
    void CheckKey() const;
    std::string _Key;
};

class ToggleShadowsButton : public AToggleSettingButton {
public:
    static void Describe(Engine::TypeBuilder<ToggleShadowsButton>& type) { type.Base<AToggleSettingButton>(); }
    bool GetState() const override;
    void SetState(bool value) override;
};
class ToggleShadowTrailButton : public AToggleSettingButton {
public:
    static void Describe(Engine::TypeBuilder<ToggleShadowTrailButton>& type) { type.Base<AToggleSettingButton>(); }
    bool GetState() const override;
    void SetState(bool value) override;
};
class ToggleOutlinesButton : public AToggleSettingButton {
public:
    static void Describe(Engine::TypeBuilder<ToggleOutlinesButton>& type) { type.Base<AToggleSettingButton>(); }
    bool GetState() const override;
    void SetState(bool value) override;
};

}  // namespace Kelmar::UI
namespace Kelmar::Mobile {

class ToggleVibrationsButton : public UI::AToggleSettingButton {
public:
    static void Describe(Engine::TypeBuilder<ToggleVibrationsButton>& type) { type.Base<AToggleSettingButton>(); }
    bool GetState() const override;
    void SetState(bool value) override;
};

}  // namespace Kelmar::Mobile
