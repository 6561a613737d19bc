#include "framework/data/ObjectPools.h"

#include <algorithm>

#include "engine/content/ContentUse.h"
#include "engine/core/Error.h"
#include "engine/core/TypeBuilder.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "framework/core/AGame.h"

using namespace Engine;

namespace Orvik::Utils {

void PooledObjects::OnCreated(SceneObject& object) { object.SetActive(false); }
void PooledObjects::OnTakenOut(SceneObject& object) { object.SetActive(true); }
void PooledObjects::OnRecycled(SceneObject& object) { object.SetActive(false); }

void PooledObjects::Initialize(std::string objectID, Ref<SceneObject> pooled, int count, bool instantiate, Ref<Transform> parentTransform) {
    if (_initialized) return;
    ObjectID = std::move(objectID);
    _template = pooled;
    Content::KeepLoaded(ObjectOf(pooled));
    ParentTransform = parentTransform;
    _objectPool.reserve(static_cast<std::size_t>(std::max(count, 0)));
    if (instantiate)
        for (int i = 0; i < count; ++i) _objectPool.push_back(&Create(parentTransform));
    _initialized = true;
}

SceneObject& PooledObjects::Create(Ref<Transform> parent) {
    SceneObject& object = *Instantiate(_template, parent);
    OnCreated(object);
    return object;
}
SceneObject& PooledObjects::FinishTakeOutAt(SceneObject* spare, Ref<Transform> parent, Vec3 position, Quat rotation) {
    if (spare) {
        spare->GetTransform().SetPosition(position);
        spare->GetTransform().SetRotation(rotation);
    } else {
        spare = Instantiate(_template, position, rotation, parent);  // OnWake() already sees the final position
        OnCreated(*spare);
    }
    return FinishTakeOut(*spare);
}
SceneObject* PooledObjects::PopSpare() {
    if (!_initialized) throw Error("Pool not initialized!");
    while (!_objectPool.empty()) {  // spare objects may have been destroyed with their scene or parent
        const Ref<SceneObject> spare = _objectPool.back();
        _objectPool.pop_back();
        if (spare) return spare.Get();
    }
    return nullptr;
}
SceneObject& PooledObjects::FinishTakeOut(SceneObject& object) {
    OnTakenOut(object);
    return object;
}

SceneObject& PooledObjects::TakeOut() {
    SceneObject* spare = PopSpare();
    return FinishTakeOut(spare ? *spare : Create(ParentTransform));
}
SceneObject& PooledObjects::TakeOut(Ref<Transform> parent, bool worldPositionStays) {
    SceneObject* spare = PopSpare();
    if (!spare) return FinishTakeOut(Create(parent));
    spare->GetTransform().SetParent(parent, worldPositionStays);
    return FinishTakeOut(*spare);
}
SceneObject& PooledObjects::TakeOut(Ref<Transform> parent, Vec3 position, Quat rotation) {
    SceneObject* spare = PopSpare();
    if (spare) spare->GetTransform().SetParent(parent, true);
    return FinishTakeOutAt(spare, parent, position, rotation);
}
SceneObject& PooledObjects::TakeOut(Ref<Transform> parent, Quat rotation) {
    SceneObject* spare = PopSpare();
    if (spare) spare->GetTransform().SetParent(parent, false);
    SceneObject& object = spare ? *spare : Create(parent);
    object.GetTransform().SetRotation(rotation);
    return FinishTakeOut(object);
}
SceneObject& PooledObjects::TakeOut(Vec3 position, Quat rotation) {
    return FinishTakeOutAt(PopSpare(), ParentTransform, position, rotation);
}
SceneObject& PooledObjects::TakeOut(Vec3 position) { return TakeOut(position, Quat(1, 0, 0, 0)); }

void PooledObjects::Recycle(SceneObject& object) {
    if (!_initialized) throw Error("Pool not initialized!");
    if (_isDestroyed || std::find(_objectPool.begin(), _objectPool.end(), Ref<SceneObject>(&object)) != _objectPool.end()) return;
    if (RecycleToParentTransform) object.GetTransform().SetParent(ParentTransform, false);
    _objectPool.push_back(&object);
    OnRecycled(object);
}
void PooledObjects::Destroy() {
    for (const Ref<SceneObject>& spare : _objectPool) Engine::Destroy(spare);
    _objectPool.clear();
    _template = {};
    _isDestroyed = true;
}

PooledObjects* ObjectPools::CreatePool(const std::string& objectID, Ref<SceneObject> pooled, int capacity, bool instantiate,
                                       Ref<Transform> initialParent) {
    if (!pooled) throw ArgumentNullError("template", "CreatePool - template null");
    if (GetPool(objectID)) return nullptr;
    _pools.push_back(std::make_unique<PooledObjects>());
    PooledObjects& pool = *_pools.back();
    pool.Initialize(objectID, pooled, capacity, instantiate, initialParent);
    return &pool;
}
bool ObjectPools::CreatePool(const std::string& objectID, std::unique_ptr<PooledObjects> pool) {
    if (GetPool(objectID)) return false;
    _pools.push_back(std::move(pool));
    return true;
}
PooledObjects* ObjectPools::GetPool(const std::string& objectID) const {
    for (const auto& pool : _pools)
        if (pool->ObjectID == objectID) return pool.get();
    return nullptr;
}
void ObjectPools::DestroyPool(const std::string& objectID) {
    PooledObjects* pool = GetPool(objectID);
    if (!pool) return;
    pool->Destroy();
    std::erase_if(_pools, [&](const auto& candidate) { return candidate.get() == pool; });
}
void ObjectPools::DestroyAllPools() {
    for (const auto& pool : std::exchange(_pools, {})) pool->Destroy();
}

void RegisterGlobalObjectPools::Describe(TypeBuilder<RegisterGlobalObjectPools>& type) { type.Base<Component>(); }
void RegisterGlobalObjectPools::OnStart() {
    if (!Core::AGame::IsServiceRegistered<ObjectPools>()) Core::AGame::RegisterService<ObjectPools>(std::make_shared<ObjectPools>());
    Destroy(this);
}

}  // namespace Orvik::Utils
