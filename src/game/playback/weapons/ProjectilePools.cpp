#include "game/playback/weapons/ProjectilePools.h"

#include "engine/core/Error.h"
#include "engine/scene/SceneObject.h"
#include "framework/core/game/KelmarGame.h"
#include "framework/data/ObjectPools.h"
#include "framework/view/screen/ScreenManager.h"
#include "game/flow/manager/GameplayManager.h"
#include "game/playback/weapons/ProjectileController.h"

using namespace Engine;
using Kelmar::Gameplay::GameplayManager;
using Orvik::Core::AGame;
using Orvik::View::Screen::ScreenManager;

namespace Kelmar::Items::Weapons::Runtime {

static Orvik::Utils::PooledObjects* FindOrCreatePool(ProjectileController& projectileTemplate, Ref<Transform> instancesParent) {
    constexpr int Capacity = 30;
    constexpr bool CreateInstancesNow = true;
    const std::string& poolName = projectileTemplate.Name();
    Orvik::Utils::ObjectPools& pools = KelmarGame::ObjectPools();
    if (Orvik::Utils::PooledObjects* existingPool = pools.GetPool(poolName)) {
        existingPool->ParentTransform = instancesParent;
        return existingPool;
    }
    return pools.CreatePool(poolName, &projectileTemplate.GetSceneObject(), Capacity, CreateInstancesNow, instancesParent);
}
ProjectilePool::ProjectilePool(Ref<ProjectileController> projectileTemplate, Transform& parent)
    : ProjectileTemplate(projectileTemplate),
      _instancesParent(&SceneObject::Make(ProjectilePools::GetProjectilePoolId(*projectileTemplate), &parent).GetTransform()),
      _pool(FindOrCreatePool(*projectileTemplate, _instancesParent)) {}

ProjectileController& ProjectilePool::SpawnProjectile(Vec3 position, Quat orientation) {
    SceneObject& object = _pool->TakeOut(position, orientation);
    auto* projectile = object.Get<ProjectileController>();
    if (!projectile) throw Error("The projectile template '" + object.Name() + "' has no ProjectileController");
    _spawnedProjectiles.push_back(projectile);
    projectile->RequestDespawnSignal.AddListener({this, &ProjectilePool::DespawnProjectile});
    return *projectile;
}
void ProjectilePool::DespawnProjectile(ProjectileController& projectile) {
    projectile.RequestDespawnSignal.RemoveListener({this, &ProjectilePool::DespawnProjectile});
    const bool wasSpawned = std::erase(_spawnedProjectiles, Ref(&projectile)) > 0;
    if (wasSpawned && _pool) _pool->Recycle(projectile.GetSceneObject());
}
void ProjectilePool::DespawnAll() {
    std::erase(_spawnedProjectiles, nullptr);
    while (!_spawnedProjectiles.empty()) DespawnProjectile(*_spawnedProjectiles.back());
}

void ProjectilePools::Describe(TypeBuilder<ProjectilePools>& type) { type.Base<AServiceManager>(); }

void ProjectilePools::OnWake() {
    AServiceManager::OnWake();
    AGame::WhenService<ScreenManager>().Then({this, &ProjectilePools::OnScreenManagerAvailable});
    AGame::WhenService<GameplayManager>().Then({this, &ProjectilePools::OnGameplayManagerAvailable});
}
void ProjectilePools::OnScreenManagerAvailable(Ref<ScreenManager> manager) {
    manager->OnScreenWillChangeSignal().AddListener({this, &ProjectilePools::OnScreenWillStartChanging});
}
void ProjectilePools::OnGameplayManagerAvailable(Ref<GameplayManager> manager) {
    manager->SignalLevelWillTerminate.AddListener({this, &ProjectilePools::OnLevelWillTerminate});
}
void ProjectilePools::OnDestroy() {
    DespawnAll();
    AServiceManager::OnDestroy();
}

std::string ProjectilePools::GetProjectilePoolId(const ProjectileController& projectileTemplate) {
    return "projectiles_" + projectileTemplate.Name();
}
ProjectilePool& ProjectilePools::GetPoolByTemplate(Ref<ProjectileController> projectileTemplate) {
    std::unique_ptr<ProjectilePool>& pool = _pools[GetProjectilePoolId(*projectileTemplate)];
    if (!pool) pool = std::make_unique<ProjectilePool>(projectileTemplate, GetTransform());
    return *pool;
}
void ProjectilePools::DespawnAll() {
    for (auto& entry : _pools) entry.Value->DespawnAll();
}

}  // namespace Kelmar::Items::Weapons::Runtime
