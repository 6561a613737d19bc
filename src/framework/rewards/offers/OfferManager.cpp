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
    for (const auto& generator : OfferGenerators)
        if (const auto* packs = Cast<IPackOfferGenerator>(generator.Get()))
            if (auto offer = packs->GetPackOffer(offerID)) return offer;
    return nullptr;
}
AVirtualCurrencyOfferDefinition::Ptr BaseOfferManager::GetVirtualCurrencyOffer(const std::string& offerID) const {
    for (const auto& generator : OfferGenerators)
        if (const auto* exchanges = Cast<IVirtualCurrencyOfferGenerator>(generator.Get()))
            if (auto offer = exchanges->GetVirtualCurrencyOffer(offerID)) return offer;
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
    auto* windows = Core::AGame::Service<WindowManager>();
    if (offers.empty() || !windows) return false;
    windows->OpenWindowOnRoot(_singleOfferWindow, Value(std::move(offers)));
    return true;
}
bool BaseOfferManager::ShowClaimWindow(IRewardInstance::Ptr rewardInstance) {
    auto* windows = Core::AGame::Service<WindowManager>();
    if (!_claimWindow || !windows) return false;
    windows->OpenWindowOnRoot(_claimWindow, Value(std::move(rewardInstance)));
    return true;
}
void BaseOfferManager::TryRemoteUpdateGenerators() {
    for (const auto& generator : OfferGenerators) generator->TryRemoteUpdate();
}

}  // namespace Orvik::Offers
