#pragma once
#include <string>

namespace Kelmar::Section {
class SectionController;
}

// Who has no point of failure after the preprocessing, a line each: "the aim never reaches RooftopDash/E2 on the way to W4".
std::string DescribeUnreachedEnemies(const Kelmar::Section::SectionController& section);
