#pragma once
#include <filesystem>

#include "tests/support/ScopedEnvironmentVariable.h"

// Creates an empty folder. The destructor deletes the folder with everything in it.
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

// A temporary folder that the game uses as its data folder while this object exists.
class TemporaryDataFolder : public TemporaryFolder {
    ScopedEnvironmentVariable _variable{"XDG_DATA_HOME", Path()};
};
