#pragma once
#include <string>
#include <vector>

namespace Engine {
class Object;

// Content checks for mistakes that do not show in a single file. They append their error messages to `errors`.
void CheckLayers(std::vector<std::string>& errors);  // finds collisions between unknown layers
void CheckColliderShape(const Object& object,
                        std::vector<std::string>& errors);  // finds colliders that are distorted by the scale of a parent

}  // namespace Engine
