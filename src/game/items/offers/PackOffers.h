#pragma once
#include "framework/rewards/offers/OfferManager.h"

namespace Kelmar::Entities::Offers {

class OfferManager : public Orvik::Offers::BaseOfferManager {
public:
    static void Describe(Engine::TypeBuilder<OfferManager>& type) { type.Base<BaseOfferManager>(); }
};

// Gives the player all that is in a pack; its money flies to its bars. False: nothing was given.
bool TryTakePack(Orvik::Offers::Definitions::PackOfferDefinition& offer, const Engine::Component& from);

}  // namespace Kelmar::Entities::Offers
