#pragma once
#include <exception>
#include <string>

namespace Engine {

// Logs that progress or preferences cannot be saved. Repeated IoErrors are not logged, because saving is tried again and again. Any other
// exception is logged each time.
void LogSavingError(const std::exception& error);

// Call this after each attempt to save progress. The text is empty after success. While an attempt takes longer than one frame, also call
// this in every frame, with the error that the disk does not answer. Do not report errors of the preferences, because the player is only
// warned about unsaved progress.
void ReportSaveResult(const std::string& errorText);

// Call this if saving would overwrite progress that the game has not loaded. From then on, no progress is saved until the program is
// started again. Logs the reason of the first call.
void StopSaving(const std::exception& reason);
std::string WhySavingStopped();  // empty if StopSaving() has not been called

// Returns the saving problem that the player has to know about: why saving has stopped, or the latest error if all attempts have failed for
// at least `seconds`. Returns an empty text if there is no such problem.
std::string PersistentSavingError(double seconds);

}  // namespace Engine
