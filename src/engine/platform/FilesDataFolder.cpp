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

// Finds out whether the locked file is still at its path. Returns Unchanged if no file is locked, or after an error.
DataFolderLock::LockFileState DataFolderLock::FindLockFileState() const {
    struct stat lockedFile {};
    if (_lockFileDescriptor < 0 || fstat(_lockFileDescriptor, &lockedFile) != 0) return LockFileState::Unchanged;

    struct stat fileAtPath {};
    if (lstat(_lockPath.c_str(), &fileAtPath) != 0) {
        const bool isMissing = errno == ENOENT;
        return isMissing ? LockFileState::Deleted : LockFileState::Unchanged;
    }
    if (IsSameFile(lockedFile, fileAtPath)) return LockFileState::Unchanged;

    // There seems to be another file at the path. If the locked folder has been moved or deleted, this file is in a new folder.
    if (CurrentFolderPath() != _lockedFolderPath) return LockFileState::FolderReplaced;

    // On some file systems, the inode number of a file can change, so that the locked file looks like another one. But only a deleted file
    // has no links.
    const bool isDeleted = lockedFile.st_nlink == 0;
    return isDeleted ? LockFileState::Deleted : LockFileState::Unchanged;
}

void DataFolderLock::ReacquireIfDeleted() {
    switch (FindLockFileState()) {
        case LockFileState::Unchanged:
            break;
        case LockFileState::Deleted:  // create and lock a new lock file
            Release();
            Acquire();
            break;
        case LockFileState::FolderReplaced:  // the new folder may contain saves that this game has not loaded and must not overwrite
            _hasAccess = false;
            break;
    }
}

static void RemoveFolderOrLink(const std::filesystem::path& path) {
    struct stat fileStatus {};
    std::error_code ignoredError;
    const bool isFolderOrLink = lstat(path.c_str(), &fileStatus) == 0 && !S_ISREG(fileStatus.st_mode);
    if (isFolderOrLink) std::filesystem::remove_all(path, ignoredError);
}

// Opens the lock file, or creates it. Returns its descriptor, or -1 after an error.
static int OpenLockFile(const std::filesystem::path& path) {
    RemoveFolderOrLink(path);  // otherwise, the file could not be opened
    return open(path.c_str(), O_RDWR | O_CREAT | O_CLOEXEC | O_NOFOLLOW | O_NONBLOCK, S_IRUSR | S_IWUSR);
}

// Tries to lock the file. Returns false if another game has locked it. After other errors, returns true, and the game runs without a lock.
static bool LockUnlessTaken(int fileDescriptor) {
    if (fileDescriptor < 0) return true;
    const bool isLocked = flock(fileDescriptor, LOCK_EX | LOCK_NB) == 0;
    const bool isLockedByAnotherGame = !isLocked && errno == EWOULDBLOCK;
    return !isLockedByAnotherGame;
}

// Locks the data folder by locking a file in it. The system removes the lock when the game ends, even after a crash.
void DataFolderLock::Acquire() {
    try {
        _lockPath = DataFolder() / "running";
    } catch (const IoError&) {  // there is no data folder; the first attempt to save reports the reason
        return;
    }

    _lockFileDescriptor = OpenLockFile(_lockPath);
    _hasAccess = LockUnlessTaken(_lockFileDescriptor);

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
