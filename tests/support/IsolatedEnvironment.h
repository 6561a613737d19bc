#pragma once
#include "tests/support/TemporaryFolder.h"

// At the head of main(): what the program does depends on nothing of this machine. It speaks English, knows of no display or proxy, and
// its home and its data lie in an empty folder, which goes with it.
class IsolatedEnvironment {
public:
    IsolatedEnvironment();

private:
    TemporaryDataFolder _data;
    ScopedEnvironmentVariable _home{"HOME", _data.Path()};
};
