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

    // Do not use ListenWhileShown() for these signals: UpdateState() may hide this view, and the signals have to show it again.
    if (auto* ads = AGame::Service<IAds>()) {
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
    const Placement placement = PlacementID.empty() ? Placement() : PlacementID;
    const bool isOpened = ads && ads->ShowOfferWallIfReady(placement);
    if (!isOpened) OnFailedToShowOfferWall();
    UpdateState(false);  // the button stays in this state until the offer wall reports a change or the view is shown again
}
void OpenOfferWallButton::OnFailedToShowOfferWall() {
    SignalOfferWallAvailable.Dispatch();
    UpdateState(IsOfferWallAndRewardReady());
}
static void SetHalfTransparent(const Button& button, bool isHalfTransparent) {
    auto* graphic = button.Get<Graphic>();
    const float alpha = isHalfTransparent ? 0.5f : 1;
    if (graphic) Orvik::Utils::GraphicExtensionMethods::SetAlpha(*graphic, alpha);
}
void OpenOfferWallButton::UpdateState(bool isAvailable) {
    using Action = ActionOnOfferWallAvailabilityChanged;
    Engine::Button* button = Button();
    switch (WhenOfferWallAvailabilityChanged) {
        case Action::SetToggle:
            if (_toggleableBehaviour) _toggleableBehaviour->SetState(isAvailable);
            break;
        case Action::SetButtonInteractable:
            if (button) button->SetInteractable(isAvailable);
            break;
        case Action::SetButtonActive:
            if (button) button->GetSceneObject().SetActive(isAvailable);
            break;
        case Action::SetGraphicAlpha:
            if (button) SetHalfTransparent(*button, !isAvailable);
            break;
        case Action::DispatchEvent:  // does not change the button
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

    // Ask the offer wall for the credits that the player has earned.
    auto* ads = AGame::Service<IAds>();
    const auto updatePromise = ads ? ads->GetOfferWallCurrencyUpdate() : std::nullopt;
    if (!updatePromise) {
        SetState(BtnState::Failed);
        return;
    }

    SetState(BtnState::WaitingForResult);
    updatePromise->Then({this, &AOfferWallCurrencyUpdateButton::OnCurrencyUpdateReceived});
    updatePromise->OnFail({this, &AOfferWallCurrencyUpdateButton::OnRequestFailed});
}
void AOfferWallCurrencyUpdateButton::OnCurrencyUpdateReceived(OfferWallCurrencyUpdates updates) {
    auto* manager = AGame::Service<IOfferWallManager>();
    if (!manager) {
        SetState(BtnState::Failed);
        return;
    }

    // The reward consists of the credits that have not been paid yet.
    IRewardInstance::Ptr reward;
    const bool hasReward = manager->TryGetRewardDifference(updates, reward);
    if (hasReward)
        OnRewardReceived(reward);
    else
        SetState(BtnState::NothingNew);
}
void AOfferWallCurrencyUpdateButton::OnFailedToGetUpdate(const std::string&) { SetState(BtnState::Failed); }
void AOfferWallCurrencyUpdateButton::OnRewardReceived(const IRewardInstance::Ptr&) { SetState(BtnState::Idle); }

static void ConfirmAsClaimed(IRewardInstance& reward) {
    // Record that the reward has been paid, so that the player does not receive it again. ConfirmRewardsAsClaimed() ignores rewards that
    // are already marked as claimed, so remove the mark first.
    Rewards::RewardUtils::ResetClaimedState(reward);
    AGame::RequiredService<IOfferWallManager>().ConfirmRewardsAsClaimed(reward);
}
bool AOfferWallCurrencyUpdateButton::ClaimReward(IRewardInstance& reward) {
    auto* claimer = AGame::Service<IGlobalCurrencyClaimer>();
    if (!claimer || !AGame::Service<IOfferWallManager>()) return false;
    if (!claimer->TryClaim(&reward)) return false;
    ConfirmAsClaimed(reward);
    return true;
}
bool AOfferWallCurrencyUpdateButton::ClaimRewardSilently(IRewardInstance& reward) {
    auto* claimer = AGame::Service<IGlobalCurrencyClaimer>();
    if (!claimer || !AGame::Service<IOfferWallManager>()) return false;
    constexpr bool allOrNothing = true;
    IGlobalCurrencyClaimer::DisplayUpdates ignoredUpdates;
    const bool isClaimed = claimer->TryClaimSilently(&reward, allOrNothing, ignoredUpdates);
    if (!isClaimed) return false;
    ConfirmAsClaimed(reward);
    return true;
}

void OfferWallCurrencyUpdateButton::Describe(TypeBuilder<OfferWallCurrencyUpdateButton>& type) {
    type.Base<AOfferWallCurrencyUpdateButton>().Field<&OfferWallCurrencyUpdateButton::ClaimRewardWindow>("ClaimRewardWindow");
}
void OfferWallCurrencyUpdateButton::OnRewardReceived(const IRewardInstance::Ptr& reward) {
    SetState(BtnState::Idle);
    const bool isClaimed = ClaimRewardSilently(*reward);
    if (isClaimed) OfferWallManager::ShowClaimedReward(reward, ClaimRewardWindow);
}

}  // namespace Orvik::Adverts::OfferWallUtils
