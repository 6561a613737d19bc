#pragma once
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/core/Ref.h"
#include "framework/core/EventAggregator.h"

namespace Orvik::CurrencySystem {
class IUpdateCurrencyDisplayValue;
}
namespace Kelmar::Definitions::World::SaveDataTypes {
class LevelInstanceSO;
}
namespace Kelmar::Items::Outfits {
class OutfitDefinition;
}
namespace Kelmar::Items::Weapons {
class WeaponDefinition;
}
namespace Kelmar::Items::Weapons::WeaponSkins {
class WeaponSkinDefinition;
}

namespace Kelmar::Run {

// Describes a run, which is one attempt at a level. The object is created when the level is built; the run starts with the tap to play.
class RunData {
public:
    using LevelRecord = std::shared_ptr<Definitions::World::SaveDataTypes::LevelInstanceSO>;
    RunData(int runNumber, int levelNumber, LevelRecord levelRecord, int checkpointCount, int startCheckpointIndex);
    void RecordActiveItems();
    void RecordStartTime();

    const std::string RunUniqueID;
    const int RunNumber, LevelNumber;  // counted from 1
    const LevelRecord LevelInstanceSO;
    const int CheckpointCount, StartCheckpointIndex;

    Engine::Ref<Items::Outfits::OutfitDefinition> ActiveOutfit;
    Engine::Ref<Items::Weapons::WeaponDefinition> ActiveWeapon;
    Engine::Ref<Items::Weapons::WeaponSkins::WeaponSkinDefinition> ActiveWeaponSkin;
    std::int64_t StartTimestamp = 0;  // the player's total engagement time at the start of the run, in seconds
    int NumEnemiesKilled = 0;         // number of EventEnemyKilled events in this run
};

enum class RunOutcome : int { Success = 0, Fail = 1 };

struct EventRunStarted : Orvik::Core::Events::IEvent {
    std::shared_ptr<Run::RunData> RunData;
};
struct EventRunEnded : Orvik::Core::Events::IEvent {
    std::shared_ptr<Run::RunData> RunData;
    Run::RunOutcome RunOutcome = Run::RunOutcome::Success;
    int CheckpointReachedIndex = 0;
    int DeathSectionIndex = -1;  // index in LevelInstanceSO::Sections, or -1 if the level was won
    std::vector<std::shared_ptr<Orvik::CurrencySystem::IUpdateCurrencyDisplayValue>> UpdatedCurrencies;
    std::optional<std::string> DeathSection() const;  // name of the section; nullopt if there is no such section
};

}  // namespace Kelmar::Run

namespace Kelmar::Events {

struct EventRunFailed : Orvik::Core::Events::IEvent {};

}  // namespace Kelmar::Events
