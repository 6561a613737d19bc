#pragma once

namespace Engine {

bool IsWatchedByDebugger();
void StopInDebugger();  // does nothing if no debugger is attached

}  // namespace Engine
