#include "game/items/offers/Bundles.h"

#include "framework/rewards/currency/CurrencyRewards.h"
#include "framework/rewards/offers/OfferManager.h"
#include "game/items/kinds/OutfitDefinition.h"
#include "game/items/kinds/WeaponItem.h"

using namespace Engine;
using namespace Kelmar::Items;
using Orvik::Offers::IOfferInstance;

namespace Kelmar::Entities::Bundles {

void BundleOfferDefinition::Describe(TypeBuilder<BundleOfferDefinition>& type) {
    type.Base<PackOfferDefinition>()
        .Field<&BundleOfferDefinition::_OfferNameLocalized>("_OfferNameLocalized")
        .Field<&BundleOfferDefinition::_OutfitDefinition>("_OutfitDefinition")
        .Field<&BundleOfferDefinition::_WeaponDefinition>("_WeaponDefinition")
        .Field<&BundleOfferDefinition::_AvailabilityCondition>("_AvailabilityCondition")
        .Field<&BundleOfferDefinition::_BackgroundColor>("_BackgroundColor")
        .Field<&BundleOfferDefinition::_GlowColor>("_GlowColor")
        .Json<&BundleOfferDefinition::_OfferNameLocalized>("name")
        .Json<&BundleOfferDefinition::_OutfitDefinition>("outfit")
        .Json<&BundleOfferDefinition::_WeaponDefinition>("weapon")
        .Json<&BundleOfferDefinition::_BackgroundColor>("bg")
        .Json<&BundleOfferDefinition::_GlowColor>("glow");
}
bool BundleOfferDefinition::CheckAvailability() const {
    const auto* outfit = _Common::ItemsCache<Outfits::OutfitItem>::Find(_OutfitDefinition);
    if (!outfit || outfit->IsOwned()) return false;
    return !_AvailabilityCondition || _AvailabilityCondition->Evaluate();
}
std::shared_ptr<IOfferInstance> BundleOfferDefinition::CreateOfferInstance(bool /*noConditionalCheck*/) {
    const auto bundleReward = std::make_shared<Orvik::Rewards::MultiRewardInstance>();
    bundleReward->AddReward(std::make_shared<Outfits::OutfitRewardInstance>(_OutfitDefinition));

    // A bundle from the remote values may contain a weapon that this version of the game does not have.
    if (_WeaponDefinition && _WeaponDefinition->IsValid())
        bundleReward->AddReward(std::make_shared<Weapons::WeaponRewardInstance>(_WeaponDefinition));

    auto furtherReward = RewardDefinition() ? RewardDefinition()->TryCreateReward() : nullptr;
    if (furtherReward) bundleReward->AddReward(std::move(furtherReward));
    return std::make_shared<Orvik::Offers::OfferInstance>(OfferID(), bundleReward);
}

static BundlesOfferGenerator::OfferList FilterAvailable(BundlesOfferGenerator::OfferList offers) {
    std::erase_if(offers, [](const auto& offer) { return !offer->CheckAvailability(); });
    return offers;
}
void BundlesOfferGenerator::Describe(TypeBuilder<BundlesOfferGenerator>& type) {
    type.Base<APackOfferGenerator>()
        .Field<&BundlesOfferGenerator::_BundleOffers>("_BundleOffers")
        .Field<&BundlesOfferGenerator::_BundleOffersRemoteUpdater>("_BundleOffersRemoteUpdater");
}
std::vector<Orvik::Offers::Definitions::PackOfferDefinition::Ptr> BundlesOfferGenerator::RealCurrencyOffers() const {
    return {_BundleOffers.begin(), _BundleOffers.end()};
}
BundlesOfferGenerator::Offer BundlesOfferGenerator::GetClosestOfferForCurrency(const Orvik::CurrencySystem::ICurrencyAmount& amount) const {
    return GetClosestOffer(FilterAvailable(_BundleOffers), amount);
}
void BundlesOfferGenerator::UpdateOffers() {
    _BundleOffersRemoteUpdater.UpdateValue<OfferList>({this, &BundlesOfferGenerator::OnRemoteOffers});
}
// Returns true for a currency reward whose currency is unknown or whose amount is not positive.
static bool IsInvalidCurrencyReward(const Orvik::Rewards::IRewardDefinition* reward) {
    const auto* currencyReward = dynamic_cast<const Orvik::Rewards::CurrencyRewards::CurrencyIntRewardDefinition*>(reward);
    if (!currencyReward) return false;
    const bool isCurrencyKnown = currencyReward->CurrencyDefinition() && currencyReward->CurrencyDefinition()->IsValid();
    return !isCurrencyKnown || currencyReward->Value() <= 0;
}
void BundlesOfferGenerator::OnRemoteOffers(const OfferList& offers, Orvik::RemoteData::RemoteUpdateResolveResult result) {
    if (result != Orvik::RemoteData::RemoteUpdateResolveResult::Success) return;
    _BundleOffers = offers;
    std::erase_if(_BundleOffers, [](const auto& offer) { return !offer || offer->OfferID().empty() || !offer->Outfit(); });

    // Remove invalid currency rewards, but keep the bundles.
    for (const auto& offer : _BundleOffers)
        if (IsInvalidCurrencyReward(offer->RewardDefinition().get())) offer->SetRewardDefinition(nullptr);
}

BundlesOfferGenerator::OfferList BundlesManager::GetAllOffers() const {
    const auto* offerManager = Orvik::Core::AGame::Service<Orvik::Offers::IOfferManager>();
    const auto* generator = offerManager ? offerManager->GetOfferGenerator<BundlesOfferGenerator>() : nullptr;
    return generator ? generator->BundleOffers() : BundlesOfferGenerator::OfferList();
}
BundlesOfferGenerator::OfferList BundlesManager::GetAllAvailableOffers() const { return FilterAvailable(GetAllOffers()); }
BundleOfferDefinition::Ptr BundlesManager::TryGetOffer(const std::string& id) const {
    for (auto& offer : GetAllOffers())
        if (offer->OfferID() == id) return offer;
    return nullptr;
}

}  // namespace Kelmar::Entities::Bundles
