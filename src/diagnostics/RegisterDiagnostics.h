#pragma once

namespace Kelmar {

// Called by RegisterGame(). Each function is defined in the RegisterTypes.cpp of its module.
void RegisterBugReportTypes();
void RegisterCheatTypes();

}  // namespace Kelmar
