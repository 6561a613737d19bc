#pragma once
#include <span>
#include <string_view>
#include <unordered_set>

#include "engine/core/Ref.h"

namespace Engine {
class Object;
class Type;

// Returns the given objects and all others that can be reached from them through authored fields. For each tree of scene objects, the set
// contains only the root.
std::unordered_set<const Object*> FindReachable(std::span<Object* const> objects);

namespace Content {
// Call this when memory is short. Unloads all templates, and objects of the types given to AddUnloadable, that neither a scene nor other
// content refers to; they are loaded again on demand. What code has loaded by path is kept until GiveBack. Returns the number of unloaded
// objects.
int UnloadUnused();
void AllowUnloading(std::string_view path);  // allows unloading again; the caller must not keep a reference to the object
void KeepLoaded(Ref<Object> object);         // prevents unloading; for references that are not in authored fields
void AddUnloadable(const Type& type);        // for types whose objects can be loaded again at any time
}  // namespace Content

}  // namespace Engine
