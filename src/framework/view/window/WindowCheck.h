#pragma once
#include <string>
#include <vector>

namespace Engine {
class Object;
}

namespace Orvik::View::Window {

// Part of the check of all content: a window's definition has an id of its own and leads to a template, and clips that open or close a
// window say when they are done, or it could never be closed.
void CheckWindows(const Engine::Object& object, std::vector<std::string>& faults);

}  // namespace Orvik::View::Window
