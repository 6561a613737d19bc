#include "framework/rewards/offers/OfferManager.h"

#include "framework/view/window/WindowManager.h"

using namespace Engine;
using Orvik::View::Window::WindowManager;

namespace Orvik::Offers {
using namespace Definitions;
using namespace Generators;

void BaseOfferManager::Describe(TypeBuilder<BaseOfferManager>& type) {
    type.Base<AServiceManager>()
        .Field<&BaseOfferManager::_singleOfferWindow>("_singleOfferWindow")
        .Field<&BaseOfferManager::_claimWindow>("_claimWindow")
        .Field<&BaseOfferManager::OfferGenerators>("OfferGenerators")
        .Field<&BaseOfferManager::CurrencyOfferGenerators>("CurrencyOfferGenerators");
}

AOfferDefinition::Ptr BaseOfferManager::GetOffer(const std::string& offerID) const {
    for (const auto& generator : OfferGenerators)
        if (auto offer = generator->GetOffer(offerID)) return offer;
    return nullptr;
}
PackOfferDefinition::Ptr BaseOfferManager::GetRealCurrencyOffer(const std::string& offerID) const {
    for (const auto& generator : OfferGenerators) {
        const auto* packGenerator = Cast<IPackOfferGenerator>(generator.Get());
        if (!packGenerator) continue;
        if (auto offer = packGenerator->GetPackOffer(offerID)) return offer;
    }
    return nullptr;
}
AVirtualCurrencyOfferDefinition::Ptr BaseOfferManager::GetVirtualCurrencyOffer(const std::string& offerID) const {
    for (const auto& generator : OfferGenerators) {
        const auto* virtualCurrencyGenerator = Cast<IVirtualCurrencyOfferGenerator>(generator.Get());
        if (!virtualCurrencyGenerator) continue;
        if (auto offer = virtualCurrencyGenerator->GetVirtualCurrencyOffer(offerID)) return offer;
    }
    return nullptr;
}

AOfferDefinition::Ptr BaseOfferManager::TryGetCurrencyOffer(const ICurrencyAmount& amount) const {
    AOfferDefinition::Ptr closest;
    for (const auto& generator : CurrencyOfferGenerators)
        closest = AOfferGenerator::GetClosestOffer(closest, generator->GetClosestOfferForCurrency(amount), amount);
    return closest;
}
bool BaseOfferManager::DisplayOffer(const std::vector<ICurrencyAmount::Ptr>& currenciesNeeded) {
    OfferList offers;
    for (const ICurrencyAmount::Ptr& amount : currenciesNeeded)
        if (auto offer = TryGetCurrencyOffer(*amount)) offers.push_back(std::move(offer));

    auto* windowManager = Core::AGame::Service<WindowManager>();
    if (offers.empty() || !windowManager) return false;
    windowManager->OpenWindowOnRoot(_singleOfferWindow, Value(std::move(offers)));
    return true;
}
bool BaseOfferManager::ShowClaimWindow(IRewardInstance::Ptr rewardInstance) {
    auto* windowManager = Core::AGame::Service<WindowManager>();
    if (!_claimWindow || !windowManager) return false;
    windowManager->OpenWindowOnRoot(_claimWindow, Value(std::move(rewardInstance)));
    return true;
}
void BaseOfferManager::TryRemoteUpdateGenerators() {
    for (const auto& generator : OfferGenerators) generator->TryRemoteUpdate();
}

}  // namespace Orvik::Offers
