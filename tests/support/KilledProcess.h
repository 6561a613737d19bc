#pragma once
#include <functional>

// Runs a function in a child process and kills the process just before one of the function's system calls. `prepare` is called in the child
// process and returns the function. System calls of `prepare` and calls that request or release memory are not counted. Returns false if
// the function ended before it reached the system call with this index, which starts at 0.
bool KillBeforeSystemCall(int callIndex, const std::function<std::function<void()>()>& prepare);
