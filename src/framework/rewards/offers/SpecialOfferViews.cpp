#include "framework/rewards/offers/SpecialOfferViews.h"

#include "engine/scene/SceneObject.h"
#include "engine/text/Label.h"
#include "engine/ui/Controls.h"
#include "framework/rewards/display/RewardDisplayControllers.h"
#include "framework/sequencing/timers/TimerViews.h"

using namespace Engine;
using Orvik::SpecialOffers::Core::ASpecialOffersManager;
using Orvik::SpecialOffers::Core::ThrowIfInvalidTimerState;
using Orvik::Timer::BaseTimerController;
using Orvik::Timer::TimerState;

namespace Orvik::SpecialOffers::Impl {

static ASpecialOffersManager* Manager() { return Orvik::Core::AGame::Service<ASpecialOffersManager>(); }
static BaseTimerController* OfferTimer() { return Manager() ? Manager()->SpecialOfferTimer() : nullptr; }
static BaseTimerController* CooldownTimer() { return Manager() ? Manager()->SpecialOfferCooldownTimer() : nullptr; }

namespace Display {

void SpecialOfferDisplay::Describe(TypeBuilder<SpecialOfferDisplay>& type) {
    type.Base<AViewBehaviour>()
        .Field<&SpecialOfferDisplay::RewardInstanceDisplay>("RewardInstanceDisplay")
        .Field<&SpecialOfferDisplay::TimerView>("TimerView")
        .Field<&SpecialOfferDisplay::OfferName>("OfferName")
        .Field<&SpecialOfferDisplay::DiscountPercentageDisplay>("DiscountPercentageDisplay");
}
void SpecialOfferDisplay::SetOffer(const OfferPtr& offer) {
    _currentOffer = offer;
    if (!offer) return;

    RewardInstanceDisplay->CleanDisplay();
    RewardInstanceDisplay->SetRewardInstance(offer->RewardInstance().get());
    if (DiscountPercentageDisplay) DiscountPercentageDisplay->SetText("-" + std::to_string(offer->PercentDiscount()) + "%");

    auto* manager = Manager();
    if (!manager) return;
    const auto definition = manager->TryGetOfferByID(offer->OfferID());
    if (OfferName && definition) OfferName->SetText(definition->OfferName().GetTranslation());
    manager->RegisterSpecialOfferShown(offer->OfferID());  // saves the current time, so that the offer is not shown again too soon
}
void SpecialOfferDisplay::OnShow() {
    AViewBehaviour::OnShow();
    if (BaseTimerController* timer = OfferTimer()) TimerView->SetBaseTimerController(timer);
}

void ShopSpecialOfferDisplay::Describe(TypeBuilder<ShopSpecialOfferDisplay>& type) {
    type.Base<AViewBehaviour>()
        .Field<&ShopSpecialOfferDisplay::InactiveOfferSceneObject>("InactiveOfferSceneObject")
        .Field<&ShopSpecialOfferDisplay::CooldownSceneObject>("CooldownSceneObject")
        .Field<&ShopSpecialOfferDisplay::ActiveOfferSceneObject>("ActiveOfferSceneObject")
        .Field<&ShopSpecialOfferDisplay::SpecialOfferDisplay>("SpecialOfferDisplay")
        .Field<&ShopSpecialOfferDisplay::CooldownTimerView>("CooldownTimerView");
}
void ShopSpecialOfferDisplay::OnShow() {
    AViewBehaviour::OnShow();
    if (auto* timer = OfferTimer())
        ListenWhileShown(timer->SignalOnTimerStateChange, {this, &ShopSpecialOfferDisplay::OnOfferTimerStateChange});
    if (auto* timer = CooldownTimer()) {
        ListenWhileShown(timer->SignalOnTimerStateChange, {this, &ShopSpecialOfferDisplay::OnCooldownTimerStateChange});
        OnCooldownTimerStateChange(timer->State());
    }
    UpdateDisplay();
}
void ShopSpecialOfferDisplay::UpdateDisplay() {
    auto* manager = Manager();
    const OfferPtr offer = manager && manager->IsOfferTimerRunning() ? manager->GetActiveOffer() : nullptr;
    ActiveOfferSceneObject->SetActive(offer != nullptr);
    InactiveOfferSceneObject->SetActive(!offer);
    if (offer) SpecialOfferDisplay->SetOffer(offer);
}
void ShopSpecialOfferDisplay::OnOfferTimerStateChange(TimerState newState) {
    ThrowIfInvalidTimerState(newState);
    if (newState == TimerState::Running || newState == TimerState::Expired) UpdateDisplay();
}
void ShopSpecialOfferDisplay::OnCooldownTimerStateChange(TimerState newState) {
    ThrowIfInvalidTimerState(newState);
    const bool isRunning = newState == TimerState::Running;
    CooldownTimerView->SetBaseTimerController(isRunning ? CooldownTimer() : nullptr);
    CooldownSceneObject->SetActive(isRunning);
    if (newState == TimerState::Expired && !Manager()->IsOfferTimerRunning()) Manager()->TryStartOffer();
}

}  // namespace Display

void SpecialOfferButton::Describe(TypeBuilder<SpecialOfferButton>& type) {
    type.Base<ParentViewBehaviour>()
        .Field<&SpecialOfferButton::OfferButton>("OfferButton")
        .Field<&SpecialOfferButton::ShowOfferWindowAfterClick>("ShowOfferWindowAfterClick")
        .Field<&SpecialOfferButton::TimerView>("TimerView")
        .Field<&SpecialOfferButton::RewardDisplay>("RewardDisplay");
}
void SpecialOfferButton::OnShowView(View::BaseParentViewBehaviour* parentView) {
    ParentViewBehaviour::OnShowView(parentView);
    BaseTimerController* timer = OfferTimer();
    if (!timer) return;
    timer->SignalOnTimerStateChange.AddListener({this, &SpecialOfferButton::OnOfferTimerStateChange});
    OnOfferTimerStateChange(timer->State());
}
void SpecialOfferButton::OnHideView(View::BaseParentViewBehaviour* parentView) {
    if (auto* timer = OfferTimer()) timer->SignalOnTimerStateChange.RemoveListener({this, &SpecialOfferButton::OnOfferTimerStateChange});
    ParentViewBehaviour::OnHideView(parentView);
}
void SpecialOfferButton::OnShow() {
    ParentViewBehaviour::OnShow();
    if (BaseTimerController* timer = OfferTimer()) TimerView->SetBaseTimerController(timer);
    if (OfferButton && ShowOfferWindowAfterClick) ListenWhileShown(OfferButton->SignalClicked(), {this, &SpecialOfferButton::OnClick});
}
void SpecialOfferButton::OnOfferTimerStateChange(TimerState newState) {
    ThrowIfInvalidTimerState(newState);
    const OfferPtr offer = Manager()->GetActiveOffer();
    const bool isActive = newState == TimerState::Running || newState == TimerState::Paused;
    if (isActive && offer && RewardDisplay) RewardDisplay->SetRewardPack(offer);
}
void SpecialOfferButton::OnClick() {
    if (auto* manager = Manager()) manager->ShowActiveOffer();
}

}  // namespace Orvik::SpecialOffers::Impl
