#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/core/MathTypes.h"
#include "engine/core/Value.h"
#include "engine/scene/Component.h"

namespace Orvik::Utils {

// Reuses instances of one template. Spare objects are inactive; TakeOut() returns the one that was recycled last. An object that has been
// taken out may be recycled or destroyed. Only objects of this pool may be passed to Recycle().
class PooledObjects : public Engine::RefTarget {
public:
    virtual ~PooledObjects() = default;
    void Initialize(std::string objectID, Engine::Ref<Engine::SceneObject> pooled, int count, bool instantiate,
                    Engine::Ref<Engine::Transform> parentTransform);  // only the first call has an effect

    // Returns an active object: a spare one, or a new instance if there is none. Overloads without a parent leave a spare object where it
    // is in the hierarchy and create new ones below ParentTransform. Throws an Error if the pool is not initialized.
    Engine::SceneObject& TakeOut();
    Engine::SceneObject& TakeOut(Engine::Ref<Engine::Transform> parent, bool worldPositionStays = false);
    Engine::SceneObject& TakeOut(Engine::Ref<Engine::Transform> parent, Engine::Vec3 position, Engine::Quat rotation);
    Engine::SceneObject& TakeOut(Engine::Ref<Engine::Transform> parent, Engine::Quat rotation);
    Engine::SceneObject& TakeOut(Engine::Vec3 position, Engine::Quat rotation);
    Engine::SceneObject& TakeOut(Engine::Vec3 position);  // without rotation
    void Recycle(Engine::SceneObject& object);
    void Destroy();  // destroys the spare objects, but not those that have been taken out

    std::string ObjectID;
    Engine::Ref<Engine::Transform> ParentTransform;
    bool RecycleToParentTransform = false;

protected:
    virtual void OnCreated(Engine::SceneObject& object);   // deactivates the object
    virtual void OnTakenOut(Engine::SceneObject& object);  // activates the object
    virtual void OnRecycled(Engine::SceneObject& object);  // deactivates the object

private:
    Engine::SceneObject* PopSpare();  // null if there is none
    Engine::SceneObject& Create(Engine::Ref<Engine::Transform> parent);
    Engine::SceneObject& FinishTakeOutAt(Engine::SceneObject* spare, Engine::Ref<Engine::Transform> parent, Engine::Vec3 position,
                                         Engine::Quat rotation);
    Engine::SceneObject& FinishTakeOut(Engine::SceneObject& object);

    Engine::Ref<Engine::SceneObject> _template;
    std::vector<Engine::Ref<Engine::SceneObject>> _objectPool;
    bool _initialized = false, _isDestroyed = false;
};

// A service that finds object pools by their name.
class ObjectPools : public Engine::AnyObject, public Engine::RefTarget {
public:
    // Returns null or false if there is already a pool with this name, which is not changed.
    PooledObjects* CreatePool(const std::string& objectID, Engine::Ref<Engine::SceneObject> pooled, int capacity, bool instantiate,
                              Engine::Ref<Engine::Transform> initialParent = {});
    bool CreatePool(const std::string& objectID, std::unique_ptr<PooledObjects> pool);
    PooledObjects* GetPool(const std::string& objectID) const;
    void DestroyPool(const std::string& objectID);
    void DestroyAllPools();

private:
    std::vector<std::unique_ptr<PooledObjects>> _pools;
};

// Registers the ObjectPools service if the game has none yet, and then destroys itself.
class RegisterGlobalObjectPools : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<RegisterGlobalObjectPools>& type);

protected:
    void OnStart() override;
};

}  // namespace Orvik::Utils
