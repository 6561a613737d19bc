#include <fcntl.h>
#include <pwd.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdlib>

#include "engine/core/Error.h"
#include "engine/platform/Application.h"
#include "engine/platform/Files.h"
#include "engine/platform/Host.h"

namespace Engine {

namespace {

std::filesystem::path UserDataFolder() {
    const auto pathFromEnvironment = [](const char* variable) {
        const char* value = std::getenv(variable);
        return std::filesystem::path(value ? value : "");
    };
    const std::filesystem::path folder = pathFromEnvironment("XDG_DATA_HOME");
    if (folder.is_absolute()) return folder;  // a relative path is invalid in this variable

    std::filesystem::path home = pathFromEnvironment("HOME");
    if (home.empty()) {
        const passwd* user = getpwuid(getuid());
        if (!user) throw IoError("There is no home folder to keep data in.");
        home = user->pw_dir;
    }
    return home / ".local" / "share";
}

}  // namespace

std::filesystem::path DataFolder() {
    const auto isForbidden = [](char c) { return c == '/' || c == '\0'; };
    std::string folderName = Application::Setup().ProductName;
    std::replace_if(folderName.begin(), folderName.end(), isForbidden, '_');
    const std::filesystem::path folder = folderName.empty() ? UserDataFolder() : UserDataFolder() / folderName;

    std::error_code ignoredError;  // if the folder cannot be created, the first attempt to write a file reports the reason
    std::filesystem::create_directories(folder, ignoredError);
    return folder;
}

DataFolderLock::DataFolderLock() { Acquire(); }
DataFolderLock::~DataFolderLock() { Release(); }

static bool IsSameFile(const struct stat& a, const struct stat& b) { return a.st_ino == b.st_ino && a.st_dev == b.st_dev; }

void DataFolderLock::ReacquireIfDeleted() {
    struct stat lockedFile {};
    if (_lockFileDescriptor < 0 || fstat(_lockFileDescriptor, &lockedFile) != 0) return;

    struct stat fileAtPath {};
    const int error = lstat(_lockPath.c_str(), &fileAtPath) == 0 ? 0 : errno;
    const bool isLockFileMissing = error == ENOENT;
    if (error != 0 && !isLockFileMissing) return;  // the lock file may still exist, so keep the lock

    // If there is a file at the path, find out whether it is the locked file.
    if (!isLockFileMissing) {
        if (IsSameFile(lockedFile, fileAtPath)) return;

        const bool wasFolderReplaced = CurrentFolderPath() != _lockedFolderPath;
        if (wasFolderReplaced) {
            _hasAccess = false;  // the new folder may contain saves that this game has not loaded and must not overwrite
            return;
        }

        const bool wasDeleted = lockedFile.st_nlink == 0;
        if (!wasDeleted) return;  // the locked file still exists; on some file systems, its inode number can change
    }

    // The lock file has been deleted, so a new one has to be locked.
    Release();
    Acquire();
}

static void RemoveFolderOrLink(const std::filesystem::path& path) {
    struct stat fileStatus {};
    std::error_code ignoredError;
    const bool isFolderOrLink = lstat(path.c_str(), &fileStatus) == 0 && !S_ISREG(fileStatus.st_mode);
    if (isFolderOrLink) std::filesystem::remove_all(path, ignoredError);
}

void DataFolderLock::Acquire() {
    try {
        _lockPath = DataFolder() / "running";
    } catch (const IoError&) {  // there is no data folder; the first attempt to save reports the reason
        return;
    }

    RemoveFolderOrLink(_lockPath);  // otherwise, the lock file could not be opened
    _lockFileDescriptor = open(_lockPath.c_str(), O_RDWR | O_CREAT | O_CLOEXEC | O_NOFOLLOW | O_NONBLOCK, S_IRUSR | S_IWUSR);
    const bool isLockedByAnother = _lockFileDescriptor >= 0 && flock(_lockFileDescriptor, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK;
    _hasAccess = !isLockedByAnother;

    // Keep the folder open. Its descriptor tells ReacquireIfDeleted() where the folder is, even if it has been moved.
    _folderDescriptor = open(_lockPath.parent_path().c_str(), O_PATH | O_CLOEXEC);
    _lockedFolderPath = CurrentFolderPath();
}
void DataFolderLock::Release() {
    for (int* descriptor : {&_lockFileDescriptor, &_folderDescriptor}) {
        if (*descriptor >= 0) close(*descriptor);
        *descriptor = -1;
    }
}
std::string DataFolderLock::CurrentFolderPath() const {
    std::error_code error;
    return std::filesystem::read_symlink("/proc/self/fd/" + std::to_string(_folderDescriptor), error);
}

}  // namespace Engine
