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

// An endless row of levels with saved progress of its own. It names the present level, and each change of level clears what the last
// checkpoint saved:
//
//     flow.UnlockNextLevel();         // the level is won; the saves already stand at the next one
//     flow.ProceedToUpcomingLevel();  // the player goes there
class AGameFlow : public Engine::Living {
public:
    using LevelInstanceSO = Definitions::World::SaveDataTypes::LevelInstanceSO;
    using WorldFlowInstanceSO = Definitions::World::SaveDataTypes::WorldFlowInstanceSO;
    using HeroCharacterController = Characters::Hero::HeroCharacterController;

    // What all flows read; from the settings assets.
    static void InitializeReferences();
    static Definitions::World::GameWorldSkinsTranslator& WorldSkinsTranslator();
    static Definitions::World::GameWorldDefinitionsTranslator& WorldDefinitionsTranslator();
    static Definitions::World::LevelSectionProvider& LevelSectionProvider();
    static Definitions::World::WorldLevelFlowProvider& WorldLevelFlowProvider();
    static Worlds::WorldInstanceBuilder& WorldInstanceBuilder();
    static bool IsFlowValid(const WorldFlowInstanceSO* worldFlow) { return worldFlow && worldFlow->WorldDefinition; }

    virtual ~AGameFlow() = default;
    virtual Worlds::GameFlowID GameFlowID() const = 0;
    virtual Definitions::World::Skin::GameWorldSkin* CurrentWorldSkin() const = 0;  // none: the authored look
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

template <class T> class AGameFlowOf : public AGameFlow {  // T: its part of the world progress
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

// Levels in worlds. A world is generated whole when its first level is unlocked, and saved.
class MainGameFlow : public AGameFlowOf<MainGameFlowProgressSO> {
public:
    Worlds::GameFlowID GameFlowID() const override { return Worlds::GameFlowID::Main; }
    MainGameFlowProgressSO& FlowSaveData() const override;

    int CurrentWorldIndex() const { return FlowSaveData().CurrentWorldIndex(); }
    int CurrentWorldNumber() const { return CurrentWorldIndex() + 1; }
    int CurrentWorldStartLevelIndex() const;
    int NextWorldStartLevelIndex() const;  // 0: the saved world is none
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
    void FixWorldFlowIfInvalid(WorldFlowInstanceSO& worldFlow);  // after the authored worlds have changed

    std::shared_ptr<WorldFlowInstanceSO> _activeWorldFlow;  // which the game shows; the saves may be one ahead
};

// One authored list of levels over and over, generated when asked for.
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
