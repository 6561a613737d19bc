#pragma once
#include <algorithm>
#include <array>

#include "engine/core/EnumName.h"
#include "engine/core/Signal.h"
#include "game/flow/FlowProgress.h"

namespace Kelmar::Characters::Hero {
class HeroCharacterController;
}
namespace Kelmar::Definitions::World {
class GameWorldSkinsTranslator;
class LevelSectionProvider;
class WorldLevelFlowProvider;
}  // namespace Kelmar::Definitions::World
namespace Kelmar::Definitions::World::Skin {
class GameWorldSkin;
}
namespace Kelmar::Level {
class RuntimeLevelInstance;
class Waypoint;
}  // namespace Kelmar::Level

namespace Kelmar::Worlds {
class WorldInstanceBuilder;

enum class GameFlowID : int { Main = 0, Secret = 1 };
inline std::array<Engine::EnumName, 2> EnumNames(GameFlowID) { return {{{"Main", 0}, {"Secret", 1}}}; }

// An endless sequence of levels with its own saved progress. Changing the current level clears the saved checkpoint. After a won level:
//
//     flow.UnlockNextLevel();         // the next level becomes the current one in the saves
//     flow.ProceedToUpcomingLevel();  // the game shows it
class AGameFlow : public Engine::RefTarget {
public:
    using LevelInstanceSO = Definitions::World::SaveDataTypes::LevelInstanceSO;
    using WorldFlowInstanceSO = Definitions::World::SaveDataTypes::WorldFlowInstanceSO;
    using HeroCharacterController = Characters::Hero::HeroCharacterController;

    // The settings assets that all flows use. InitializeReferences() must be called first.
    static void InitializeReferences();
    static Definitions::World::GameWorldSkinsTranslator& WorldSkinsTranslator();
    static Definitions::World::GameWorldDefinitionsTranslator& WorldDefinitionsTranslator();
    static Definitions::World::LevelSectionProvider& LevelSectionProvider();
    static Definitions::World::WorldLevelFlowProvider& WorldLevelFlowProvider();
    static Worlds::WorldInstanceBuilder& WorldInstanceBuilder();
    static bool IsFlowValid(const WorldFlowInstanceSO* worldFlow) { return worldFlow && worldFlow->WorldDefinition; }

    virtual ~AGameFlow() = default;
    virtual Worlds::GameFlowID GameFlowID() const = 0;
    virtual Definitions::World::Skin::GameWorldSkin* CurrentWorldSkin() const = 0;  // null: objects keep their authored look
    virtual std::shared_ptr<LevelInstanceSO> GetLevelInstance() = 0;
    virtual void UnlockNextLevel() = 0;
    virtual void GoToPrevLevel() = 0;
    virtual void ProceedToUpcomingLevel() = 0;
    virtual void SaveLevelCheckpointProgress(Level::RuntimeLevelInstance& levelInstance, Level::Waypoint& checkpointWaypoint) = 0;
    virtual void LoadLevelCheckpointProgress(Level::RuntimeLevelInstance& levelInstance, HeroCharacterController& hero) = 0;
    virtual void OnSaveDataLoaded() = 0;
    virtual void RecordLevelVisited(int levelIndex) = 0;

    Engine::Signal<> SignalCurrentWorldFlowChanged;

protected:
    static void Save(Level::RuntimeLevelInstance& levelInstance, AGameFlowProgressSO& progress);
    static void Load(Level::RuntimeLevelInstance& levelInstance, HeroCharacterController& hero, const AGameFlowProgressSO& progress);
};

template <class T> class AGameFlowOf : public AGameFlow {  // T: the class of its saved progress
public:
    virtual T& FlowSaveData() const = 0;
    int CurrentLevelIndex() const { return FlowSaveData().CurrentLevelIndex(); }
    int CurrentLevelNumber() const { return CurrentLevelIndex() + 1; }
    int MaxVisitedLevelIndex() const { return FlowSaveData().MaxVisitedLevelIndex(); }
    void SetMaxVisitedLevelIndex(int index) { FlowSaveData().SetMaxVisitedLevelIndex(index); }

    void UnlockNextLevel() override { GoTo(CurrentLevelIndex() + 1); }
    void GoToPrevLevel() override { GoTo(std::max(CurrentLevelIndex() - 1, 0)); }
    void ResetLevel() { GoTo(0); }
    void ClearCheckpoint() { FlowSaveData().SetCurrentLevelProgressState({}); }
    void SaveLevelCheckpointProgress(Level::RuntimeLevelInstance& levelInstance, Level::Waypoint& /*checkpointWaypoint*/) override {
        Save(levelInstance, FlowSaveData());
    }
    void LoadLevelCheckpointProgress(Level::RuntimeLevelInstance& levelInstance, HeroCharacterController& hero) override {
        Load(levelInstance, hero, FlowSaveData());
    }
    void RecordLevelVisited(int levelIndex) override {
        if (levelIndex > MaxVisitedLevelIndex()) SetMaxVisitedLevelIndex(levelIndex);
    }

private:
    void GoTo(int levelIndex) {
        FlowSaveData().SetCurrentLevelIndex(levelIndex);
        ClearCheckpoint();
    }
};

// The main flow, whose levels are grouped into worlds. All levels of a world are generated and saved when its first level is unlocked.
class MainGameFlow : public AGameFlowOf<MainGameFlowProgressSO> {
public:
    Worlds::GameFlowID GameFlowID() const override { return Worlds::GameFlowID::Main; }
    MainGameFlowProgressSO& FlowSaveData() const override;

    int CurrentWorldIndex() const { return FlowSaveData().CurrentWorldIndex(); }
    int CurrentWorldNumber() const { return CurrentWorldIndex() + 1; }
    int CurrentWorldStartLevelIndex() const;
    int NextWorldStartLevelIndex() const;  // 0 if there is no valid saved world
    const std::shared_ptr<WorldFlowInstanceSO>& ActiveWorldFlow() const { return _activeWorldFlow; }
    static Engine::Ref<Definitions::World::GameWorldDefinition> GetWorldDefinition(int worldIndex);

    Definitions::World::Skin::GameWorldSkin* CurrentWorldSkin() const override;
    std::shared_ptr<LevelInstanceSO> GetLevelInstance() override;
    void UnlockNextLevel() override;
    void GoToPrevLevel() override;
    void ProceedToUpcomingLevel() override;
    void OnSaveDataLoaded() override;

private:
    static std::shared_ptr<WorldFlowInstanceSO> GenerateWorldFlow(int startLevelIndex);
    void GenerateInitialWorldFlow();
    void OnWorldFinished();
    void FixWorldFlowIfInvalid(WorldFlowInstanceSO& worldFlow);  // regenerates levels that no longer match the authored worlds

    std::shared_ptr<WorldFlowInstanceSO> _activeWorldFlow;  // the world that the game shows; the saved one may already be the next
};

// Repeats one authored list of levels. They are generated when they are needed, and not saved.
class SecretGameFlow : public AGameFlowOf<SecretGameFlowProgressSO> {
public:
    Worlds::GameFlowID GameFlowID() const override { return Worlds::GameFlowID::Secret; }
    SecretGameFlowProgressSO& FlowSaveData() const override;
    Definitions::World::Skin::GameWorldSkin* CurrentWorldSkin() const override;
    std::shared_ptr<LevelInstanceSO> GetLevelInstance() override;
    void ProceedToUpcomingLevel() override {}
    void OnSaveDataLoaded() override {}
};

}  // namespace Kelmar::Worlds
