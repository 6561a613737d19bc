#pragma once
#include <exception>
#include <string>

namespace Engine {

// The game goes on when nothing can be written; the log says so once, however often it is tried again. What is no IoError is a fault of
// the program and logged each time.
void WarnOfUnsavedData(const std::exception& reason);

// No progress is written any more in this run, for what lies there may be more than the game knows, or another game's. The log says so,
// and where there is a window the player is told.
void StopSaving(const std::exception& reason);
std::string WhySavingStopped();  // empty: it did not

}  // namespace Engine
