#pragma once
#include <span>
#include <string_view>
#include <unordered_set>

#include "engine/core/Ref.h"

namespace Engine {
class Object;
class Type;

// Returns the given objects and all objects that they refer to, directly or through other objects. Follows the fields that Describe()
// lists. A tree of scene objects is represented by its root.
std::unordered_set<const Object*> FindReachable(std::span<Object* const> objects);

namespace Content {
// Unloads unused templates, and unused objects of the classes that were passed to AllowUnloadingOfType(). An object that code has loaded by
// its path counts as used until AllowUnloading() is called. Returns the number of unloaded objects.
int UnloadUnused();
void AllowUnloading(std::string_view path);  // call this when code no longer uses the object that it has loaded
// Prevents UnloadUnused() from unloading an asset or the root of a template, until AllowUnloading() is called.
void KeepLoaded(Ref<Object> object);
void AllowUnloadingOfType(const Type& type);  // allows UnloadUnused() to unload objects of this type
}  // namespace Content

}  // namespace Engine
