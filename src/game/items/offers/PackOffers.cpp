#include "game/items/offers/PackOffers.h"

#include "engine/audio/AudioManager.h"
#include "game/items/rewards/GlobalRewardClaimer.h"

namespace Kelmar::Entities::Offers {

bool TryClaimPack(Orvik::Offers::Definitions::PackOfferDefinition& offer, const Engine::Component& animationOrigin) {
    using namespace Rewards;
    const IRewardInstance::Ptr reward = offer.CreateOfferInstance()->RewardInstance();
    auto* rewardClaimer = Orvik::Core::AGame::Service<IGlobalRewardClaimer>();
    if (!rewardClaimer) return false;

    // Claim the pack. The currency bars keep their old balances until the updates are animated.
    IGlobalRewardClaimer::DisplayUpdates displayUpdates;
    const bool isClaimed = rewardClaimer->TryClaimSilently(reward.get(), RewardSource::Offer, /*purchasePrice=*/{}, /*pickOrder=*/{},
                                                           /*claimAll=*/true, displayUpdates);
    if (!isClaimed) return false;

    for (const auto& update : displayUpdates) update->Animate(animationOrigin);
    if (!displayUpdates.empty()) Engine::AudioManager::Play("diamonds");
    return true;
}

}  // namespace Kelmar::Entities::Offers
