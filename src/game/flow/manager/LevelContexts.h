#pragma once
#include <memory>
#include <optional>
#include <vector>

#include "engine/core/Value.h"

namespace Orvik::CurrencySystem {
class IUpdateCurrencyDisplayValue;
}
namespace Orvik::Rewards::CurrencyRewards {
template <class T> class CurrencyRewardDefinition;
}
namespace Kelmar::Level::Identification {
class ILevelIdentifier;
}
namespace Kelmar::Run {
class RunData;
}

// Contexts and results of the windows that open at the end of a level.
namespace Kelmar::Windows::Contexts {

class ILevelContext : public virtual Engine::AnyObject {
public:
    using Identifier = std::shared_ptr<const Level::Identification::ILevelIdentifier>;
    virtual const Identifier& LevelIdentifier() const = 0;
};

class LevelSuccessContext : public ILevelContext {
public:
    using Reward = std::shared_ptr<Orvik::Rewards::CurrencyRewards::CurrencyRewardDefinition<int>>;
    using CurrencyUpdates = std::vector<std::shared_ptr<Orvik::CurrencySystem::IUpdateCurrencyDisplayValue>>;

    LevelSuccessContext(Identifier levelIdentifier, std::shared_ptr<Run::RunData> runData, bool optionalRewardAvailable,
                        int reachedCheckpointIndex, int numEnemiesKilled, Reward levelReward, CurrencyUpdates claimedCurrenciesToAnimate)
        : RunData(std::move(runData)),
          OptionalRewardAvailable(optionalRewardAvailable),
          ReachedCheckpointIndex(reachedCheckpointIndex),
          NumEnemiesKilled(numEnemiesKilled),
          LevelReward(std::move(levelReward)),
          ClaimedCurrenciesToAnimate(std::move(claimedCurrenciesToAnimate)),
          _levelIdentifier(std::move(levelIdentifier)) {}
    const Identifier& LevelIdentifier() const override { return _levelIdentifier; }

    const std::shared_ptr<Run::RunData> RunData;
    const bool OptionalRewardAvailable;
    const int ReachedCheckpointIndex, NumEnemiesKilled;
    const Reward LevelReward;                          // the player has already received this reward
    const CurrencyUpdates ClaimedCurrenciesToAnimate;  // changes of balances that the currency bars do not show yet

private:
    Identifier _levelIdentifier;
};

class LevelFailContext : public ILevelContext {
public:
    LevelFailContext(Identifier levelIdentifier, std::shared_ptr<Run::RunData> runData, int reachedCheckpointIndex, bool skipAvailable)
        : RunData(std::move(runData)),
          ReachedCheckpointIndex(reachedCheckpointIndex),
          SkipAvailable(skipAvailable),
          _levelIdentifier(std::move(levelIdentifier)) {}
    const Identifier& LevelIdentifier() const override { return _levelIdentifier; }

    const std::shared_ptr<Run::RunData> RunData;
    const int ReachedCheckpointIndex;
    const bool SkipAvailable;

private:
    Identifier _levelIdentifier;
};

}  // namespace Kelmar::Windows::Contexts

namespace Kelmar::Windows::Results {

struct LevelSuccessWindowResult {
    std::shared_ptr<Contexts::LevelSuccessContext> Context;
    std::optional<bool> OptionalRewardClaimed;  // nullopt if no optional reward was offered
};
struct LevelFailedWindowResult {
    std::shared_ptr<Contexts::LevelFailContext> Context;
    bool SkipLevelUsed = false;
};

}  // namespace Kelmar::Windows::Results
