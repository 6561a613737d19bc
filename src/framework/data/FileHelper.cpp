#include "framework/data/FileHelper.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <cerrno>
#include <cstring>
#include <filesystem>

#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/platform/Files.h"

using namespace Engine;

namespace Orvik::Utils {

std::optional<IoError> FileHelper::IsFileLocked(const std::string& filepath) {
    const int file = open(filepath.c_str(), O_RDONLY | O_CLOEXEC);
    const bool canBeLocked = file >= 0 && flock(file, LOCK_EX | LOCK_NB) == 0;
    const int error = canBeLocked ? 0 : errno;
    if (file >= 0) close(file);  // also releases the lock
    if (error == 0) return {};
    if (error == EACCES) Log::Error("Unauthorized file access!");
    if (error == ENOENT) Log::Error("File not found! Filepath: " + filepath);
    return IoError(filepath + ": " + std::strerror(error));
}
bool FileHelper::LoadData(const std::string& path, std::string& data) {
    std::optional<std::string> text = Files::ReadText(path);
    data = text ? std::move(*text) : std::string();
    return text.has_value();
}
void FileHelper::SaveData(const std::string& path, const std::string& data) { Files::WriteText(path, data); }
bool FileHelper::ArePathsEqual(const std::string& path1, const std::string& path2) {
    const auto normalize = [](const std::string& path) {
        return Text::ToLower(std::filesystem::absolute(path).lexically_normal().string());
    };
    return normalize(path1) == normalize(path2);
}

}  // namespace Orvik::Utils
