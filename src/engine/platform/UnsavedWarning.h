#pragma once
#include <exception>
#include <string>

namespace Engine {

// The game goes on when nothing can be written; the log says so once, however often it is tried again. What is no IoError is a fault of
// the program and logged each time.
void WarnOfUnsavedData(const std::exception& reason);
void NoteWriting(const std::string& fault);  // of progress, not of the preferences; empty: all that waited is written

// No progress is written any more in this run, for what lies there may be more than the game knows, or another game's. The log says so.
void StopSaving(const std::exception& reason);
std::string WhySavingStopped();  // empty: it did not

// What the player has to know: why saving stopped, or why something could not be written for so many seconds. Empty: nothing.
std::string WhyNothingIsSaved(double seconds);

}  // namespace Engine
