#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/core/MathTypes.h"
#include "engine/core/Value.h"
#include "engine/scene/Component.h"

namespace Orvik::Utils {

// Copies of one template that come and go often: spare ones sleep here, the latest leaves first. Whoever takes one out gives it back or
// lets it die; neither harms the pool. Only objects of this pool may be given back.
class PooledObjects : public Engine::Living {
public:
    virtual ~PooledObjects() = default;
    void Initialize(std::string objectID, Engine::Ref<Engine::SceneObject> pooled, int count, bool instantiate,
                    Engine::Ref<Engine::Transform> parentTransform);  // only the first call counts

    // Active; a spare one stays below its parent unless a new one is given. Not initialized: an Error.
    Engine::SceneObject& TakeOut();
    Engine::SceneObject& TakeOut(Engine::Ref<Engine::Transform> parent, bool worldPositionStays = false);
    Engine::SceneObject& TakeOut(Engine::Ref<Engine::Transform> parent, Engine::Vec3 position, Engine::Quat rotation);
    Engine::SceneObject& TakeOut(Engine::Ref<Engine::Transform> parent, Engine::Quat rotation);
    Engine::SceneObject& TakeOut(Engine::Vec3 position, Engine::Quat rotation);
    Engine::SceneObject& TakeOut(Engine::Vec3 position);  // unturned
    void Recycle(Engine::SceneObject& object);
    void Destroy();  // the spare ones; those that are out stay

    std::string ObjectID;
    Engine::Ref<Engine::Transform> ParentTransform;
    bool RecycleToParentTransform = false;

protected:
    virtual void OnCreated(Engine::SceneObject& object);   // puts it to sleep
    virtual void OnTakenOut(Engine::SceneObject& object);  // wakes it
    virtual void OnRecycled(Engine::SceneObject& object);  // puts it to sleep

private:
    Engine::SceneObject* TakeSpare();
    Engine::SceneObject& Create(Engine::Ref<Engine::Transform> parent);
    Engine::SceneObject& Place(Engine::SceneObject* spare, Engine::Ref<Engine::Transform> parent, Engine::Vec3 position,
                               Engine::Quat rotation);
    Engine::SceneObject& HandOut(Engine::SceneObject& object);

    Engine::Ref<Engine::SceneObject> _template;
    std::vector<Engine::Ref<Engine::SceneObject>> _objectPool;
    bool _initialized = false, _isDestroyed = false;
};

// The pools by name; a service.
class ObjectPools : public Engine::AnyObject, public Engine::Living {
public:
    // None when the name is taken; the pool that has it stays as it is.
    PooledObjects* CreatePool(const std::string& objectID, Engine::Ref<Engine::SceneObject> pooled, int capacity, bool instantiate,
                              Engine::Ref<Engine::Transform> initialParent = {});
    bool CreatePool(const std::string& objectID, std::unique_ptr<PooledObjects> pool);
    PooledObjects* GetPool(const std::string& objectID) const;
    void DestroyPool(const std::string& objectID);
    void DestroyAllPools();

private:
    std::vector<std::unique_ptr<PooledObjects>> _pools;
};

// For scenes that run without the root object: registers the service where there is none.
class RegisterGlobalObjectPools : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<RegisterGlobalObjectPools>& type);

protected:
    void OnStart() override;
};

}  // namespace Orvik::Utils
