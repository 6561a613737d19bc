#pragma once
#include <string>
#include <vector>

namespace Engine {
class Object;
}

namespace Kelmar::Section {

// Checks an object from a content file, and adds the errors to `errors`:
// - The speed of a waypoint must be above 0. Otherwise, the hero would never arrive there.
// - The required fields of Settings/LevelSections must not be empty or contain null. Each listed section must have a starting waypoint and
//   must be in the file that has its name.
// - All other objects, except vendors, may refer only to sections that are listed in Settings/LevelSections.
void CheckSections(const Engine::Object& object, std::vector<std::string>& errors);

}  // namespace Kelmar::Section
