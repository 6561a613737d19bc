#pragma once
#include <memory>

#include "framework/core/EventAggregator.h"

namespace Orvik::Rewards::Interface {
class IRewardInstance;
}

namespace Entities::LuckyDraw {

struct EventLuckyDrawClaimed : Orvik::Core::Events::IEvent {  // a box was opened; the player is about to get what was in it
    std::shared_ptr<Orvik::Rewards::Interface::IRewardInstance> Reward;
};

}  // namespace Entities::LuckyDraw
