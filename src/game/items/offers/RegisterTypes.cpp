#include "engine/content/Content.h"
#include "framework/core/LoadOrderConstraints.h"
#include "framework/currency/manager/CurrencyManager.h"
#include "framework/sequencing/timers/TimerManager.h"
#include "game/RegisterGame.h"
#include "game/items/offers/BundlesWindow.h"
#include "game/items/offers/LimitedOfferViews.h"
#include "game/items/offers/OfferWindows.h"
#include "game/items/offers/PackOffers.h"

using namespace Engine;
using Orvik::Core::ServiceType;
using Orvik::CurrencySystem::Global::ICurrencyManager;
using Orvik::Offers::IOfferManager;
using Orvik::Timer::ITimerManager;

namespace Kelmar {

void RegisterOfferTypes() {
    using namespace Entities;
    RegisterType<Offers::OfferManager>();
    Content::AddCheck(&Offers::CheckCurrencyOfferGenerators);
    Content::AddCheck(&Offers::CheckExchangeRows);
    RegisterType<Offers::SingleOfferWindowController>();
    RegisterType<Offers::ClaimedWindowController>();
    RegisterType<LimitedOffers::LimitedOfferDefinition>();
    RegisterType<LimitedOffers::LimitedOfferGenerator>();
    RegisterType<LimitedOffers::LimitedOfferManager>();
    Orvik::Core::DeclareRequiredServices<LimitedOffers::LimitedOfferManager>(
        {"limited offers", {ServiceType::Of<ITimerManager>(), ServiceType::Of<IOfferManager>(), ServiceType::Of<ICurrencyManager>()}});
    RegisterType<LimitedOffers::LimitedOfferButton>();
    RegisterType<LimitedOffers::LimitedOfferAutoSlide>();
    RegisterType<LimitedOffers::LimitedOfferWindowController>();
    RegisterType<Bundles::BundleOfferDefinition>();
    RegisterType<Bundles::BundlesOfferGenerator>();
    RegisterType<Bundles::BundlesManager>();
    RegisterType<Bundles::BundleDisplayController>();
    RegisterType<Bundles::BundlesWindowController>();
    RegisterType<Bundles::BundlesAutoSlide>();
}

}  // namespace Kelmar
