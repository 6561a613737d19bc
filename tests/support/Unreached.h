#pragma once
#include <string>

namespace Kelmar::Section {
class SectionController;
}

// Returns one line for each enemy of the section that the hero's aim can never reach, such as "the aim never reaches RooftopDash/E2 on the
// way to W4". Call this after PointOfFailurePreprocessor::Execute(), which finds out whom the aim reaches.
std::string DescribeUnreachedEnemies(const Kelmar::Section::SectionController& section);
