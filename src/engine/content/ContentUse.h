#pragma once
#include <span>
#include <string_view>
#include <unordered_set>

#include "engine/core/Ref.h"

namespace Engine {
class Object;
class Type;

// What is used while the given objects are: they, and all that authored fields lead to. Of a tree only its root is named.
std::unordered_set<const Object*> FindReachable(std::span<Object* const> from);

namespace Content {
// Where memory is short: templates, and what rooms add, go when neither scenes nor other content refer to them; the next one who asks
// loads them anew. What code asked for by its path stays until it is given back. Answers how many went.
int UnloadUnused();
void GiveBack(std::string_view path);  // the caller keeps no reference to it
void KeepLoaded(Ref<Object> object);   // for whoever refers to it outside of authored fields
void AddUnloadable(const Type& type);  // what a room can load again at any time
}  // namespace Content

}  // namespace Engine
