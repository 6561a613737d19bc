#include "tests/support/TemporaryFolder.h"

#include <stdlib.h>

#include <system_error>

TemporaryFolder::TemporaryFolder() {
    std::string pattern = std::filesystem::temp_directory_path() / "test-XXXXXX";
    if (!mkdtemp(pattern.data())) throw std::system_error(errno, std::generic_category(), pattern);
    _path = pattern;
}

TemporaryFolder::~TemporaryFolder() {
    std::error_code ignored;
    std::filesystem::remove_all(_path, ignored);
}

TemporaryDataFolder::TemporaryDataFolder() {
    if (const char* before = getenv("XDG_DATA_HOME")) _before = before;
    setenv("XDG_DATA_HOME", Path().c_str(), 1);
}

TemporaryDataFolder::~TemporaryDataFolder() { _before ? setenv("XDG_DATA_HOME", _before->c_str(), 1) : unsetenv("XDG_DATA_HOME"); }
