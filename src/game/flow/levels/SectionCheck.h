#pragma once
#include <string>
#include <vector>

namespace Engine {
class Object;
}

namespace Kelmar::Section {

// Reports errors in Settings/LevelSections, in references to sections, and in the speed of the hero on his way to each waypoint.
void CheckSections(const Engine::Object& object, std::vector<std::string>& errors);

}  // namespace Kelmar::Section
