#pragma once

namespace Kelmar {

// One for each room, in its RegisterTypes.cpp; the game calls them.
void RegisterBugReportTypes();
void RegisterCheatTypes();

}  // namespace Kelmar
