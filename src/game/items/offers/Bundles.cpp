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
    return outfit && !outfit->IsOwned() && (!_AvailabilityCondition || _AvailabilityCondition->Evaluate());
}
std::shared_ptr<IOfferInstance> BundleOfferDefinition::CreateOfferInstance(bool /*noConditionalCheck*/) {
    const auto content = std::make_shared<Orvik::Rewards::MultiRewardInstance>();
    content->AddReward(std::make_shared<Outfits::OutfitRewardInstance>(_OutfitDefinition));
    if (_WeaponDefinition && _WeaponDefinition->IsValid())  // a remote bundle may refer to a weapon that this version does not have
        content->AddReward(std::make_shared<Weapons::WeaponRewardInstance>(_WeaponDefinition));
    if (auto more = RewardDefinition() ? RewardDefinition()->TryCreateReward() : nullptr) content->AddReward(std::move(more));
    return std::make_shared<Orvik::Offers::OfferInstance>(OfferID(), content);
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
// A mistake in a remote list may lead to an unknown currency, or to an amount that gives nothing or takes money away.
static bool IsInvalidMoney(const Orvik::Rewards::IRewardDefinition* reward) {
    const auto* money = dynamic_cast<const Orvik::Rewards::CurrencyRewards::CurrencyIntRewardDefinition*>(reward);
    return money && (money->Value() <= 0 || !money->CurrencyDefinition() || !money->CurrencyDefinition()->IsValid());
}
void BundlesOfferGenerator::OnRemoteOffers(const OfferList& offers, Orvik::RemoteData::RemoteUpdateResolveResult result) {
    if (result != Orvik::RemoteData::RemoteUpdateResolveResult::Success) return;
    _BundleOffers = offers;
    std::erase_if(_BundleOffers, [](const auto& offer) { return !offer || offer->OfferID().empty() || !offer->Outfit(); });
    for (const auto& offer : _BundleOffers)
        if (IsInvalidMoney(offer->RewardDefinition().get())) offer->SetRewardDefinition(nullptr);  // the bundle still gives its items
}

BundlesOfferGenerator::OfferList BundlesManager::GetAllOffers() const {
    const auto* offers = Orvik::Core::AGame::Service<Orvik::Offers::IOfferManager>();
    const auto* generator = offers ? offers->GetOfferGenerator<BundlesOfferGenerator>() : nullptr;
    return generator ? generator->BundleOffers() : BundlesOfferGenerator::OfferList();
}
BundlesOfferGenerator::OfferList BundlesManager::GetAllAvailableOffers() const { return FilterAvailable(GetAllOffers()); }
BundleOfferDefinition::Ptr BundlesManager::TryGetOffer(const std::string& id) const {
    for (auto& offer : GetAllOffers())
        if (offer->OfferID() == id) return offer;
    return nullptr;
}

}  // namespace Kelmar::Entities::Bundles
