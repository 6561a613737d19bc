#pragma once
#include <string>
#include <vector>

namespace Engine {

// Part of the check of all content: every term exists in every language with the same parameters, the font has every
// character, every inline sprite exists, and every Localize component has a known term.
void CheckTexts(std::vector<std::string>& faults);

}  // namespace Engine
