#pragma once
#include <string>
#include <vector>

namespace Engine {
class Object;
}

namespace Orvik::View::Window {

// Content check: every WindowDefinition needs a unique ID and an existing template, and the clips that open or close a window need an event
// that reports their end. Without that event, the window could never be closed.
void CheckWindows(const Engine::Object& object, std::vector<std::string>& errors);

}  // namespace Orvik::View::Window
