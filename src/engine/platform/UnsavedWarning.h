#pragma once
#include <exception>

namespace Engine {

// The game goes on when nothing can be written; the log says so once, however often it is tried again.
void WarnOfUnsavedData(const std::exception& reason);

}  // namespace Engine
