#pragma once
#include <filesystem>

#include "tests/support/ScopedEnvironmentVariable.h"

// An empty folder that goes with its test.
class TemporaryFolder {
public:
    TemporaryFolder();
    ~TemporaryFolder();
    TemporaryFolder(const TemporaryFolder&) = delete;
    TemporaryFolder& operator=(const TemporaryFolder&) = delete;

    const std::filesystem::path& Path() const { return _path; }

private:
    std::filesystem::path _path;
};

// The player's data folder lies in an empty folder as long as this one lives.
class TemporaryDataFolder : public TemporaryFolder {
    ScopedEnvironmentVariable _variable{"XDG_DATA_HOME", Path()};
};
