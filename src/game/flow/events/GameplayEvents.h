#pragma once
#include <memory>
#include <vector>

#include "engine/core/Ref.h"
#include "framework/core/EventAggregator.h"

// What happens in a level, told on the event bus to whoever cares. Those of runs stand in runs/RunData.h.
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
struct EventLevelFailed : IEvent {};    // by an enemy or a hostage
struct EventDeathCamStart : IEvent {};  // time slows down, for the hero's end or a hostage's
struct EventEnemyKilled : IEvent {
    Engine::Ref<EnemyCharacterController> Enemy;
};

// Segments are used again: whoever keeps one lets go of it when it is left.
struct EventLevelSegmentEntered : IEvent {
    Level::LevelSegment* Segment = nullptr;
};
struct EventLevelSegmentWillExit : IEvent {
    Level::LevelSegment* Segment = nullptr;
};
struct EventAllEnemiesInLevelSegmentKilled : IEvent {
    Level::LevelSegment* Segment = nullptr;
};

struct EventNewLevel : IEvent {  // the main flow goes on to it
    int LevelIndex = 0;
    int LevelNumber() const { return LevelIndex + 1; }
};
struct EventLevelSkipped : IEvent {  // the next level is there already; this is the skipped one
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

struct EventOfferBought : IEvent {  // for whoever sells one; nobody does yet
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
