#include "framework/rewards/offers/OfferGenerators.h"

using namespace Engine;

namespace Orvik::Offers::Generators {

template <class TOffer>
static std::shared_ptr<TOffer> Find(const std::vector<std::shared_ptr<TOffer>>& offers, const std::string& offerID) {
    for (const auto& offer : offers)
        if (offer && offer->OfferID() == offerID) return offer;
    return nullptr;
}
PackOfferDefinition::Ptr IPackOfferGenerator::GetPackOffer(const std::string& offerID) const {
    return offerID.empty() ? nullptr : Find(RealCurrencyOffers(), offerID);
}
AVirtualCurrencyOfferDefinition::Ptr IVirtualCurrencyOfferGenerator::GetVirtualCurrencyOffer(const std::string& offerID) const {
    return Find(VirtualCurrencyOffers(), offerID);
}

AOfferGenerator::Offer AOfferGenerator::GetClosestOffer(const Offer& a, const Offer& b, const ICurrencyAmount& amount) {
    const auto rewardOf = [&](const Offer& offer) {
        return offer ? offer->TryGetRewardWithDefinition(amount.CurrencyDefinition()) : nullptr;
    };
    const ICurrencyAmount::Ptr rewardA = rewardOf(a), rewardB = rewardOf(b);
    if (!rewardA && !rewardB) return nullptr;
    if (!rewardB) return a;
    if (!rewardA) return b;

    const bool isEnoughA = rewardA->CompareTo(amount) >= 0, isEnoughB = rewardB->CompareTo(amount) >= 0;
    if (isEnoughA != isEnoughB) return isEnoughA ? a : b;
    const int order = rewardB->CompareTo(*rewardA);
    const bool isBCloser = isEnoughA ? order < 0 : order > 0;
    return isBCloser ? b : a;
}

void ABasicOfferGenerator::Describe(TypeBuilder<ABasicOfferGenerator>& type) {
    type.Base<AOfferGenerator>().Field<&ABasicOfferGenerator::realCurrencyOffers>("realCurrencyOffers");
}
ABasicOfferGenerator::Offer ABasicOfferGenerator::GetOffer(const std::string& offerID) const {
    if (Offer pack = GetPackOffer(offerID)) return pack;
    return GetVirtualCurrencyOffer(offerID);
}
ABasicOfferGenerator::Offer ABasicOfferGenerator::GetClosestOfferForCurrency(const ICurrencyAmount& amount) const {
    return GetClosestOffer(GetClosestOffer(VirtualCurrencyOffers(), amount), GetClosestOffer(realCurrencyOffers, amount), amount);
}
std::vector<ABasicOfferGenerator::Offer> ABasicOfferGenerator::GetOffersForCurrency(const ICurrencyAmount* amount,
                                                                                    std::vector<Offer> destList) const {
    if (!amount) return {};
    const auto add = [&](const auto& offers) {
        for (const auto& offer : offers) {
            const ICurrencyAmount::Ptr reward = offer ? offer->TryGetRewardWithDefinition(amount->CurrencyDefinition()) : nullptr;
            if (reward && reward->CompareTo(*amount) >= 0) destList.push_back(offer);
        }
    };
    add(realCurrencyOffers);
    add(VirtualCurrencyOffers());
    return destList;
}

void BasicOfferGenerator::Describe(TypeBuilder<BasicOfferGenerator>& type) {
    type.Base<ABasicOfferGenerator>().Field<&BasicOfferGenerator::virtualCurrencyOffers>("virtualCurrencyOffers");
}
std::vector<AVirtualCurrencyOfferDefinition::Ptr> BasicOfferGenerator::VirtualCurrencyOffers() const {
    return {virtualCurrencyOffers.begin(), virtualCurrencyOffers.end()};
}
void PackOfferGenerator::Describe(TypeBuilder<PackOfferGenerator>& type) {
    type.Base<APackOfferGenerator>().Field<&PackOfferGenerator::realCurrencyOffers>("realCurrencyOffers");
}
void VirtualCurrencyOfferGenerator::Describe(TypeBuilder<VirtualCurrencyOfferGenerator>& type) {
    type.Base<AVirtualCurrencyOfferGenerator>().Field<&VirtualCurrencyOfferGenerator::virtualCurrencyOffers>("virtualCurrencyOffers");
}
std::vector<AVirtualCurrencyOfferDefinition::Ptr> VirtualCurrencyOfferGenerator::VirtualCurrencyOffers() const {
    return {virtualCurrencyOffers.begin(), virtualCurrencyOffers.end()};
}

}  // namespace Orvik::Offers::Generators
