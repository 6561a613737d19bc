#include "game/flow/runs/RunData.h"

#include "engine/core/Text.h"
#include "engine/platform/Device.h"
#include "framework/data/DateTimeHelper.h"
#include "framework/saving/game/AppDataSO.h"
#include "game/flow/LevelRecords.h"
#include "game/items/kinds/OutfitDefinition.h"
#include "game/items/kinds/WeaponItem.h"
#include "services/analytics/EngagementTimeTracker.h"

using namespace Engine;
using namespace Kelmar::Items;
using Orvik::Analytics::EngagementTracking::IEngagementTimeTracker;
using Orvik::Core::AGame;
using Orvik::Utils::Helpers::DateTimeHelper;

namespace Kelmar::Run {
namespace {

template <class T> Ref<T> ActiveItem() {
    const auto* manager = AGame::Service<_Common::AItemsManager<T>>();
    return manager ? manager->ActiveItem() : Ref<T>();
}

std::string MakeUniqueID(int runNumber, int levelNumber) {
    const auto* tracker = AGame::Service<IEngagementTimeTracker>();
    const std::int64_t now = tracker ? tracker->GetCurrentTimestamp() : DateTimeHelper::ToEpochTime(DateTime::UtcNow()) / 1000;
    const std::int64_t trackingStart =
        tracker ? tracker->TrackingStartTimestamp() : Data::SaveData::AppData().EngagementTimeSO().TrackingStartTimestamp();
    return Text::Format("{0}{1}{2}_l{3:00000}_r{4:0000000}", {std::string_view(DeviceIdentifier()).substr(0, 15), trackingStart, now,
                                                              std::int64_t(levelNumber), std::int64_t(runNumber)});
}

}  // namespace

RunData::RunData(int runNumber, int levelNumber, LevelRecord levelInstanceSO, int checkpointCount, int startCheckpointIndex)
    : RunUniqueID(MakeUniqueID(runNumber, levelNumber)),
      RunNumber(runNumber),
      LevelNumber(levelNumber),
      LevelInstanceSO(std::move(levelInstanceSO)),
      CheckpointCount(checkpointCount),
      StartCheckpointIndex(startCheckpointIndex) {}

void RunData::RecordActiveItems() {
    ActiveOutfit = ActiveItem<Outfits::OutfitDefinition>();
    ActiveWeapon = ActiveItem<Weapons::WeaponDefinition>();
    const auto* weapon = _Common::ItemsCache<Weapons::WeaponItem>::Find(ActiveWeapon);
    ActiveWeaponSkin = weapon ? weapon->ActiveSkin() : nullptr;
}
void RunData::RecordStartTime() {
    const auto* tracker = AGame::Service<IEngagementTimeTracker>();
    StartTimestamp = tracker ? tracker->TotalUserEngagement().value_or(0) : 0;
}

std::optional<std::string> EventRunEnded::DeathSection() const {
    return RunData->LevelInstanceSO->GetSectionNameAtIndex(DeathSectionIndex);
}

}  // namespace Kelmar::Run
