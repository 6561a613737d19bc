#include <fcntl.h>
#include <pwd.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdlib>
#include <utility>

#include "engine/core/Error.h"
#include "engine/platform/Application.h"
#include "engine/platform/Files.h"
#include "engine/platform/Host.h"

namespace Engine {

namespace {

std::filesystem::path UserDataFolder() {
    const auto variable = [](const char* name) {
        const char* value = std::getenv(name);
        return std::filesystem::path(value ? value : "");
    };
    if (const auto folder = variable("XDG_DATA_HOME"); folder.is_absolute()) return folder;  // relative paths are invalid here
    std::filesystem::path home = variable("HOME");
    if (home.empty()) {
        const passwd* user = getpwuid(getuid());
        if (!user) throw IoError("There is no home folder to keep data in.");
        home = user->pw_dir;
    }
    return home / ".local" / "share";
}

}  // namespace

std::filesystem::path DataFolder() {
    std::string product = Application::Setup().ProductName;
    std::replace_if(
        product.begin(), product.end(), [](char c) { return c == '/' || c == '\0'; }, '_');
    const std::filesystem::path folder = product.empty() ? UserDataFolder() : UserDataFolder() / product;
    std::error_code error;  // ignored: reading will find no files, and writing will report the reason
    std::filesystem::create_directories(folder, error);
    return folder;
}

DataFolderLock::DataFolderLock() { Acquire(); }
DataFolderLock::~DataFolderLock() { Release(); }

void DataFolderLock::Renew() {
    struct stat held {};
    struct stat found {};
    if (_lockFile < 0 || fstat(_lockFile, &held) != 0) return;
    if (lstat(_lockPath.c_str(), &found) == 0) {
        const bool isSameFile = held.st_ino == found.st_ino && held.st_dev == found.st_dev;
        if (isSameFile) return;
        if (CurrentFolderPath() != _lockedFolderPath) {
            _isGranted = false;  // the folder has been replaced by another one, with saves that this game has not loaded
            return;
        }
        if (held.st_nlink > 0) return;  // not deleted: on some file systems the numbers of a file change
    } else if (errno != ENOENT) {
        return;
    }
    Release();
    Acquire();
}

void DataFolderLock::Acquire() {
    try {
        _lockPath = DataFolder() / "running";
    } catch (const IoError&) {  // reported as soon as something has to be saved
        return;
    }
    struct stat facts {};
    std::error_code error;
    // A folder or a link at this path could not be locked, and every game would be granted the data folder.
    if (lstat(_lockPath.c_str(), &facts) == 0 && !S_ISREG(facts.st_mode)) std::filesystem::remove_all(_lockPath, error);
    _lockFile = open(_lockPath.c_str(), O_RDWR | O_CREAT | O_CLOEXEC | O_NOFOLLOW | O_NONBLOCK, S_IRUSR | S_IWUSR);
    const bool isLockedByAnother = _lockFile >= 0 && flock(_lockFile, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK;
    _isGranted = !isLockedByAnother;
    _folder = open(_lockPath.parent_path().c_str(), O_PATH | O_CLOEXEC);
    _lockedFolderPath = CurrentFolderPath();
}
void DataFolderLock::Release() {
    for (int* descriptor : {&_lockFile, &_folder})
        if (*descriptor >= 0) close(std::exchange(*descriptor, -1));
}
std::string DataFolderLock::CurrentFolderPath() const {
    std::error_code error;
    return std::filesystem::read_symlink("/proc/self/fd/" + std::to_string(_folder), error);
}

}  // namespace Engine
