#include "game/meta/kit/widgets/ViewWidgets.h"

#include "engine/platform/Phone.h"
#include "engine/ui/Controls.h"
#include "framework/core/game/KelmarGame.h"
#include "framework/ui/states/Toggles.h"
#include "framework/view/window/WindowManager.h"
#include "game/flow/events/GameplayEvents.h"
#include "game/flow/flows/GameProgressManager.h"
#include "game/flow/manager/GameplayManager.h"

using namespace Engine;
using namespace Orvik::View;
using Kelmar::Events::EventNewLevel;

namespace Kelmar::UI {

void ToggleStatesBar::Describe(TypeBuilder<ToggleStatesBar>& type) { type.Base<Component>().Field<&ToggleStatesBar::_Blips>("_Blips"); }
void ToggleStatesBar::SetActiveCount(int count) {
    for (int i = 0; i < static_cast<int>(_Blips.size()); ++i) _Blips[static_cast<std::size_t>(i)]->SetState(i < count);
}

void HideUntilLevel::Describe(TypeBuilder<HideUntilLevel>& type) {
    type.Base<AViewBehaviour>().Field<&HideUntilLevel::_MinLevelIndex>("_MinLevelIndex");
}
void HideUntilLevel::OnShowView(BaseParentViewBehaviour* parentView) {
    AViewBehaviour::OnShowView(parentView);
    Refresh();
    auto& bus = KelmarGame::EventAggregator();
    bus.Unregister<EventNewLevel>({this, &HideUntilLevel::OnNewLevel});  // avoids a second registration if the view is already shown
    bus.Register<EventNewLevel>({this, &HideUntilLevel::OnNewLevel});
}
void HideUntilLevel::OnHideView(BaseParentViewBehaviour* parentView) {
    if (auto* bus = Orvik::Core::AGame::Service<Orvik::Core::Events::EventAggregator>())
        bus->Unregister<EventNewLevel>({this, &HideUntilLevel::OnNewLevel});
    AViewBehaviour::OnHideView(parentView);
}
void HideUntilLevel::Refresh() {
    auto* progress = Orvik::Core::AGame::Service<Worlds::GameProgressManager>();
    const bool isLevelReached = progress && progress->Main().CurrentLevelIndex() >= _MinLevelIndex;
    if (isLevelReached != GetSceneObject().IsActive()) GetSceneObject().SetActive(isLevelReached);
}

void TapToPlayBand::Describe(TypeBuilder<TapToPlayBand>& type) { type.Base<Component>().Field<&TapToPlayBand::_band>("band"); }
void TapToPlayBand::OnFrame() {
    const bool acceptsTap = Gameplay::GameplayManager::AcceptsTapToPlay();
    const auto* windows = KelmarGame::WindowMgr();
    const bool isWindowOpen = windows && !windows->OpenedWindows().empty();
    if (acceptsTap && isWindowOpen) return;  // the band must not appear behind a window
    _band->SetActive(acceptsTap);
}

void OpenLinkOnClick::Describe(TypeBuilder<OpenLinkOnClick>& type) { type.Base<Component>().Field<&OpenLinkOnClick::url>("url"); }
void OpenLinkOnClick::OnStart() {
    const Ref<Button> button = Get<Button>();
    button->SignalClicked().AddListener({this, &OpenLinkOnClick::OpenURL});
}
void OpenLinkOnClick::OpenURL() { Phone::Current().OpenUrl(url); }

}  // namespace Kelmar::UI
