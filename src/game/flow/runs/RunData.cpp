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

struct EngagementTimes {
    std::int64_t Now, TrackingStart;  // in seconds
};
EngagementTimes GetEngagementTimes() {
    const auto* tracker = AGame::Service<IEngagementTimeTracker>();
    if (tracker) return {tracker->GetCurrentTimestamp(), tracker->TrackingStartTimestamp()};

    // Without a tracker, use the clock of the device and the saved start.
    constexpr int millisecondsPerSecond = 1000;
    const std::int64_t nowInMilliseconds = DateTimeHelper::ToEpochTime(DateTime::UtcNow());
    return {nowInMilliseconds / millisecondsPerSecond, Data::SaveData::AppData().EngagementTimeSO().TrackingStartTimestamp()};
}

std::string MakeUniqueID(int runNumber, int levelNumber) {
    constexpr std::size_t deviceIdLength = 15;
    const auto [now, trackingStart] = GetEngagementTimes();
    const std::string_view deviceId = std::string_view(DeviceIdentifier()).substr(0, deviceIdLength);
    return Text::Format("{0}{1}{2}_l{3:00000}_r{4:0000000}",
                        {deviceId, trackingStart, now, std::int64_t(levelNumber), std::int64_t(runNumber)});
}

}  // namespace

RunData::RunData(int runNumber, int levelNumber, LevelRecord levelRecord, int checkpointCount, int startCheckpointIndex)
    : RunUniqueID(MakeUniqueID(runNumber, levelNumber)),
      RunNumber(runNumber),
      LevelNumber(levelNumber),
      LevelInstanceSO(std::move(levelRecord)),
      CheckpointCount(checkpointCount),
      StartCheckpointIndex(startCheckpointIndex) {}

void RunData::RecordActiveItems() {
    ActiveOutfit = ActiveItem<Outfits::OutfitDefinition>();
    ActiveWeapon = ActiveItem<Weapons::WeaponDefinition>();

    // Each weapon has its own active skin.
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
