#pragma once
#include <string>
#include <vector>

namespace Engine {
class Object;
}

namespace Orvik::View::Window {

// Checks an object of a content file: every WindowDefinition needs a unique ID and an existing template. The animation clips that open or
// close a window need an event that reports the end of the animation.
void CheckWindows(const Engine::Object& object, std::vector<std::string>& errors);

}  // namespace Orvik::View::Window
