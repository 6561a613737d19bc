#pragma once
#include <string_view>

// Debugging aids that are turned on by command line arguments:
//     --casts     draws the areas in which the aim and the props look for targets
//     --console   shows the latest lines of the log
//     --sections  shows the names of the sections that the hero is running through
namespace Kelmar::Testing::DebugSwitches {

bool TryTurnOn(std::string_view argument);  // call before the first scene is loaded; returns false for any other argument
void OnFirstWake();

}  // namespace Kelmar::Testing::DebugSwitches
