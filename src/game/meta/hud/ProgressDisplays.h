#pragma once
#include "engine/ui/Image.h"
#include "framework/ui/states/MultiStateBehaviour.h"
#include "framework/ui/states/ToggleableBehaviour.h"
#include "game/flow/LevelTypes.h"
#include "game/meta/kit/widgets/TemplateLayout.h"

namespace Engine {
class ParticleSystem;
}
namespace Kelmar::Definitions::World::Skin {
class GameWorldSkin;
}
namespace Kelmar::Gameplay {
class GameplayManager;
struct CheckpointPassedContext;
}  // namespace Kelmar::Gameplay
namespace Kelmar::Level {
class Waypoint;
}
namespace Kelmar::Worlds {
class MainGameFlow;
class GameProgressManager;
}  // namespace Kelmar::Worlds

namespace Kelmar::UI {
using Orvik::StateControls::StateChange::AMultiStateBehaviour;

// Shows a row of flags: one for each checkpoint after the start, and one for the final section, if the level has one. A row with fewer than
// two flags is hidden.
class CheckpointProgressDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<CheckpointProgressDisplay>& type);

protected:
    void OnStart() override;

private:
    void OnGameplayManager(Engine::Ref<Gameplay::GameplayManager> manager);
    void OnCheckpointProgressChanged(const Gameplay::CheckpointPassedContext&) { Refresh(/*playEffect=*/true); }
    void SetInitialState() { cells.SetCount(0); }  // hides the row
    void Refresh(bool playEffect);

    TemplateLayout<Orvik::StateControls::Toggle::AToggleableBehaviour> cells;
    Engine::Ref<Engine::ParticleSystem> fx;
};

enum class WorldProgressLevelState : int { Current = 0, Completed = 1, Future = 2 };
inline std::array<Engine::EnumName, 3> EnumNames(WorldProgressLevelState) { return {{{"Current", 0}, {"Completed", 1}, {"Future", 2}}}; }

class WorldProgressCell : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<WorldProgressCell>& type);
    void Setup(int selfLevelIndex, int currentLevelIndex, const Definitions::World::LevelType& levelType);
    static WorldProgressLevelState EvaluateState(int selfLevelIndex, int currentLevelIndex);
    static WorldProgressLevelIcon EvaluateIcon(const Definitions::World::LevelType& levelType, WorldProgressLevelState state);

private:
    Engine::Ref<AMultiStateBehaviour> stateSwitcher, iconSwitcher;
};
class WorldIconDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<WorldIconDisplay>& type);
    void SetWorld(const Definitions::World::Skin::GameWorldSkin& worldSkin);

private:
    Engine::Ref<Engine::Image> iconImage;
};

// Shows the levels of the current world as a row of cells, and the icons of this world and the next one.
class WorldProgressDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<WorldProgressDisplay>& type);

protected:
    void OnStart() override;

private:
    void OnProgressManager(Engine::Ref<Worlds::GameProgressManager> manager);
    void OnGameplayManager(Engine::Ref<Gameplay::GameplayManager> manager);
    void OnNewLevelLoaded(Level::Waypoint&) { Refresh(); }
    void Refresh();
    void ShowLevelCells(const Worlds::MainGameFlow& mainFlow);
    static void ShowWorldIcon(const Engine::Ref<WorldIconDisplay>& display, int worldIndex);

    Engine::Ref<WorldIconDisplay> _CurrentWorldIcon, _NextWorldIcon;
    Engine::Ref<AMultiStateBehaviour> _GameFlowTypeState;
    TemplateLayout<WorldProgressCell> _Cells;
};

}  // namespace Kelmar::UI
