#pragma once
#include <string_view>

// Debugging aids that are turned on by command line arguments:
//     --casts     draws the areas in which the aim laser and some props search for targets
//     --console   shows the latest lines of the log
//     --sections  shows the names of the sections between the last checkpoint and the next one
namespace Kelmar::Testing::DebugSwitches {

// Turns on the debugging aid that belongs to the argument. Returns false if the argument is not in the list above. Has to be called before
// the first scene is loaded.
bool TryTurnOn(std::string_view argument);
void OnFirstWake();  // shows the console and the section names if they are turned on; called when the first scene has been activated

}  // namespace Kelmar::Testing::DebugSwitches
