#include "engine/core/Object.h"

#include <algorithm>
#include <mutex>
#include <vector>

#include "engine/core/Error.h"
#include "engine/core/Type.h"
#include "engine/scene/SceneInternals.h"

namespace Engine {
namespace {

struct Creation {  // passed from Objects::Make() to the constructor of Object
    const Engine::Type* Class;
    Engine::Origin From;
};
thread_local const Creation* CurrentCreation = nullptr;

struct ObjectLists {
    std::mutex Lock;               // assets are also created on other threads
    std::vector<Object*> Ended;    // deleted at the end of the frame
    std::vector<Object*> Dropped;  // resources whose last Held was released
    int LastLoadedNumber = 0, LastRuntimeNumber = 0;
};
ObjectLists& AllLists() {
    static auto* lists = new ObjectLists;
    return *lists;
}

}  // namespace

Object::Object() {
    if (!CurrentCreation) throw InvalidOperationError("an engine object cannot be created with new");
    const Creation creation = *std::exchange(CurrentCreation, nullptr);
    _type = creation.Class;
    _isTemplate = creation.From == Origin::Template;
    ObjectLists& lists = AllLists();
    const std::lock_guard lock(lists.Lock);
    _instanceId = creation.From == Origin::Runtime ? --lists.LastRuntimeNumber : ++lists.LastLoadedNumber;
    RefTable[RefIndex()].Owner = this;
}

Object::~Object() = default;

const std::string& Object::Name() const { return _name; }
void Object::SetName(std::string name) { _name = std::move(name); }

void AddHold(Object* object) noexcept {
    if (object) object->_holds.fetch_add(1, std::memory_order_relaxed);
}

void DropHold(Object* object) noexcept {
    if (!object) return;
    const bool isHeld = object->_holds.fetch_sub(1, std::memory_order_acq_rel) > 1;
    if (isHeld || !object->_isResource || !object->IsAlive()) return;
    ObjectLists& lists = AllLists();
    const std::lock_guard lock(lists.Lock);
    lists.Dropped.push_back(object);
}

Object& Objects::Make(const Type& type, Origin origin) {
    const TypeData& data = type.Data();
    if (!data.Create) throw InvalidOperationError("an object of the class " + data.Name + " cannot be made");
    const Creation creation{&type, origin};
    const Creation* outer = std::exchange(CurrentCreation, &creation);
    struct Restore {
        const Creation* Outer;
        ~Restore() { CurrentCreation = Outer; }
    } restore{outer};
    return *data.Create();
}

void Objects::MarkResource(Object& object) { object._isResource = true; }

void Objects::EndLife(Object& object) {
    if (!object.IsAlive()) return;
    object.EndLife();
    ObjectLists& lists = AllLists();
    const std::lock_guard lock(lists.Lock);
    lists.Ended.push_back(&object);
}

void Objects::DestroyUnheldResources() {
    ObjectLists& lists = AllLists();
    std::vector<Object*> dropped;
    {
        const std::lock_guard lock(lists.Lock);
        if (lists.Dropped.empty()) return;
        dropped.swap(lists.Dropped);
    }
    for (Object* object : dropped)
        if (object->IsAlive() && object->_holds == 0) DestroyNow(object);
}

void Objects::FreeDestroyed() {
    ObjectLists& lists = AllLists();
    std::vector<Object*> unused;
    for (;;) {  // deleting an object may release others
        {
            const std::lock_guard lock(lists.Lock);
            for (Object* object : lists.Ended)  // a routine that still runs may use the other objects of its tree
                if (object->_holds != 0) SceneInternals::KeepTreeInMemory(*object);
            const auto firstUnused = std::partition(lists.Ended.begin(), lists.Ended.end(),
                                                    [](Object* object) { return std::exchange(object->_isStillUsed, false); });
            unused.assign(firstUnused, lists.Ended.end());
            lists.Ended.erase(firstUnused, lists.Ended.end());
            if (unused.empty()) return;
        }
        for (Object* object : unused) delete object;
    }
}

}  // namespace Engine
