#pragma once
#include "tests/support/TemporaryFolder.h"

// Create this object first in main(). While it exists, the language is English, there is no display and no proxy, and the home and data
// folders are an empty temporary folder, which is deleted with this object.
class IsolatedEnvironment {
public:
    IsolatedEnvironment();

private:
    TemporaryDataFolder _dataFolder;
    ScopedEnvironmentVariable _home{"HOME", _dataFolder.Path()};
};
