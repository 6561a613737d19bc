#pragma once
#include <string_view>

// What the running game shows to whoever looks for a fault. Words of the command line, before the first scene:
//     --casts     where the aim and props look for somebody to hit
//     --console   the latest lines of the log
//     --sections  the names of the sections that the hero runs through
namespace Kelmar::Testing::DebugSwitches {

bool TurnOn(std::string_view word);  // false: there is no such switch
void OnFirstWake();

}  // namespace Kelmar::Testing::DebugSwitches
