#pragma once
#include <exception>
#include <string>

namespace Engine {

// Logs that data cannot be written. An IoError is logged only once, because the game goes on and tries again. Any other exception is an
// error in the program and is logged each time.
void LogSavingError(const std::exception& reason);

// Call this after each attempt to save progress (not preferences), with the error, or with an empty text when everything has been written.
// While an attempt is under way, call it each frame with a text that says so.
void ReportSaveResult(const std::string& fault);

// Call this if saving would overwrite progress that the game has not loaded, because a file could not be read or the data folder has been
// replaced. Logs the reason. Nothing is saved any more until the program is started again, except preferences.
void StopSaving(const std::exception& reason);
std::string WhySavingStopped();  // empty if it has not stopped

// What the player has to be told: why saving has stopped, or the error if saving has failed for at least this time. Otherwise empty.
std::string PersistentSavingError(double seconds);

}  // namespace Engine
