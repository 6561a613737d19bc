#include "services/ads/OfferWallButtons.h"

#include "engine/core/Error.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Graphic.h"
#include "framework/data/TweenExtensions.h"
#include "framework/rewards/currency/CurrencyRewardClaimers.h"
#include "framework/ui/states/ToggleableBehaviour.h"
#include "framework/view/window/WindowDefinition.h"

using namespace Engine;
using Orvik::Core::AGame;
using Orvik::Rewards::CurrencyRewards::IGlobalCurrencyClaimer;

namespace Orvik::Adverts::OfferWallUtils {

void OpenOfferWallButton::Describe(TypeBuilder<OpenOfferWallButton>& type) {
    type.Base<ParentViewBehaviour>()
        .Field<&OpenOfferWallButton::_button>("_button")
        .Field<&OpenOfferWallButton::WhenOfferWallAvailabilityChanged>("WhenOfferWallAvailabilityChanged")
        .Field<&OpenOfferWallButton::_toggleableBehaviour>("_toggleableBehaviour")
        .Field<&OpenOfferWallButton::PlacementID>("PlacementID");
}
Button* OpenOfferWallButton::Button() const { return _button ? _button.Get() : Get<Engine::Button>(); }
void OpenOfferWallButton::OnShow() {
    ParentViewBehaviour::OnShow();
    if (auto* ads = AGame::Service<IAds>()) {  // not ListenWhileShown: SetButtonActive may hide this view, and has to show it again
        ads->OnOfferWallLoadedChangeSignal.AddListener({this, &OpenOfferWallButton::OnAvailabilityChanged});
        ads->OnOfferWallVisibleChangeSignal.AddListener({this, &OpenOfferWallButton::OnVisibilityChanged});
    }
    if (Button()) ListenWhileShown(Button()->SignalClicked(), {this, &OpenOfferWallButton::OnClick});
    UpdateState(IsOfferWallAndRewardReady());
}
bool OpenOfferWallButton::IsOfferWallAndRewardReady() const {
    const auto* ads = AGame::Service<IAds>();
    return ads && ads->IsOfferWallReady();
}
void OpenOfferWallButton::OnAvailabilityChanged(bool) {
    if (IsViewVisible()) UpdateState(IsOfferWallAndRewardReady());
}
void OpenOfferWallButton::OnVisibilityChanged(bool visible) {
    if (!IsViewVisible()) return;
    SignalOfferWallVisible.Dispatch(visible);
    UpdateState(IsOfferWallAndRewardReady());
}
void OpenOfferWallButton::OnClick() {
    auto* ads = AGame::Service<IAds>();
    if (!ads || !ads->ShowOfferWallIfReady(PlacementID.empty() ? Placement() : PlacementID)) OnFailedToShowOfferWall();
    UpdateState(false);  // until the offer wall reports a change
}
void OpenOfferWallButton::OnFailedToShowOfferWall() {
    SignalOfferWallAvailable.Dispatch();
    UpdateState(IsOfferWallAndRewardReady());
}
void OpenOfferWallButton::UpdateState(bool ready) {
    Engine::Button* button = Button();
    switch (WhenOfferWallAvailabilityChanged) {
        case ActionOnOfferWallAvailabilityChanged::SetButtonInteractable:
            if (button) button->SetInteractable(ready);
            break;
        case ActionOnOfferWallAvailabilityChanged::SetToggle:
            if (_toggleableBehaviour) _toggleableBehaviour->SetState(ready);
            break;
        case ActionOnOfferWallAvailabilityChanged::SetButtonActive:
            if (button) button->GetSceneObject().SetActive(ready);
            break;
        case ActionOnOfferWallAvailabilityChanged::SetGraphicAlpha:
            if (auto* graphic = button ? button->Get<Graphic>() : nullptr)
                Orvik::Utils::GraphicExtensionMethods::SetAlpha(*graphic, ready ? 1 : 0.5f);
            break;
        case ActionOnOfferWallAvailabilityChanged::DispatchEvent:
            break;
    }
}

// ---- Requesting credits

void AOfferWallCurrencyUpdateButton::Describe(TypeBuilder<AOfferWallCurrencyUpdateButton>& type) {
    type.Base<AViewBehaviour>()
        .Field<&AOfferWallCurrencyUpdateButton::_button>("_button")
        .Field<&AOfferWallCurrencyUpdateButton::IdlePreset>("IdlePreset")
        .Field<&AOfferWallCurrencyUpdateButton::WaitingForResultPreset>("WaitingForResultPreset")
        .Field<&AOfferWallCurrencyUpdateButton::FailedPreset>("FailedPreset")
        .Field<&AOfferWallCurrencyUpdateButton::NothingNewPreset>("NothingNewPreset");
}
Button* AOfferWallCurrencyUpdateButton::Button() const { return _button ? _button.Get() : Get<Engine::Button>(); }
void AOfferWallCurrencyUpdateButton::OnShow() {
    AViewBehaviour::OnShow();
    if (Button()) ListenWhileShown(Button()->SignalClicked(), {this, &AOfferWallCurrencyUpdateButton::OnClick});
    SetState(BtnState::Idle);
}
void AOfferWallCurrencyUpdateButton::SetState(BtnState state) {
    switch (state) {
        case BtnState::Idle:
            IdlePreset.Apply();
            break;
        case BtnState::WaitingForResult:
            WaitingForResultPreset.Apply();
            break;
        case BtnState::Failed:
            FailedPreset.Apply();
            break;
        case BtnState::NothingNew:
            NothingNewPreset.Apply();
            break;
        default:
            throw ArgumentRangeError("state", static_cast<int>(state));
    }
    _currentState = state;
}
void AOfferWallCurrencyUpdateButton::OnClick() {
    if (_currentState != BtnState::Idle) return;
    auto* ads = AGame::Service<IAds>();
    const auto answer = ads ? ads->GetOfferWallCurrencyUpdate() : std::nullopt;
    if (!answer) return SetState(BtnState::Failed);
    SetState(BtnState::WaitingForResult);
    answer->Then({this, &AOfferWallCurrencyUpdateButton::OnCurrencyUpdateReceived});
    answer->OnFail({this, &AOfferWallCurrencyUpdateButton::OnRequestFailed});
}
void AOfferWallCurrencyUpdateButton::OnCurrencyUpdateReceived(OfferWallCurrencyUpdates updates) {
    auto* manager = AGame::Service<IOfferWallManager>();
    if (!manager) return SetState(BtnState::Failed);
    IRewardInstance::Ptr reward;
    if (manager->TryGetRewardDifference(updates, reward))
        OnRewardReceived(reward);
    else
        SetState(BtnState::NothingNew);
}
void AOfferWallCurrencyUpdateButton::OnFailedToGetUpdate(const std::string&) { SetState(BtnState::Failed); }
void AOfferWallCurrencyUpdateButton::OnRewardReceived(const IRewardInstance::Ptr&) { SetState(BtnState::Idle); }

static void Confirm(IRewardInstance& reward) {
    Rewards::RewardUtils::ResetClaimedState(reward);
    AGame::RequiredService<IOfferWallManager>().ConfirmRewardsAsClaimed(reward);
}
bool AOfferWallCurrencyUpdateButton::ClaimReward(IRewardInstance& reward) {
    auto* claimer = AGame::Service<IGlobalCurrencyClaimer>();
    if (!claimer || !AGame::Service<IOfferWallManager>()) return false;
    if (!claimer->TryClaim(&reward)) return false;
    Confirm(reward);
    return true;
}
bool AOfferWallCurrencyUpdateButton::ClaimRewardSilently(IRewardInstance& reward) {
    auto* claimer = AGame::Service<IGlobalCurrencyClaimer>();
    if (!claimer || !AGame::Service<IOfferWallManager>()) return false;
    constexpr bool AllOrNothing = true;
    IGlobalCurrencyClaimer::DisplayUpdates updates;
    if (!claimer->TryClaimSilently(&reward, AllOrNothing, updates)) return false;
    Confirm(reward);
    return true;
}

void OfferWallCurrencyUpdateButton::Describe(TypeBuilder<OfferWallCurrencyUpdateButton>& type) {
    type.Base<AOfferWallCurrencyUpdateButton>().Field<&OfferWallCurrencyUpdateButton::ClaimRewardWindow>("ClaimRewardWindow");
}
void OfferWallCurrencyUpdateButton::OnRewardReceived(const IRewardInstance::Ptr& reward) {
    SetState(BtnState::Idle);
    if (ClaimRewardSilently(*reward)) OfferWallManager::ShowClaimedReward(reward, ClaimRewardWindow);
}

}  // namespace Orvik::Adverts::OfferWallUtils
