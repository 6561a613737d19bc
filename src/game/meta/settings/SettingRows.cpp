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
    type.Base<AToggleSettingButton>().Field<&ToggleSettingButton::_Key>("_Key").AfterFill<&ToggleSettingButton::CheckKey>();
}
void ToggleSettingButton::CheckKey() const { static_cast<void>(::Data::AppDataSO().Flag(_Key)); }
bool ToggleSettingButton::GetState() const { return Data::SaveData::AppData().Flag(_Key); }
void ToggleSettingButton::SetState(bool value) { Data::SaveData::AppData().SetFlag(_Key, value); }

template <class Setting> static bool ValueOf(Setting& (GraphicsManager::*setting)()) {
    auto* graphics = Orvik::Core::AGame::Service<GraphicsManager>();
    return graphics && (graphics->*setting)().Value();
}
template <class Setting> static void SetValue(Setting& (GraphicsManager::*setting)(), bool value) {
    if (auto* graphics = Orvik::Core::AGame::Service<GraphicsManager>()) (graphics->*setting)().SetValue(value);
}
bool ToggleShadowsButton::GetState() const { return ValueOf(&GraphicsManager::ShadowSettings); }
void ToggleShadowsButton::SetState(bool value) { SetValue(&GraphicsManager::ShadowSettings, value); }
bool ToggleShadowTrailButton::GetState() const { return ValueOf(&GraphicsManager::TrailSettings); }
void ToggleShadowTrailButton::SetState(bool value) { SetValue(&GraphicsManager::TrailSettings, value); }
bool ToggleOutlinesButton::GetState() const { return ValueOf(&GraphicsManager::OutlineShaderSettings); }
void ToggleOutlinesButton::SetState(bool value) { SetValue(&GraphicsManager::OutlineShaderSettings, value); }

}  // namespace Kelmar::UI
namespace Kelmar::Mobile {

bool ToggleVibrationsButton::GetState() const { return Vibrations::VibrationsEnabled(); }
void ToggleVibrationsButton::SetState(bool value) { Vibrations::SetVibrationsEnabled(value); }

}  // namespace Kelmar::Mobile
