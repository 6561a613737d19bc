#pragma once
#include <string>
#include <vector>

namespace Engine {
class Object;

// Content checks, which append their error messages to `errors`.

// Reports the errors in the layers and contacts of Settings/Physics.
void CheckLayers(std::vector<std::string>& errors);

// Reports a box collider that is skewed, because it is rotated below an object that has different scales along its axes.
void CheckColliderShape(const Object& object, std::vector<std::string>& errors);

}  // namespace Engine
