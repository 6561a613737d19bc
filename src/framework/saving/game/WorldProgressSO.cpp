#include "framework/saving/game/WorldProgressSO.h"

#include <algorithm>

#include "engine/core/Error.h"
#include "game/flow/LevelIdentifiers.h"
#include "game/items/vendors/VendorDefinition.h"

using namespace Engine;
using namespace Kelmar::Level::Identification;

namespace Data {
namespace {

template <class T> T& CreateIfNull(std::unique_ptr<T>& object) {
    if (!object) object = std::make_unique<T>();
    return *object;
}

}  // namespace

void WorldProgressSO::Describe(TypeBuilder<WorldProgressSO>& type) {
    type.Base<AJsonSaveObjectDirty>()
        .Json<&WorldProgressSO::_mainFlowProgress>(ID_FLOW_MAIN)
        .Json<&WorldProgressSO::_secretFlowProgress>(ID_FLOW_SECRET)
        .Json<&WorldProgressSO::_currentRunIndex>(ID_CURRENT_RUN_INDEX)
        .Json<&WorldProgressSO::_runsStartedCountCount>(ID_RUNS_STARTED_COUNT)
        .Json<&WorldProgressSO::_runsFailedCount>(ID_RUNS_FAILED_COUNT)
        .Json<&WorldProgressSO::_levelsSkippedCount>(ID_LEVELS_SKIPPED_COUNT)
        .Json<&WorldProgressSO::_timesWeaponSkinsLuckyWheelUsedCount>(ID_TIMES_WEAPON_SKINS_LUCKY_WHEEL_USED_COUNT)
        .Json<&WorldProgressSO::_upcomingBossIndexUnique>(ID_UPCOMING_BOSS_INDEX_UNIQUE)
        .Json<&WorldProgressSO::_upcomingBossIndexRepeated>(ID_UPCOMING_BOSS_INDEX_REPEATED)
        .Json<&WorldProgressSO::_lastOutfitUnlockedLevel>(ID_LAST_OUTFIT_UNLOCKED_LEVEL)
        .Json<&WorldProgressSO::_lastVendorOccurrenceLevels>(ID_VENDOR_OCCURRENCE_LEVELS)
        .Json<&WorldProgressSO::_globalVendorCooldownUntilLevel>(ID_VENDOR_GLOBAL_COOLDOWN)
        .Json<&WorldProgressSO::_comics>(ID_COMICS);
}

void WorldProgressSO::WriteDefaults() {
    CreateIfNull(_mainFlowProgress).WriteDefaults();
    CreateIfNull(_secretFlowProgress).WriteDefaults();
    _runsStartedCountCount = 0;
    CreateIfNull(_comics).WriteDefaults();
}

void WorldProgressSO::ClampSavedCounts() {
    // A manipulated file may contain negative or extremely large numbers.
    Orvik::Saving::ClampCounts(_currentRunIndex, _runsStartedCountCount, _runsFailedCount, _levelsSkippedCount,
                               _timesWeaponSkinsLuckyWheelUsedCount, _upcomingBossIndexUnique, _upcomingBossIndexRepeated,
                               _lastOutfitUnlockedLevel, _globalVendorCooldownUntilLevel);
    if (_lastVendorOccurrenceLevels)
        for (auto& [vendor, level] : *_lastVendorOccurrenceLevels) Orvik::Saving::ClampCounts(level);
}

void WorldProgressSO::OnLoaded() {
    AJsonSaveObjectDirty::OnLoaded();
    ClampSavedCounts();

    // The file of this object also contains the flows and the comics, so their changes mark this object as dirty.
    CreateIfNull(_mainFlowProgress).SetSaveCallback({this, &WorldProgressSO::OnFlowChange});
    CreateIfNull(_secretFlowProgress).SetSaveCallback({this, &WorldProgressSO::OnFlowChange});
    _mainFlowProgress->OnLoaded();
    _secretFlowProgress->OnLoaded();

    CreateIfNull(_comics).SetDirtySignal.AddListener({this, &WorldProgressSO::OnComicsChange});
    _comics->OnLoaded();
}

void WorldProgressSO::RecordLevelFail(const ILevelIdentifier& level) {
    ++_runsFailedCount;
    GetWorldFlowByLevelIdentifier(level).RecordLevelFail(level.GetFlowLevelIndex());
}
Kelmar::AGameFlowProgressSO& WorldProgressSO::GetWorldFlowByLevelIdentifier(const ILevelIdentifier& level) const {
    if (dynamic_cast<const LevelIdentifierDefault*>(&level)) return *_mainFlowProgress;
    if (dynamic_cast<const LevelIdentifierSecret*>(&level)) return *_secretFlowProgress;
    const Type* type = Type::Of(typeid(level));
    throw NotImplementedError("unknown ILevelIdentifier type: " + std::string(type ? type->Name() : typeid(level).name()));
}

int WorldProgressSO::GetLastVendorOccurrence(const std::string& vendorType) const {
    const int* level = _lastVendorOccurrenceLevels ? _lastVendorOccurrenceLevels->Find(vendorType) : nullptr;
    return level ? *level : 0;
}
void WorldProgressSO::RecordVendorOccurrence(const Kelmar::Vendors::VendorDefinition& vendor, int levelNumber) {
    if (!_lastVendorOccurrenceLevels) _lastVendorOccurrenceLevels.emplace();
    (*_lastVendorOccurrenceLevels)[vendor.SaveID()] = levelNumber;
    const int cooldown = vendor.AddToGlobalCooldown();
    if (cooldown >= 1) _globalVendorCooldownUntilLevel = std::max(_globalVendorCooldownUntilLevel, levelNumber + cooldown);
    SetDirty();
}

}  // namespace Data
