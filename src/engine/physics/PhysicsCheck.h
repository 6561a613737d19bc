#pragma once
#include <string>
#include <vector>

namespace Engine {

// What authors can do wrong without a fault in any single file: contacts of unknown layers, boxes that are no boxes in the world.
void CheckPhysicsContent(std::vector<std::string>& faults);

}  // namespace Engine
