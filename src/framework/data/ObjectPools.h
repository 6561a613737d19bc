#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/core/MathTypes.h"
#include "engine/core/Value.h"
#include "engine/scene/Component.h"

namespace Orvik::Utils {

// Reuses instances of one template. TakeOut() returns an unused object, or a new object if there is none. Recycle() makes an object
// available again. Only objects of this pool may be passed to Recycle().
class PooledObjects : public Engine::RefTarget {
public:
    virtual ~PooledObjects() = default;
    // If `instantiate` is true, `count` objects are created immediately. Only the first call has an effect.
    void Initialize(std::string objectID, Engine::Ref<Engine::SceneObject> objectTemplate, int count, bool instantiate,
                    Engine::Ref<Engine::Transform> parentTransform);

    // Without the parameter `parent`, an unused object keeps its parent, and a new object becomes a child of ParentTransform. Throws an
    // Error if the pool is not initialized.
    Engine::SceneObject& TakeOut();
    Engine::SceneObject& TakeOut(Engine::Ref<Engine::Transform> parent, bool worldPositionStays = false);
    Engine::SceneObject& TakeOut(Engine::Ref<Engine::Transform> parent, Engine::Vec3 position, Engine::Quat rotation);
    Engine::SceneObject& TakeOut(Engine::Ref<Engine::Transform> parent, Engine::Quat rotation);
    Engine::SceneObject& TakeOut(Engine::Vec3 position, Engine::Quat rotation);
    Engine::SceneObject& TakeOut(Engine::Vec3 position);  // sets the rotation to zero
    void Recycle(Engine::SceneObject& object);
    void Destroy();  // destroys only the unused objects

    std::string ObjectID;
    Engine::Ref<Engine::Transform> ParentTransform;
    bool RecycleToParentTransform = false;  // true if Recycle() moves the object back to ParentTransform

protected:
    virtual void OnCreated(Engine::SceneObject& object);   // deactivates the object
    virtual void OnTakenOut(Engine::SceneObject& object);  // activates the object
    virtual void OnRecycled(Engine::SceneObject& object);  // deactivates the object

private:
    Engine::SceneObject* PopUnused();
    Engine::SceneObject& Create(Engine::Ref<Engine::Transform> parent);
    Engine::SceneObject& CreateAt(Engine::Ref<Engine::Transform> parent, Engine::Vec3 position, Engine::Quat rotation);
    Engine::SceneObject& FinishTakeOut(Engine::SceneObject& object);

    Engine::Ref<Engine::SceneObject> _template;
    std::vector<Engine::Ref<Engine::SceneObject>> _objectPool;  // the unused objects
    bool _initialized = false, _isDestroyed = false;
};

// A service that creates object pools and finds them by their name.
class ObjectPools : public Engine::AnyObject, public Engine::RefTarget {
public:
    // If a pool with this name exists, CreatePool() changes nothing and returns null or false.
    PooledObjects* CreatePool(const std::string& objectID, Engine::Ref<Engine::SceneObject> objectTemplate, int capacity, bool instantiate,
                              Engine::Ref<Engine::Transform> initialParent = {});
    bool CreatePool(const std::string& objectID, std::unique_ptr<PooledObjects> pool);
    PooledObjects* GetPool(const std::string& objectID) const;
    void DestroyPool(const std::string& objectID);
    void DestroyAllPools();

private:
    std::vector<std::unique_ptr<PooledObjects>> _pools;
};

// Registers an ObjectPools service if there is none, and then destroys itself.
class RegisterGlobalObjectPools : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<RegisterGlobalObjectPools>& type);

protected:
    void OnStart() override;
};

}  // namespace Orvik::Utils
