#pragma once
#include <exception>

namespace Engine {

// The game goes on when nothing can be written; the log says so once, however often it is tried again. What is no IoError is a fault of
// the program and logged each time.
void WarnOfUnsavedData(const std::exception& reason);

}  // namespace Engine
