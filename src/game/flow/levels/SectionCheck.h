#pragma once
#include <string>
#include <vector>

namespace Engine {
class Object;
}

namespace Kelmar::Section {

// Part of the check of all content: levels look sections up by name among those that Settings/LevelSections lists. So a section is
// called as its file, what a flow asks for is listed, and no list that levels draw from has a hole. Each has a path, and the hero arrives
// at its waypoints.
void CheckSections(const Engine::Object& object, std::vector<std::string>& faults);

}  // namespace Kelmar::Section
