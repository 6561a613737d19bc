#include "game/items/offers/BundlesWindow.h"

#include "engine/core/Random.h"
#include "engine/motion/Animator.h"
#include "engine/scene/Instantiate.h"
#include "engine/text/Label.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Image.h"
#include "framework/core/SceneExtensions.h"
#include "framework/core/game/KelmarGame.h"
#include "framework/rewards/display/RewardDisplayControllers.h"
#include "game/flow/events/GameplayEvents.h"
#include "game/items/offers/PackOffers.h"
#include "game/items/visuals/OutfitDisplay.h"
#include "game/items/visuals/WeaponDisplay.h"

using namespace Engine;
using namespace Kelmar::Items;
using Orvik::Core::AGame;

namespace Kelmar::Entities::Bundles {

void BundleDisplayController::Describe(TypeBuilder<BundleDisplayController>& type) {
    type.Base<Component>()
        .Field<&BundleDisplayController::_LabelText>("_LabelText")
        .Field<&BundleDisplayController::_OutfitDisplay>("_OutfitDisplay")
        .Field<&BundleDisplayController::_WeaponDisplay>("_WeaponDisplay")
        .Field<&BundleDisplayController::_RewardDisplay>("_RewardDisplay")
        .Field<&BundleDisplayController::_outfitDisplayAnimator>("_outfitDisplayAnimator")
        .Field<&BundleDisplayController::_backgroundImage>("_backgroundImage")
        .Field<&BundleDisplayController::_glowImage>("_glowImage")
        .Field<&BundleDisplayController::_TakeButton>("_TakeButton");
}
void BundleDisplayController::OnStart() {
    constexpr int DanceCount = 7;
    _outfitDisplayAnimator->SetInteger("RandomDance", GlobalRandom().Range(0, DanceCount));
    _TakeButton->SignalClicked().AddListener({this, &BundleDisplayController::OnTakeClicked});
}
void BundleDisplayController::SetOffer(BundleOfferDefinition::Ptr offer) {
    if (!offer) return;
    _offer = std::move(offer);

    if (_LabelText) _LabelText->SetText(_offer->OfferName().ToText());
    _RewardDisplay->CleanDisplay();
    _OutfitDisplay->LinkItem(_Common::ItemsCache<Outfits::OutfitItem>::Find(_offer->Outfit()));
    _WeaponDisplay->LinkItem(_Common::ItemsCache<Weapons::WeaponItem>::Find(_offer->Weapon()));
    if (_offer->RewardDefinition()) {
        const auto reward = _offer->RewardDefinition()->CreateReward();
        _RewardDisplay->SetRewardInstance(reward.get());
    }
    _backgroundImage->SetColor(_offer->BackgroundColor());
    _glowImage->SetColor(_offer->GlowColor());
}
void BundleDisplayController::OnTakeClicked() {
    if (!_offer || !_offer->CheckAvailability()) return;
    if (!Offers::TryClaimPack(*_offer, *_TakeButton)) return;
    SignalTaken.Dispatch();
    if (auto* bundlesManager = AGame::Service<BundlesManager>()) bundlesManager->BundleTakenSignal.Dispatch();
}

void BundlesWindowController::Describe(TypeBuilder<BundlesWindowController>& type) {
    type.Base<BaseKelmarWindowController>()
        .Field<&BundlesWindowController::_ContentRoot>("_ContentRoot")
        .Field<&BundlesWindowController::_Template>("_Template");
}
void BundlesWindowController::OnWake() {
    BaseKelmarWindowController::OnWake();
    KelmarGame::EventAggregator().Register<Events::EventOfferBought>({this, &BundlesWindowController::OnOfferBought});
}
void BundlesWindowController::OnOfferBought(const Events::EventOfferBought& event) {
    if (IsVisible() && std::dynamic_pointer_cast<BundleOfferDefinition>(event.Offer)) CloseWindow();
}
void BundlesWindowController::OnShowView(Orvik::View::BaseParentViewBehaviour* parentView) {
    BaseKelmarWindowController::OnShowView(parentView);
    RefreshBundles();  // creates views, which may stay hidden if they are created in OnShow()
}
void BundlesWindowController::RefreshBundles() {
    Orvik::Core::ExtensionMethods::TransformExtensions::DestroyChildren(*_ContentRoot);
    const auto* bundlesManager = AGame::Service<BundlesManager>();
    if (!bundlesManager) return;
    for (const BundleOfferDefinition::Ptr& offer : bundlesManager->GetAllAvailableOffers()) {
        BundleDisplayController& display = *Instantiate(_Template, _ContentRoot);
        display.SetOffer(offer);
        display.SignalTaken.AddListener({this, &BundlesWindowController::OnBundleTaken});
    }
}
void BundlesWindowController::OnBundleTaken() {
    if (AGame::RequiredService<BundlesManager>().HasAnyAvailableOffers())
        RefreshBundles();
    else
        CloseWindow();
}

void BundlesAutoSlide::OnWake() {
    AutoSlideByGameState::OnWake();
    auto* bundlesManager = AGame::Service<BundlesManager>();
    if (bundlesManager) bundlesManager->BundleTakenSignal.AddListener({this, &BundlesAutoSlide::UpdateState});
}
bool BundlesAutoSlide::IsActive() const {
    if (!AutoSlideByGameState::IsActive()) return false;
    const auto* bundlesManager = AGame::Service<BundlesManager>();
    return bundlesManager && bundlesManager->HasAnyAvailableOffers();
}

}  // namespace Kelmar::Entities::Bundles
