#pragma once
#include <optional>
#include <string>

#include "engine/core/Error.h"

namespace Orvik::Utils {

struct FileHelper {
    // Returns nullopt if the file can be opened and locked exclusively, otherwise the error. Also logs an error if the file is missing or
    // access is denied.
    static std::optional<Engine::IoError> IsFileLocked(const std::string& filepath);
    // Returns false if the file does not exist. Throws IoError if the file cannot be read.
    static bool LoadData(const std::string& path, std::string& data);
    // Creates the folder if needed. Throws IoError and keeps the old file if the new one cannot be written completely.
    static void SaveData(const std::string& path, const std::string& data);
    static bool ArePathsEqual(const std::string& path1, const std::string& path2);  // ignores case
};

}  // namespace Orvik::Utils
