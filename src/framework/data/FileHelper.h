#pragma once
#include <optional>
#include <string>

#include "engine/core/Error.h"

namespace Orvik::Utils {

struct FileHelper {                                                                   // errors other than "missing" are thrown as IoError
    static std::optional<Engine::IoError> IsFileLocked(const std::string& filepath);  // none: it can be opened by us alone
    static bool LoadData(const std::string& path, std::string& data);                 // false: no such file
    static void SaveData(const std::string& path, const std::string& data);           // the whole file or nothing; makes its folder
    static bool ArePathsEqual(const std::string& path1, const std::string& path2);    // ignores case
};

}  // namespace Orvik::Utils
