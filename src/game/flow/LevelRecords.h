#pragma once
#include <cstdint>
#include <deque>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "framework/currency/definitions/CurrencyAmount.h"
#include "game/flow/GameWorldDefinition.h"
#include "game/flow/LevelTypes.h"

// Generated levels and worlds, and how far the player has come in the present level, as the world progress keeps them.
namespace Kelmar::Definitions::World::SaveDataTypes {

struct LevelSectionSO {
    static void Describe(Engine::TypeBuilder<LevelSectionSO>& type);
    LevelSectionSO() = default;
    LevelSectionSO(std::string sectionName, bool disallowCheckpointAfter)
        : SectionName(std::move(sectionName)), DisallowCheckpointAfter(disallowCheckpointAfter) {}
    const std::string& ToText() const { return SectionName; }
    std::int32_t GetChecksum() const { return StableHash(SectionName); }

    std::string SectionName;  // of its template
    bool DisallowCheckpointAfter = false;
};

class LevelInstanceSO {
public:
    static void Describe(Engine::TypeBuilder<LevelInstanceSO>& type);
    LevelInstanceSO() = default;
    LevelInstanceSO(std::shared_ptr<LevelType> type, std::vector<LevelSectionSO> sections);

    bool IsValid() const { return Type && !Sections.empty(); }
    std::int32_t GetChecksum() const;  // of its type and the names of its sections, in any order
    std::optional<std::string> GetSectionNameAtIndex(int index) const;

    std::shared_ptr<LevelType> Type;
    std::int32_t TypeChecksum = 0;         // as it was when the level was generated
    std::vector<LevelSectionSO> Sections;  // without intro, checkpoints and end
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
    int StartIndex = 0;  // the flow level index of its first level
    std::vector<std::shared_ptr<LevelInstanceSO>> LevelList;
    Engine::Ref<GameWorldDefinition> WorldDefinition;
};

class WaypointStateSO {
public:
    using KilledStates = std::deque<bool>;
    static void Describe(Engine::TypeBuilder<WaypointStateSO>& type);
    WaypointStateSO() = default;
    explicit WaypointStateSO(int numEnemies) {
        if (numEnemies > 0) _enemyKilledStates.emplace(static_cast<std::size_t>(numEnemies), false);
    }
    explicit WaypointStateSO(KilledStates enemyKilledStates) : _enemyKilledStates(std::move(enemyKilledStates)) {}
    WaypointStateSO GetCopy() const { return *this; }
    std::optional<KilledStates>& EnemyKilledStates() { return _enemyKilledStates; }  // none: nobody waits there
    const std::optional<KilledStates>& EnemyKilledStates() const { return _enemyKilledStates; }

private:
    std::optional<KilledStates> _enemyKilledStates;
};

class LevelStateSO {
public:
    using Currencies = std::vector<Orvik::CurrencySystem::CurrencyAmountInt>;
    static void Describe(Engine::TypeBuilder<LevelStateSO>& type);
    LevelStateSO() = default;
    // The list of currencies is the level's own: what is collected later counts too.
    LevelStateSO(int reachedCheckpointIndex, std::vector<WaypointStateSO> waypointStates, std::shared_ptr<Currencies> collectedCurrencies,
                 std::int32_t levelChecksum);

    int ReachedCheckpointIndex() const { return _reachedCheckpointIndex; }
    const std::vector<WaypointStateSO>& WaypointStates() const { return _waypointStates; }
    const Currencies& CollectedCurrencies() const { return *_collectedCurrencies; }
    std::int32_t LevelChecksum() const { return _levelChecksum; }  // of the level it belongs to

private:
    Currencies& SavedCurrencies() { return *_collectedCurrencies; }

    int _reachedCheckpointIndex = 0;
    std::vector<WaypointStateSO> _waypointStates;
    std::shared_ptr<Currencies> _collectedCurrencies = std::make_shared<Currencies>();
    std::int32_t _levelChecksum = 0;
};

}  // namespace Kelmar::Definitions::World::SaveDataTypes
