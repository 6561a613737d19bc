#pragma once
#include <string>
#include <vector>

namespace Engine {
class Object;
}

namespace Kelmar::Section {

// Content check for sections. Levels find sections by name in Settings/LevelSections, so each section must have the name of its file and be
// listed there if a flow uses it. Lists that levels choose from must be complete. Each section needs a path that the hero can follow.
void CheckSections(const Engine::Object& object, std::vector<std::string>& errors);

}  // namespace Kelmar::Section
