#pragma once

namespace Engine {

bool IsWatchedByDebugger();
void StopInDebugger();  // goes on at once when none watches

}  // namespace Engine
