#pragma once
#include <memory>
#include <vector>

#include "engine/core/Ref.h"
#include "framework/core/EventAggregator.h"

// Gameplay events, sent over the event bus:
//
//     KelmarGame::EventAggregator().Trigger(Events::EventEnemyKilled{.Enemy = this});
namespace Orvik::Offers::Definitions {
class IOfferDefinition;
}
namespace Orvik::Rewards::Interface {
class IRewardInstance;
}
namespace Entities::LuckyDraw {
class LuckyDrawSession;
}
namespace Kelmar {
class EnemyCharacterController;
}
namespace Kelmar::Items::Outfits {
class OutfitDefinition;
}
namespace Kelmar::Level {
class LevelSegment;
}
namespace Kelmar::Run {
class RunData;
}

namespace Kelmar::Events {
using Orvik::Core::Events::IEvent;

struct EventBossFightStarted : IEvent {};
struct EventLevelFailed : IEvent {};    // an enemy is about to shoot the hero, or a hostage was killed
struct EventDeathCamStart : IEvent {};  // slow motion starts because an enemy shoots the hero or a hostage was killed
struct EventEnemyKilled : IEvent {
    Engine::Ref<EnemyCharacterController> Enemy;
};

// Do not keep the segment pointers of the next three events: the object is reused for the next segment.
struct EventLevelSegmentEntered : IEvent {
    Level::LevelSegment* Segment = nullptr;
};
struct EventLevelSegmentWillExit : IEvent {
    Level::LevelSegment* Segment = nullptr;
};
struct EventAllEnemiesInLevelSegmentKilled : IEvent {
    Level::LevelSegment* Segment = nullptr;
};

struct EventNewLevel : IEvent {  // sent when the main flow goes on to the level with this index
    int LevelIndex = 0;
    int LevelNumber() const { return LevelIndex + 1; }
};
struct EventLevelSkipped : IEvent {  // sent when the next level has been built; the fields describe the skipped level
    std::shared_ptr<Run::RunData> RunData;
    int CheckpointCount = 0, CheckpointReachedIndex = 0, FailCount = 0;
};
struct EventLevelOptionalReward : IEvent {
    std::shared_ptr<Run::RunData> RunData;
    bool AdWatched = false;
};
struct EventNewOutfitResult : IEvent {
    std::shared_ptr<Run::RunData> RunData;
    Engine::Ref<Items::Outfits::OutfitDefinition> OfferedOutfit;
    bool OutfitClaimed = false;
};

struct EventOfferBought : IEvent {  // no code sends this event yet
    std::shared_ptr<Orvik::Offers::Definitions::IOfferDefinition> Offer;
};
struct EventVendorLuckyDraw : IEvent {
    std::shared_ptr<Run::RunData> RunData;
    std::shared_ptr<::Entities::LuckyDraw::LuckyDrawSession> Session;
};
struct EventVendorLuckyWheel : IEvent {
    std::shared_ptr<Run::RunData> RunData;
    std::vector<std::shared_ptr<Orvik::Rewards::Interface::IRewardInstance>> Rewards;
};
struct EventVendorWeaponsDealer : IEvent {
    std::shared_ptr<Run::RunData> RunData;
    std::vector<std::shared_ptr<Orvik::Rewards::Interface::IRewardInstance>> Rewards;
};

}  // namespace Kelmar::Events
