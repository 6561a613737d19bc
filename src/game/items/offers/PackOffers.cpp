#include "game/items/offers/PackOffers.h"

#include "engine/audio/AudioManager.h"
#include "game/items/rewards/GlobalRewardClaimer.h"

namespace Kelmar::Entities::Offers {

bool TryClaimPack(Orvik::Offers::Definitions::PackOfferDefinition& offer, const Engine::Component& from) {
    using namespace Rewards;
    auto* claimer = Orvik::Core::AGame::Service<IGlobalRewardClaimer>();
    const IRewardInstance::Ptr reward = offer.CreateOfferInstance()->RewardInstance();
    IGlobalRewardClaimer::Updates updates;
    constexpr bool claimAllCondition = true;
    if (!claimer || !claimer->TryClaimSilently(reward.get(), RewardSource::Offer, {}, {}, claimAllCondition, updates)) return false;
    for (const auto& update : updates) update->Animate(from);
    if (!updates.empty()) Engine::AudioManager::Play("diamonds");
    return true;
}

}  // namespace Kelmar::Entities::Offers
