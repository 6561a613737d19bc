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

void PooledObjects::Initialize(std::string objectID, Ref<SceneObject> objectTemplate, int count, bool instantiate,
                               Ref<Transform> parentTransform) {
    if (_initialized) return;
    ObjectID = std::move(objectID);
    _template = objectTemplate;
    Content::KeepLoaded(ObjectOf(objectTemplate));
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
SceneObject& PooledObjects::CreateAt(Ref<Transform> parent, Vec3 position, Quat rotation) {
    SceneObject& object = *Instantiate(_template, position, rotation, parent);
    OnCreated(object);
    return object;
}
SceneObject* PooledObjects::PopUnused() {
    if (!_initialized) throw Error("Pool not initialized!");
    while (!_objectPool.empty()) {
        const Ref<SceneObject> object = _objectPool.back();
        _objectPool.pop_back();
        if (object) return object.Get();  // the Ref is null if the object was destroyed
    }
    return nullptr;
}
SceneObject& PooledObjects::FinishTakeOut(SceneObject& object) {
    OnTakenOut(object);
    return object;
}

SceneObject& PooledObjects::TakeOut() {
    SceneObject* unused = PopUnused();
    return FinishTakeOut(unused ? *unused : Create(ParentTransform));
}
SceneObject& PooledObjects::TakeOut(Ref<Transform> parent, bool worldPositionStays) {
    SceneObject* unused = PopUnused();
    if (!unused) return FinishTakeOut(Create(parent));
    unused->GetTransform().SetParent(parent, worldPositionStays);
    return FinishTakeOut(*unused);
}
SceneObject& PooledObjects::TakeOut(Ref<Transform> parent, Vec3 position, Quat rotation) {
    SceneObject* unused = PopUnused();
    if (!unused) return FinishTakeOut(CreateAt(parent, position, rotation));
    Transform& transform = unused->GetTransform();
    transform.SetParent(parent, /*worldPositionStays=*/true);
    transform.SetPosition(position);
    transform.SetRotation(rotation);
    return FinishTakeOut(*unused);
}
SceneObject& PooledObjects::TakeOut(Ref<Transform> parent, Quat rotation) {
    SceneObject* unused = PopUnused();
    if (unused) unused->GetTransform().SetParent(parent, /*worldPositionStays=*/false);
    SceneObject& object = unused ? *unused : Create(parent);
    object.GetTransform().SetRotation(rotation);
    return FinishTakeOut(object);
}
SceneObject& PooledObjects::TakeOut(Vec3 position, Quat rotation) {
    SceneObject* unused = PopUnused();
    if (!unused) return FinishTakeOut(CreateAt(ParentTransform, position, rotation));
    unused->GetTransform().SetPosition(position);
    unused->GetTransform().SetRotation(rotation);
    return FinishTakeOut(*unused);
}
SceneObject& PooledObjects::TakeOut(Vec3 position) {
    const Quat noRotation(1, 0, 0, 0);
    return TakeOut(position, noRotation);
}

void PooledObjects::Recycle(SceneObject& object) {
    if (!_initialized) throw Error("Pool not initialized!");
    const bool isRecycled = std::find(_objectPool.begin(), _objectPool.end(), Ref<SceneObject>(&object)) != _objectPool.end();
    if (_isDestroyed || isRecycled) return;
    if (RecycleToParentTransform) object.GetTransform().SetParent(ParentTransform, false);
    _objectPool.push_back(&object);
    OnRecycled(object);
}
void PooledObjects::Destroy() {
    for (const Ref<SceneObject>& unused : _objectPool) Engine::Destroy(unused);
    _objectPool.clear();
    _template = {};
    _isDestroyed = true;
}

PooledObjects* ObjectPools::CreatePool(const std::string& objectID, Ref<SceneObject> objectTemplate, int capacity, bool instantiate,
                                       Ref<Transform> initialParent) {
    if (!objectTemplate) throw ArgumentNullError("template", "CreatePool - template null");
    if (GetPool(objectID)) return nullptr;
    _pools.push_back(std::make_unique<PooledObjects>());
    PooledObjects& pool = *_pools.back();
    pool.Initialize(objectID, objectTemplate, capacity, instantiate, initialParent);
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
    const std::vector<std::unique_ptr<PooledObjects>> pools = std::exchange(_pools, {});
    for (const std::unique_ptr<PooledObjects>& pool : pools) pool->Destroy();
}

void RegisterGlobalObjectPools::Describe(TypeBuilder<RegisterGlobalObjectPools>& type) { type.Base<Component>(); }
void RegisterGlobalObjectPools::OnStart() {
    if (!Core::AGame::IsServiceRegistered<ObjectPools>()) Core::AGame::RegisterService<ObjectPools>(std::make_shared<ObjectPools>());
    Destroy(this);
}

}  // namespace Orvik::Utils
