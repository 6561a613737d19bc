#pragma once
#include "framework/rewards/offers/OfferManager.h"

namespace Kelmar::Entities::Offers {

class OfferManager : public Orvik::Offers::BaseOfferManager {
public:
    static void Describe(Engine::TypeBuilder<OfferManager>& type) { type.Base<BaseOfferManager>(); }
};

// Gives the player the rewards of a pack. Coins and gems fly from animationOrigin to the currency bars. Returns false if the pack could not
// be claimed completely.
bool TryClaimPack(Orvik::Offers::Definitions::PackOfferDefinition& offer, const Engine::Component& animationOrigin);

}  // namespace Kelmar::Entities::Offers
