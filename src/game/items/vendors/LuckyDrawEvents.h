#pragma once
#include <memory>

#include "framework/core/EventAggregator.h"

namespace Orvik::Rewards::Interface {
class IRewardInstance;
}

namespace Entities::LuckyDraw {

struct EventLuckyDrawClaimed : Orvik::Core::Events::IEvent {  // triggered when the player opens a box, just before he gets the reward
    std::shared_ptr<Orvik::Rewards::Interface::IRewardInstance> Reward;
};

}  // namespace Entities::LuckyDraw
