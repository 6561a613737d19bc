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

// The projectiles of one template. They come back when they ask for it, or all at once.
class ProjectilePool : public Engine::Living {
public:
    ProjectilePool(Engine::Ref<ProjectileController> projectileTemplate, Engine::Transform& parent);

    const Engine::Ref<ProjectileController> ProjectileTemplate;

    ProjectileController& SpawnProjectile(Engine::Vec3 position, Engine::Quat orientation);  // a template without one: an Error
    void DespawnProjectile(ProjectileController& projectile);                                // one that is not out: nothing
    void DespawnAll();

private:
    Engine::Ref<Engine::Transform> _instancesParent;
    Engine::Ref<Orvik::Utils::PooledObjects> _pool;  // none once the game's root object is gone
    std::vector<Engine::Ref<ProjectileController>> _spawnedProjectiles;
};

// A service: the pool of each projectile template. Whatever flies is taken back at a level's end and when the screen changes.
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
    void OnGameplayManager(Engine::Ref<Gameplay::GameplayManager> manager);
    void OnScreenManager(Engine::Ref<Orvik::View::Screen::ScreenManager> manager);
    void OnScreenWillStartChanging() { DespawnAll(); }
    void OnLevelWillTerminate() { DespawnAll(); }

    Engine::OrderedMap<std::string, std::unique_ptr<ProjectilePool>> _pools;
};

}  // namespace Kelmar::Items::Weapons::Runtime
