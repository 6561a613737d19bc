#include "game/RegisterGame.h"
#include "game/items/offers/BundlesWindow.h"
#include "game/items/offers/LimitedOfferViews.h"
#include "game/items/offers/OfferWindows.h"
#include "game/items/offers/PackOffers.h"

using namespace Engine;

namespace Kelmar {

void RegisterOfferTypes() {
    using namespace Entities;
    RegisterType<Offers::OfferManager>();
    RegisterType<Offers::SingleOfferWindowController>();
    RegisterType<Offers::ClaimedWindowController>();
    RegisterType<LimitedOffers::LimitedOfferDefinition>();
    RegisterType<LimitedOffers::LimitedOfferGenerator>();
    RegisterType<LimitedOffers::LimitedOfferManager>();
    RegisterType<LimitedOffers::LimitedOfferButton>();
    RegisterType<LimitedOffers::LimitedOfferAutoSlide>();
    RegisterType<LimitedOffers::LimitedOfferWindowController>();
    RegisterType<Bundles::BundleOfferDefinition>();
    RegisterType<Bundles::BundlesOfferGenerator>();
    RegisterType<Bundles::BundlesManager>();
    RegisterType<Bundles::BundleDisplayController>();
    RegisterType<Bundles::BundlesWindowController>();
}

}  // namespace Kelmar
