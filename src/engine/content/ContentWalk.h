#pragma once
#include <typeinfo>

namespace Engine {
class Object;

void WalkValues(const Object& object, const std::type_info& type, void* context, void (*visit)(void* context, const void* value));

// Visits each T in the described fields of the object, including those in lists, maps, records and owned objects. Does not follow
// references.
template <class T, class F> void ForEachValue(const Object& object, F visit) {
    WalkValues(object, typeid(T), &visit,
               [](void* context, const void* value) { (*static_cast<F*>(context))(*static_cast<const T*>(value)); });
}

void WalkReferences(const Object& object, void* context, void (*visit)(void* context, Object& target));

template <class F> void ForEachReference(const Object& object, F visit) {  // visits each Object that these fields refer to
    WalkReferences(object, &visit, [](void* context, Object& target) { (*static_cast<F*>(context))(target); });
}

}  // namespace Engine
