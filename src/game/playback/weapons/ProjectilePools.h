#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/core/MathTypes.h"
#include "engine/core/OrderedMap.h"
#include "framework/core/ServiceBases.h"

namespace Orvik::Utils {
class PooledObjects;
}
namespace Orvik::View::Screen {
class ScreenManager;
}
namespace Kelmar::Gameplay {
class GameplayManager;
}
namespace Kelmar::Items::Weapons::Runtime {
class ProjectileController;

// Pool of the projectiles made from one template. A projectile returns to the pool when it dispatches its RequestDespawnSignal.
class ProjectilePool : public Engine::RefTarget {
public:
    ProjectilePool(Engine::Ref<ProjectileController> projectileTemplate, Engine::Transform& parent);

    const Engine::Ref<ProjectileController> ProjectileTemplate;

    // Throws an Error if the pool contains other objects, because a pool with the template's name already existed.
    ProjectileController& SpawnProjectile(Engine::Vec3 position, Engine::Quat orientation);
    void DespawnProjectile(ProjectileController& projectile);  // does nothing if the projectile is already in the pool
    void DespawnAll();

private:
    Engine::Ref<Engine::Transform> _instancesParent;
    Engine::Ref<Orvik::Utils::PooledObjects> _pool;  // becomes null when the game shuts down
    std::vector<Engine::Ref<ProjectileController>> _spawnedProjectiles;
};

// Service that holds one pool per projectile template. All projectiles return to their pools when a level is terminated or
// the screen changes.
class ProjectilePools : public Orvik::Core::AServiceManager<ProjectilePools> {
public:
    static void Describe(Engine::TypeBuilder<ProjectilePools>& type);

    ProjectilePool& GetPoolByTemplate(Engine::Ref<ProjectileController> projectileTemplate);
    static std::string GetProjectilePoolId(const ProjectileController& projectileTemplate);
    void DespawnAll();

protected:
    void OnWake() override;
    void OnDestroy() override;

private:
    void OnGameplayManagerAvailable(Engine::Ref<Gameplay::GameplayManager> manager);
    void OnScreenManagerAvailable(Engine::Ref<Orvik::View::Screen::ScreenManager> manager);
    void OnScreenWillStartChanging() { DespawnAll(); }
    void OnLevelWillTerminate() { DespawnAll(); }

    Engine::OrderedMap<std::string, std::unique_ptr<ProjectilePool>> _pools;
};

}  // namespace Kelmar::Items::Weapons::Runtime
