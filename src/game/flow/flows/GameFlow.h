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

// An endless sequence of levels with its own saved progress. A change of the current level clears the saved checkpoint. When the player has
// won a level, call UnlockNextLevel(), and then ProceedToUpcomingLevel().
class AGameFlow : public Engine::RefTarget {
public:
    using LevelInstanceSO = Definitions::World::SaveDataTypes::LevelInstanceSO;
    using WorldFlowInstanceSO = Definitions::World::SaveDataTypes::WorldFlowInstanceSO;
    using HeroCharacterController = Characters::Hero::HeroCharacterController;

    // Objects that all flows share. InitializeReferences() must be called first.
    static void InitializeReferences();
    static Definitions::World::GameWorldSkinsTranslator& WorldSkinsTranslator();
    static Definitions::World::GameWorldDefinitionsTranslator& WorldDefinitionsTranslator();
    static Definitions::World::LevelSectionProvider& LevelSectionProvider();
    static Definitions::World::WorldLevelFlowProvider& WorldLevelFlowProvider();
    static Worlds::WorldInstanceBuilder& WorldInstanceBuilder();
    static bool IsFlowValid(const WorldFlowInstanceSO* worldFlow) { return worldFlow && worldFlow->WorldDefinition; }

    virtual ~AGameFlow() = default;
    virtual Worlds::GameFlowID GameFlowID() const = 0;
    virtual Definitions::World::Skin::GameWorldSkin* CurrentWorldSkin() const = 0;  // may be null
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

// T is the class of the flow's saved progress.
template <class T> class AGameFlowOf : public AGameFlow {
public:
    virtual T& FlowSaveData() const = 0;
    int CurrentLevelIndex() const { return FlowSaveData().CurrentLevelIndex(); }
    int CurrentLevelNumber() const { return CurrentLevelIndex() + 1; }
    int MaxVisitedLevelIndex() const { return FlowSaveData().MaxVisitedLevelIndex(); }
    void SetMaxVisitedLevelIndex(int index) { FlowSaveData().SetMaxVisitedLevelIndex(index); }

    void UnlockNextLevel() override { ChangeLevel(CurrentLevelIndex() + 1); }
    void GoToPrevLevel() override { ChangeLevel(std::max(CurrentLevelIndex() - 1, 0)); }
    void ResetLevel() { ChangeLevel(0); }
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
    void ChangeLevel(int levelIndex) {
        FlowSaveData().SetCurrentLevelIndex(levelIndex);
        ClearCheckpoint();
    }
};

// The main flow, whose levels are grouped into worlds. All levels of a world are generated and saved together.
class MainGameFlow : public AGameFlowOf<MainGameFlowProgressSO> {
public:
    Worlds::GameFlowID GameFlowID() const override { return Worlds::GameFlowID::Main; }
    MainGameFlowProgressSO& FlowSaveData() const override;

    int CurrentWorldIndex() const { return FlowSaveData().CurrentWorldIndex(); }
    int CurrentWorldNumber() const { return CurrentWorldIndex() + 1; }
    int CurrentWorldStartLevelIndex() const;
    int NextWorldStartLevelIndex() const;  // 0 if there is no valid saved world, so that a new one is generated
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
    bool IsBeyondSavedWorld() const { return CurrentLevelIndex() >= NextWorldStartLevelIndex(); }
    void UpdateSavedWorld();                      // calls EnsureSavedWorldContainsCurrentLevel() and updates ActiveWorldFlow()
    void EnsureSavedWorldContainsCurrentLevel();  // repairs the saved world, or generates another one
    void StartNextWorldIfFinished();              // calls OnWorldFinished() if the current level is beyond the saved world
    void GenerateInitialWorldFlow();              // generates and saves the world that starts at level 0
    void OnWorldFinished();                       // generates and saves a world that starts at the current level
    // Regenerates saved levels that are damaged or outdated, and corrects the WorldIndex. Returns true if the list of levels has changed.
    static bool FixLevelList(WorldFlowInstanceSO& worldFlow);
    // Calls FixLevelList(), and replaces a world definition that no longer exists. Clears the checkpoint if the levels or the world
    // definition have changed.
    void FixWorldFlowIfInvalid(WorldFlowInstanceSO& worldFlow);

    std::shared_ptr<WorldFlowInstanceSO> _activeWorldFlow;  // the world that the game shows; the saved world may already be the next one
};

// Repeats the levels of WorldLevelFlowProvider::SecretFlow(). These levels are not saved: GetLevelInstance() generates a new
// LevelInstanceSO at each call.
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
