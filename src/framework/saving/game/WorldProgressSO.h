#pragma once
#include <memory>
#include <optional>
#include <string>

#include "framework/saving/SaveObject.h"
#include "game/flow/FlowProgress.h"
#include "game/meta/comics/ComicsDataSO.h"

namespace Kelmar::Level::Identification {
class ILevelIdentifier;
}
namespace Kelmar::Vendors {
class VendorDefinition;
}
namespace Data {

// The save object in "worldProgress.dat". The file also contains the objects MainFlowProgress(), SecretFlowProgress() and Comics().
class WorldProgressSO : public Orvik::Saving::Dirty::AJsonSaveObjectDirty {
public:
    static constexpr std::string_view ID_FLOW_MAIN = "main", ID_FLOW_SECRET = "secret", ID_CURRENT_RUN_INDEX = "run",
                                      ID_RUNS_STARTED_COUNT = "runC", ID_RUNS_FAILED_COUNT = "runF", ID_LEVELS_SKIPPED_COUNT = "sk",
                                      ID_TIMES_WEAPON_SKINS_LUCKY_WHEEL_USED_COUNT = "lwC", ID_LAST_OUTFIT_UNLOCKED_LEVEL = "oLv",
                                      ID_UPCOMING_BOSS_INDEX_UNIQUE = "bossU", ID_UPCOMING_BOSS_INDEX_REPEATED = "bossR",
                                      ID_VENDOR_OCCURRENCE_LEVELS = "vOcc", ID_VENDOR_GLOBAL_COOLDOWN = "vCool", ID_COMICS = "kmr";

    static void Describe(Engine::TypeBuilder<WorldProgressSO>& type);
    void WriteDefaults() override;
    void OnLoaded() override;
    using AJsonSaveObjectDirty::SetDirty;
    void SetDirty() { SetDirty(Orvik::Saving::Dirty::DirtyFlag::OnEndOfFrame); }

    Kelmar::MainGameFlowProgressSO& MainFlowProgress() const { return *_mainFlowProgress; }
    Kelmar::SecretGameFlowProgressSO& SecretFlowProgress() const { return *_secretFlowProgress; }
    Kelmar::Comics::ComicsDataSO& Comics() const { return *_comics; }
    int RunsFailedCount() const { return _runsFailedCount; }

    int CurrentRunIndex() const { return _currentRunIndex; }
    void SetCurrentRunIndex(int index) { SetAndMarkDirty(_currentRunIndex, index); }
    int RunsStartedCount() const { return _runsStartedCountCount; }
    void SetRunsStartedCount(int count) { SetAndMarkDirty(_runsStartedCountCount, count); }
    int LevelsSkippedCount() const { return _levelsSkippedCount; }
    void SetLevelsSkippedCount(int count) { SetAndMarkDirty(_levelsSkippedCount, count); }
    int TimesWeaponSkinsLuckyWheelUsedCount() const { return _timesWeaponSkinsLuckyWheelUsedCount; }
    void SetTimesWeaponSkinsLuckyWheelUsedCount(int count) { SetAndMarkDirty(_timesWeaponSkinsLuckyWheelUsedCount, count); }
    int UpcomingBossIndexUnique() const { return _upcomingBossIndexUnique; }
    void SetUpcomingBossIndexUnique(int index) { SetAndMarkDirty(_upcomingBossIndexUnique, index); }
    int UpcomingBossIndexRepeated() const { return _upcomingBossIndexRepeated; }
    void SetUpcomingBossIndexRepeated(int index) { SetAndMarkDirty(_upcomingBossIndexRepeated, index); }
    int LastOutfitUnlockedLevel() const { return _lastOutfitUnlockedLevel; }
    void SetLastOutfitUnlockedLevel(int level) { SetAndMarkDirty(_lastOutfitUnlockedLevel, level); }

    void RecordLevelFail(const Kelmar::Level::Identification::ILevelIdentifier& level);
    Kelmar::AGameFlowProgressSO& GetWorldFlowByLevelIdentifier(const Kelmar::Level::Identification::ILevelIdentifier& level) const;

    int GetLastVendorOccurrence(const std::string& vendorType) const;  // returns a level number; 0 if the vendor has never appeared
    int GetGlobalVendorCooldownLevel() const { return _globalVendorCooldownUntilLevel; }
    void RecordVendorOccurrence(const Kelmar::Vendors::VendorDefinition& vendor, int levelNumber);

private:
    void ClampSavedCounts();
    void OnFlowChange(Orvik::Saving::Dirty::DirtyFlag flag) { SetDirty(flag); }
    void OnComicsChange() { SetDirty(); }
    void SetAndMarkDirty(int& member, int value) {
        member = value;
        SetDirty();
    }

    std::unique_ptr<Kelmar::MainGameFlowProgressSO> _mainFlowProgress;
    std::unique_ptr<Kelmar::SecretGameFlowProgressSO> _secretFlowProgress;
    int _currentRunIndex = 0, _runsStartedCountCount = 0, _runsFailedCount = 0, _levelsSkippedCount = 0;
    int _timesWeaponSkinsLuckyWheelUsedCount = 0, _upcomingBossIndexUnique = 0, _upcomingBossIndexRepeated = 0;
    int _lastOutfitUnlockedLevel = 0;
    std::optional<Engine::OrderedMap<std::string, int>> _lastVendorOccurrenceLevels;  // by the vendor's save ID
    int _globalVendorCooldownUntilLevel = 0;
    std::unique_ptr<Kelmar::Comics::ComicsDataSO> _comics;
};

}  // namespace Data
