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

// On a final or vendor section: one waypoint wins the level, a later one opens the success window. The path has to go on behind that:
// its last waypoint is never passed.
class LevelEnd : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<LevelEnd>& type);

protected:
    void OnStart() override;

private:
    static Gameplay::GameplayManager* GameplayManager();
    void OnEndReached();
    void ShowSuccessWindow();

    Engine::Ref<Waypoint> EndReachedWaypoint, ShowSuccessWindowWaypoint;
    bool _IsVendor = false;
    Engine::Ref<Engine::Transform> FinishLine;  // spins; optional, as the sparks are
    Engine::Ref<Engine::ParticleSystem> finishSparks;

    std::shared_ptr<Windows::Contexts::LevelSuccessContext> _successContext;  // from the victory until the window opens
};

}  // namespace Kelmar::Level
