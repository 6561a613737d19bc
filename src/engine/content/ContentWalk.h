#pragma once
#include <typeinfo>

#include "engine/core/FunctionRef.h"

namespace Engine {
class Object;

void WalkValues(const Object& object, const std::type_info& type, FunctionRef<void(const void* value)> visit);

// Visits each T in the described fields of the object, including those in lists, maps, records and owned objects. Does not follow
// references.
template <class T, class F> void ForEachValue(const Object& object, F visit) {
    WalkValues(object, typeid(T), [&](const void* value) { visit(*static_cast<const T*>(value)); });
}

void ForEachReference(const Object& object, FunctionRef<void(Object& target)> visit);  // visits each Object that these fields refer to

}  // namespace Engine
