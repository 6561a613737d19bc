#pragma once
#include "framework/rewards/offers/OfferManager.h"

namespace Kelmar::Entities::Offers {

class OfferManager : public Orvik::Offers::BaseOfferManager {
public:
    static void Describe(Engine::TypeBuilder<OfferManager>& type) { type.Base<BaseOfferManager>(); }
};

// Gives the player the content of a pack; money flies from the given component to the currency bars. False unless all of it was given.
bool TryClaimPack(Orvik::Offers::Definitions::PackOfferDefinition& offer, const Engine::Component& from);

}  // namespace Kelmar::Entities::Offers
