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

// Component of final and vendor sections: passing EndReachedWaypoint wins the level, passing ShowSuccessWindowWaypoint opens the success
// window. Neither may be the last waypoint of the path, because that one is never passed.
class LevelEnd : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<LevelEnd>& type);

protected:
    void OnStart() override;

private:
    static Gameplay::GameplayManager* GameplayManager();
    void OnEndReached();
    void ShowSuccessWindow();
    void StopSparks();

    Engine::Ref<Waypoint> EndReachedWaypoint, ShowSuccessWindowWaypoint;
    bool _IsVendor = false;
    Engine::Ref<Engine::Transform> FinishLine;  // spins when the level is won; optional, like finishSparks
    Engine::Ref<Engine::ParticleSystem> finishSparks;

    std::shared_ptr<Windows::Contexts::LevelSuccessContext> _successContext;  // set when the level is won, for the success window
};

}  // namespace Kelmar::Level
