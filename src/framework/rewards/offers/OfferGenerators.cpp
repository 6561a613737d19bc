#include "framework/rewards/offers/OfferGenerators.h"

using namespace Engine;

namespace Orvik::Offers::Generators {

template <class TOffer>
static std::shared_ptr<TOffer> FindOffer(const std::vector<std::shared_ptr<TOffer>>& offers, const std::string& offerID) {
    for (const auto& offer : offers)
        if (offer && offer->OfferID() == offerID) return offer;
    return nullptr;
}
PackOfferDefinition::Ptr IPackOfferGenerator::GetPackOffer(const std::string& offerID) const {
    return offerID.empty() ? nullptr : FindOffer(RealCurrencyOffers(), offerID);
}
AVirtualCurrencyOfferDefinition::Ptr IVirtualCurrencyOfferGenerator::GetVirtualCurrencyOffer(const std::string& offerID) const {
    return FindOffer(VirtualCurrencyOffers(), offerID);
}

AOfferGenerator::Offer AOfferGenerator::GetClosestOffer(const Offer& a, const Offer& b, const ICurrencyAmount& amount) {
    const auto getOfferedAmount = [&](const Offer& offer) {
        return offer ? offer->TryGetRewardWithDefinition(amount.CurrencyDefinition()) : nullptr;
    };
    const ICurrencyAmount::Ptr amountA = getOfferedAmount(a);
    const ICurrencyAmount::Ptr amountB = getOfferedAmount(b);
    if (!amountA && !amountB) return nullptr;
    if (!amountB) return a;
    if (!amountA) return b;

    const bool isAEnough = amountA->CompareTo(amount) >= 0;
    const bool isBEnough = amountB->CompareTo(amount) >= 0;
    if (isAEnough && !isBEnough) return a;
    if (isBEnough && !isAEnough) return b;

    const bool areBothEnough = isAEnough && isBEnough;
    const int comparison = amountB->CompareTo(*amountA);
    if (areBothEnough) return comparison < 0 ? b : a;  // the smaller offer is closer
    return comparison > 0 ? b : a;                     // both give too little, so the larger offer is closer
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
    const auto appendOffersWithEnough = [&](const auto& offers) {
        for (const auto& offer : offers) {
            if (!offer) continue;
            const ICurrencyAmount::Ptr offeredAmount = offer->TryGetRewardWithDefinition(amount->CurrencyDefinition());
            if (offeredAmount && offeredAmount->CompareTo(*amount) >= 0) destList.push_back(offer);
        }
    };
    appendOffersWithEnough(realCurrencyOffers);
    appendOffersWithEnough(VirtualCurrencyOffers());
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
