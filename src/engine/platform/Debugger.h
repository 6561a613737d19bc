#pragma once

namespace Engine {

bool IsDebuggerAttached();
void BreakIntoDebugger();  // does nothing if no debugger is attached

}  // namespace Engine
