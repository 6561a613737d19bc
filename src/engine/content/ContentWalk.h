#pragma once
#include <typeinfo>

#include "engine/core/FunctionRef.h"

namespace Engine {
class Object;

void WalkValues(const Object& object, const std::type_info& type, FunctionRef<void(const void* value)> visit);

// Calls visit(value) for each T in the described fields of the object, including nested values. A T within another T is skipped.
template <class T, class F> void ForEachValue(const Object& object, F visit) {
    WalkValues(object, typeid(T), [&](const void* value) { visit(*static_cast<const T*>(value)); });
}

// Calls visit(target) for each reference in the described fields of the object that is not null, including nested fields.
void ForEachReference(const Object& object, FunctionRef<void(Object& target)> visit);

}  // namespace Engine
