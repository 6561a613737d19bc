#pragma once
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "framework/currency/definitions/CurrencyAmount.h"
#include "game/flow/GameWorldDefinition.h"
#include "game/flow/LevelTypes.h"

// Save data of generated levels and worlds, and of the progress within the current level. Stored in WorldProgressSO.
namespace Kelmar::Definitions::World::SaveDataTypes {

struct LevelSectionSO {
    static void Describe(Engine::TypeBuilder<LevelSectionSO>& type);
    LevelSectionSO() = default;
    LevelSectionSO(std::string sectionName, bool disallowCheckpointAfter = false)
        : SectionName(std::move(sectionName)), DisallowCheckpointAfter(disallowCheckpointAfter) {}
    const std::string& ToText() const { return SectionName; }
    std::int32_t GetChecksum() const { return StableHash(SectionName); }

    std::string SectionName;  // name of the section's template
    bool DisallowCheckpointAfter = false;
};

class LevelInstanceSO {
public:
    static void Describe(Engine::TypeBuilder<LevelInstanceSO>& type);
    LevelInstanceSO() = default;
    LevelInstanceSO(std::shared_ptr<LevelType> type, std::vector<LevelSectionSO> sections);

    bool IsValid() const { return Type && !Sections.empty(); }
    std::int32_t GetChecksum() const;  // hash of the type and the section names; does not depend on the order of the sections
    std::optional<std::string> GetSectionNameAtIndex(int index) const;

    std::shared_ptr<LevelType> Type;
    std::int32_t TypeChecksum = 0;         // Type->GetChecksum() when the level was generated
    std::vector<LevelSectionSO> Sections;  // LevelBuilder adds the intro, the checkpoints and the final section
};

class WorldFlowInstanceSO {
public:
    static void Describe(Engine::TypeBuilder<WorldFlowInstanceSO>& type);
    WorldFlowInstanceSO() = default;
    WorldFlowInstanceSO(int worldIndex, int startIndex, std::vector<std::shared_ptr<LevelInstanceSO>> levelList,
                        Engine::Ref<GameWorldDefinition> worldDefinition)
        : WorldIndex(worldIndex), StartIndex(startIndex), LevelList(std::move(levelList)), WorldDefinition(worldDefinition) {}
    bool IsLevelListValid() const;

    int WorldIndex = 0;
    int StartIndex = 0;  // index of this world's first level, counted from the start of the flow
    std::vector<std::shared_ptr<LevelInstanceSO>> LevelList;
    Engine::Ref<GameWorldDefinition> WorldDefinition;
};

// Replaces bool in saved lists, because a std::vector<bool> cannot be saved. A std::deque<bool> would be slow, because each deque allocates
// more than 500 bytes.
struct KilledState {
    KilledState(bool isKilled = false) : IsKilled(isKilled) {}
    operator bool() const { return IsKilled; }
    bool IsKilled;
};
void WriteJson(Engine::JsonWriter& writer, const KilledState& state);
void ReadJson(Engine::JsonReader& reader, KilledState& state);

// Stores which characters in a waypoint's AimingSequence::LinkedEnemies() have been killed.
class WaypointStateSO {
public:
    using KilledStates = std::vector<KilledState>;
    static void Describe(Engine::TypeBuilder<WaypointStateSO>& type);
    WaypointStateSO() = default;
    explicit WaypointStateSO(int numEnemies) {
        if (numEnemies > 0) _enemyKilledStates.emplace(static_cast<std::size_t>(numEnemies), false);
    }
    explicit WaypointStateSO(KilledStates enemyKilledStates) : _enemyKilledStates(std::move(enemyKilledStates)) {}
    WaypointStateSO GetCopy() const { return *this; }
    // Returns nullopt if the waypoint has no characters or its aiming sequence is disabled.
    std::optional<KilledStates>& EnemyKilledStates() { return _enemyKilledStates; }
    const std::optional<KilledStates>& EnemyKilledStates() const { return _enemyKilledStates; }

private:
    std::optional<KilledStates> _enemyKilledStates;
};

class LevelStateSO {
public:
    using Currencies = std::vector<Orvik::CurrencySystem::CurrencyAmountInt>;
    static void Describe(Engine::TypeBuilder<LevelStateSO>& type);
    LevelStateSO() = default;
    // collectedCurrencies is shared with the running level, so that later saves include currencies collected after the checkpoint.
    LevelStateSO(int reachedCheckpointIndex, std::vector<WaypointStateSO> waypointStates, std::shared_ptr<Currencies> collectedCurrencies,
                 std::int32_t levelChecksum);

    int ReachedCheckpointIndex() const { return _reachedCheckpointIndex; }
    const std::vector<WaypointStateSO>& WaypointStates() const { return _waypointStates; }
    const Currencies& CollectedCurrencies() const { return *_collectedCurrencies; }
    std::int32_t LevelChecksum() const { return _levelChecksum; }  // LevelInstanceSO::GetChecksum() of the level

private:
    Currencies& SavedCurrencies() { return *_collectedCurrencies; }  // lets Describe() save the list instead of the pointer

    int _reachedCheckpointIndex = 0;
    std::vector<WaypointStateSO> _waypointStates;
    std::shared_ptr<Currencies> _collectedCurrencies = std::make_shared<Currencies>();
    std::int32_t _levelChecksum = 0;
};

}  // namespace Kelmar::Definitions::World::SaveDataTypes
