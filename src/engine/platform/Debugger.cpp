#include "engine/platform/Debugger.h"

#include <csignal>
#include <fstream>
#include <string>

namespace Engine {

bool IsDebuggerAttached() {
    std::ifstream status("/proc/self/status");
    for (std::string line; std::getline(status, line);) {
        if (!line.starts_with("TracerPid:")) continue;
        const bool isZero = line.find_first_of("123456789") == line.npos;
        return !isZero;  // the line has the process id of the debugger, or 0
    }
    return false;
}

void BreakIntoDebugger() {
    if (IsDebuggerAttached()) std::raise(SIGTRAP);
}

}  // namespace Engine
