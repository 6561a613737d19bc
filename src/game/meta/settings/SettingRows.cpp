#include "game/meta/settings/SettingRows.h"

#include "engine/ui/Controls.h"
#include "framework/saving/game/AppDataSO.h"
#include "framework/saving/game/SaveData.h"
#include "framework/ui/states/ToggleableBehaviour.h"
#include "game/meta/settings/GraphicsManager.h"
#include "services/mobile/game/Vibrations.h"

using namespace Engine;

namespace Kelmar::UI {

void AToggleSettingButton::Describe(TypeBuilder<AToggleSettingButton>& type) {
    type.Base<Component>().Field<&AToggleSettingButton::_Button>("_Button").Field<&AToggleSettingButton::_ButtonStateToggle>(
        "_ButtonStateToggle");
}
void AToggleSettingButton::OnWake() {
    if (!_Button) _Button = Get<Button>();
}
void AToggleSettingButton::OnEnable() {
    if (_Button) _Button->SignalClicked().AddListener({this, &AToggleSettingButton::OnClick});
    Refresh();
}
void AToggleSettingButton::OnDisable() {
    if (_Button) _Button->SignalClicked().RemoveListener({this, &AToggleSettingButton::OnClick});
}
void AToggleSettingButton::OnClick() {
    SetState(!GetState());
    Refresh();
}
void AToggleSettingButton::Refresh() {
    if (_ButtonStateToggle) _ButtonStateToggle->SetState(GetState());
}

void ToggleSettingButton::Describe(TypeBuilder<ToggleSettingButton>& type) {
    type.Base<AToggleSettingButton>().Field<&ToggleSettingButton::_Key>("_Key").AfterFieldsLoaded<&ToggleSettingButton::CheckKey>();
}
void ToggleSettingButton::CheckKey() const {
    ::Data::AppDataSO defaults;
    static_cast<void>(defaults.Flag(_Key));  // throws a KeyNotFoundError if the key is unknown
}
bool ToggleSettingButton::GetState() const { return Data::SaveData::AppData().Flag(_Key); }
void ToggleSettingButton::SetState(bool value) { Data::SaveData::AppData().SetFlag(_Key, value); }

static GraphicsManager* Graphics() { return Orvik::Core::AGame::Service<GraphicsManager>(); }

bool ToggleShadowsButton::GetState() const { return Graphics() && Graphics()->ShadowSettings().Value(); }
void ToggleShadowsButton::SetState(bool value) {
    if (Graphics()) Graphics()->ShadowSettings().SetValue(value);
}
bool ToggleShadowTrailButton::GetState() const { return Graphics() && Graphics()->TrailSettings().Value(); }
void ToggleShadowTrailButton::SetState(bool value) {
    if (Graphics()) Graphics()->TrailSettings().SetValue(value);
}
bool ToggleOutlinesButton::GetState() const { return Graphics() && Graphics()->OutlineShaderSettings().Value(); }
void ToggleOutlinesButton::SetState(bool value) {
    if (Graphics()) Graphics()->OutlineShaderSettings().SetValue(value);
}

}  // namespace Kelmar::UI
namespace Kelmar::Mobile {

bool ToggleVibrationsButton::GetState() const { return Vibrations::VibrationsEnabled(); }
void ToggleVibrationsButton::SetState(bool value) { Vibrations::SetVibrationsEnabled(value); }

}  // namespace Kelmar::Mobile
