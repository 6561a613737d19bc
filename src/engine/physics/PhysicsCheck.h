#pragma once
#include <string>
#include <vector>

namespace Engine {
class Object;

// What authors can do wrong without a fault in any single file: contacts of unknown layers, boxes that are no boxes in the world.
void CheckLayers(std::vector<std::string>& faults);
void CheckBox(const Object& object, std::vector<std::string>& faults);

}  // namespace Engine
