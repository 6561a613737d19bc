#pragma once
#include <memory>

#include "engine/scene/Component.h"

namespace Engine {
class ParticleSystem;
}
namespace Kelmar::Gameplay {
class GameplayManager;
}
namespace Kelmar::Windows::Contexts {
class LevelSuccessContext;
}

namespace Kelmar::Level {
class Waypoint;

// Component of final and vendor sections. When the hero passes EndReachedWaypoint, the level is won, unless it has already been lost. When
// the hero passes ShowSuccessWindowWaypoint in a won level, the success window opens. The hero never passes the last waypoint of the path,
// so use earlier waypoints.
class LevelEnd : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<LevelEnd>& type);

protected:
    void OnStart() override;

private:
    static Gameplay::GameplayManager* GameplayManager();
    void OnEndReached();
    void ShowSuccessWindow();
    void PlayFinishEffects();
    void StopSparks();

    Engine::Ref<Waypoint> EndReachedWaypoint, ShowSuccessWindowWaypoint;
    bool _IsVendor = false;
    Engine::Ref<Engine::Transform> FinishLine;         // spins when the level is won; may be null
    Engine::Ref<Engine::ParticleSystem> finishSparks;  // may be null

    // Context for the success window. Null until the level is won, and again after ShowSuccessWindow().
    std::shared_ptr<Windows::Contexts::LevelSuccessContext> _successContext;
};

}  // namespace Kelmar::Level
