#pragma once
#include <functional>

// Ends a process of its own before its call of that number to the system: what it had to do is prepared there and then begins. Call by
// call this shows what a kill leaves behind at each step. False: it was through before.
bool KillBeforeSystemCall(int call, const std::function<std::function<void()>()>& prepare);
