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

// The rows of the settings window. Each row has a button that switches a setting on and off, and a toggle that shows its current value.
namespace Kelmar::UI {

class AToggleSettingButton : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<AToggleSettingButton>& type);
    virtual bool GetState() const = 0;
    virtual void SetState(bool value) = 0;  // saves and applies the value

protected:
    void OnWake() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    void OnClick();
    void Refresh();

    Engine::Ref<Engine::Button> _Button;  // if null, the Button on the same object is used
    Engine::Ref<Orvik::StateControls::Toggle::AToggleableBehaviour> _ButtonStateToggle;
};

// Switches the flag of AppDataSO that is saved under `_Key`. To add a setting, add a flag to AppDataSO and a row to the window.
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
