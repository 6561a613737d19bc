#include "engine/core/Object.h"

#include <algorithm>
#include <mutex>
#include <vector>

#include "engine/core/Error.h"
#include "engine/core/Type.h"
#include "engine/scene/Stage.h"

namespace Engine {
namespace {

struct Making {  // what the constructor of Object takes over
    const Engine::Type* Class;
    Engine::Origin From;
};
thread_local const Making* CurrentMaking = nullptr;

struct Yard {
    std::mutex Lock;               // assets are also made on other threads
    std::vector<Object*> Ended;    // their memory goes at the end of the frame
    std::vector<Object*> Dropped;  // resources that somebody let go of
    int Loaded = 0, Made = 0;
};
Yard& TheYard() {
    static auto* yard = new Yard;
    return *yard;
}

}  // namespace

Object::Object() {
    if (!CurrentMaking) throw InvalidOperationError("engine objects are made by the engine, never by new");
    const Making making = *std::exchange(CurrentMaking, nullptr);
    _type = making.Class;
    _isTemplate = making.From == Origin::Template;
    Yard& yard = TheYard();
    const std::lock_guard lock(yard.Lock);
    _instanceNumber = making.From == Origin::Runtime ? --yard.Made : ++yard.Loaded;
    Lives[LifeSlot()].Owner = this;
}

Object::~Object() = default;

const std::string& Object::Name() const { return _name; }
void Object::SetName(std::string name) { _name = std::move(name); }

void AddHold(Object* object) noexcept {
    if (object) object->_holds.fetch_add(1, std::memory_order_relaxed);
}

void DropHold(Object* object) noexcept {
    if (!object || object->_holds.fetch_sub(1, std::memory_order_acq_rel) != 1 || !object->_isResource || !object->IsAlive()) return;
    Yard& yard = TheYard();
    const std::lock_guard lock(yard.Lock);
    yard.Dropped.push_back(object);
}

Object& Objects::Make(const Type& type, Origin origin) {
    const TypeData& data = type.Data();
    if (!data.Create) throw InvalidOperationError("an object of the class " + data.Name + " cannot be made");
    const Making making{&type, origin};
    const Making* outer = std::exchange(CurrentMaking, &making);
    struct Restore {
        const Making* Outer;
        ~Restore() { CurrentMaking = Outer; }
    } restore{outer};
    return *data.Create();
}

void Objects::MarkResource(Object& object) { object._isResource = true; }

void Objects::End(Object& object) {
    if (!object.IsAlive()) return;
    object.EndLife();
    Yard& yard = TheYard();
    const std::lock_guard lock(yard.Lock);
    yard.Ended.push_back(&object);
}

void Objects::DestroyUnheldResources() {
    Yard& yard = TheYard();
    std::vector<Object*> dropped;
    {
        const std::lock_guard lock(yard.Lock);
        if (yard.Dropped.empty()) return;
        dropped.swap(yard.Dropped);
    }
    for (Object* object : dropped)
        if (object->IsAlive() && object->_holds == 0) DestroyNow(object);
}

void Objects::Free() {
    Yard& yard = TheYard();
    std::vector<Object*> free;
    for (;;) {  // what goes may hold others
        {
            const std::lock_guard lock(yard.Lock);
            for (Object* object : yard.Ended)  // whoever still runs may look around
                if (object->_holds != 0) Stage::SpareTree(*object);
            const auto kept = std::partition(yard.Ended.begin(), yard.Ended.end(),
                                             [](Object* object) { return std::exchange(object->_isSpared, false); });
            free.assign(kept, yard.Ended.end());
            yard.Ended.erase(kept, yard.Ended.end());
            if (free.empty()) return;
        }
        for (Object* object : free) delete object;
    }
}

}  // namespace Engine
