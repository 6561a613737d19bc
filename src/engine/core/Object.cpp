#include "engine/core/Object.h"

#include <algorithm>
#include <mutex>
#include <vector>

#include "engine/core/Error.h"
#include "engine/core/ScopeExit.h"
#include "engine/core/Type.h"
#include "engine/scene/SceneInternals.h"

namespace Engine {
namespace {

// Objects::Make() passes these arguments to the constructor of Object in a thread-local variable, so that the constructors of derived
// classes need no parameters.
struct ConstructorArguments {
    const Engine::Type* ObjectType;
    Engine::Origin ObjectOrigin;
};
thread_local const ConstructorArguments* CurrentArguments = nullptr;

// Removes the arguments from the thread-local variable, because the next object needs its own call of Objects::Make().
ConstructorArguments TakeConstructorArguments() {
    const ConstructorArguments* arguments = std::exchange(CurrentArguments, nullptr);
    if (!arguments) throw InvalidOperationError("an engine object cannot be created with new");
    return *arguments;
}

struct ObjectLists {
    std::mutex Lock;                       // assets may be created on any thread
    std::vector<Object*> Destroyed;        // FreeDestroyed() deletes these objects
    std::vector<Object*> UnusedResources;  // resources whose last StrongRef was released
    int LastLoadedId = 0, LastRuntimeId = 0;
};
ObjectLists& Lists() {
    static auto* lists = new ObjectLists;
    return *lists;
}

// Returns a negative id for objects with the Origin Runtime, and a positive id for all others.
int NextInstanceId(Origin origin) {
    ObjectLists& lists = Lists();
    const std::lock_guard lock(lists.Lock);
    return origin == Origin::Runtime ? --lists.LastRuntimeId : ++lists.LastLoadedId;
}

}  // namespace

Object::Object() {
    const ConstructorArguments arguments = TakeConstructorArguments();
    _type = arguments.ObjectType;
    _isTemplate = arguments.ObjectOrigin == Origin::Template;
    RefTable[RefIndex()].EngineObject = this;
    _instanceId = NextInstanceId(arguments.ObjectOrigin);
}

Object::~Object() = default;

const std::string& Object::Name() const { return _name; }
void Object::SetName(std::string name) { _name = std::move(name); }

void AddReference(Object* object) noexcept {
    if (object) object->_referenceCount.fetch_add(1, std::memory_order_relaxed);
}

void ReleaseReference(Object* object) noexcept {
    if (!object) return;
    const int previousCount = object->_referenceCount.fetch_sub(1, std::memory_order_acq_rel);
    if (previousCount > 1) return;
    if (!object->_isResource || !object->IsAlive()) return;
    ObjectLists& lists = Lists();
    const std::lock_guard lock(lists.Lock);
    lists.UnusedResources.push_back(object);
}

Object& Objects::Make(const Type& type, Origin origin) {
    const TypeData& data = type.Data();
    if (!data.Create) throw InvalidOperationError("an object of the class " + data.Name + " cannot be created");

    // Create() has no parameters. The constructor of Object reads the arguments from the thread-local variable.
    const ConstructorArguments arguments{&type, origin};
    const ScopeExit restorePreviousArguments([previous = CurrentArguments] { CurrentArguments = previous; });
    CurrentArguments = &arguments;
    return *data.Create();
}

void Objects::MarkResource(Object& object) { object._isResource = true; }

void Objects::EndLife(Object& object) {
    if (!object.IsAlive()) return;
    object.EndLife();
    ObjectLists& lists = Lists();
    const std::lock_guard lock(lists.Lock);
    lists.Destroyed.push_back(&object);
}

void Objects::DestroyUnusedResources() {
    // Move the objects to a local list, and release the lock, because DestroyNow() needs it.
    ObjectLists& lists = Lists();
    std::vector<Object*> resources;
    {
        const std::lock_guard lock(lists.Lock);
        if (lists.UnusedResources.empty()) return;
        resources.swap(lists.UnusedResources);
    }

    for (Object* resource : resources) {
        const bool isUsedAgain = resource->_referenceCount != 0;
        if (resource->IsAlive() && !isUsedAgain) DestroyNow(resource);
    }
}

void Objects::FreeDestroyed() {
    for (;;) {  // deleting an object may release other objects, which the next round deletes
        const std::vector<Object*> unusedObjects = TakeUnusedObjects();
        if (unusedObjects.empty()) return;

        // Destructors may need the lock, which TakeUnusedObjects() has released.
        for (Object* object : unusedObjects) delete object;
    }
}

std::vector<Object*> Objects::TakeUnusedObjects() {
    ObjectLists& lists = Lists();
    const std::lock_guard lock(lists.Lock);
    std::vector<Object*>& destroyed = lists.Destroyed;
    MarkObjectsInUse(destroyed);

    // Move the objects without a mark from the list to the result.
    const auto isMarked = [](const Object* object) { return object->_mustKeepMemory; };
    const auto firstUnused = std::partition(destroyed.begin(), destroyed.end(), isMarked);
    std::vector<Object*> unusedObjects(firstUnused, destroyed.end());
    destroyed.erase(firstUnused, destroyed.end());

    // Remove the marks. The next call finds out again which objects are in use.
    for (Object* object : destroyed) object->_mustKeepMemory = false;
    return unusedObjects;
}

// Marks the objects that a StrongRef or a routine still uses. If their whole tree was destroyed, also marks all other objects of the tree,
// because the routine may use them.
void Objects::MarkObjectsInUse(const std::vector<Object*>& destroyedObjects) {
    for (Object* object : destroyedObjects)
        if (object->_referenceCount != 0) SceneInternals::KeepTreeInMemory(*object);
}

}  // namespace Engine
