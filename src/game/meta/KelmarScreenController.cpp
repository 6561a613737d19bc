#include "game/meta/KelmarScreenController.h"

#include "engine/audio/AudioManager.h"
#include "engine/render/Material.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Controls.h"
#include "game/meta/kit/ViewExtensions.h"
#include "game/playback/SceneRenderSettings.h"

using namespace Engine;

namespace Kelmar {

void KelmarScreenController::Describe(TypeBuilder<KelmarScreenController>& type) {
    type.Base<BaseScreenController>()
        .Field<&KelmarScreenController::_backButtons>("backButtons")
        .Field<&KelmarScreenController::CurrenciesInOverlay>("CurrenciesInOverlay");
}

void KelmarScreenController::OnScreenOpened() {
    BaseScreenController::OnScreenOpened();
    AudioManager::Play("menu_open_close");
}
void KelmarScreenController::OnScreenClosing() {
    BaseScreenController::OnScreenClosing();
    AudioManager::Play("menu_open_close");
}
void KelmarScreenController::HandleBackKeyPress() {
    for (const Ref<Button>& button : _backButtons) {
        if (!button || !button->IsActiveAndEnabled() || !button->IsInteractable()) continue;
        button->SignalClicked().Dispatch();
        return;
    }
}
void KelmarScreenController::OnScreenActiveChange(bool active) {
    BaseScreenController::OnScreenActiveChange(active);
    if (active) StartRoutine(ApplyRenderSettingsBeforeFocus());
}
// During a transition, the new screen is visible before it gets the focus. So the fog, light and sky of the new scene are applied early.
Routine KelmarScreenController::ApplyRenderSettingsBeforeFocus() {
    while (IsActive() && !HasFocus()) {
        if (ApplyRenderSettings()) co_return;
        co_await NextFrame();
    }
}

void KelmarScreenController::OnScreenFocusChange(bool hasFocus) {
    BaseScreenController::OnScreenFocusChange(hasFocus);
    if (!hasFocus) return;
    if (auto* views = Orvik::Core::AGame::Service<ViewExtensions>()) views->SetRequiredCurrencies(CurrenciesInOverlay);
    ApplyRenderSettings();
}
bool KelmarScreenController::ApplyRenderSettings() const {
    SceneRenderSettings settings;
    const bool hasSettings = SceneRenderSettings::TryGet(GetSceneObject().GetScene()->Name(), settings);
    if (hasSettings) settings.ApplyToCurrentScene();
    return hasSettings;
}

}  // namespace Kelmar
