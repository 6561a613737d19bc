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

std::filesystem::path SharedFolder() {
    const auto variable = [](const char* name) {
        const char* value = std::getenv(name);
        return std::filesystem::path(value ? value : "");
    };
    if (const auto folder = variable("XDG_DATA_HOME"); folder.is_absolute()) return folder;  // others are to be ignored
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
    const std::filesystem::path folder = product.empty() ? SharedFolder() : SharedFolder() / product;
    std::error_code error;  // reading finds nothing there then, and writing says why
    std::filesystem::create_directories(folder, error);
    return folder;
}

DataFolderClaim::DataFolderClaim() { Take(); }
DataFolderClaim::~DataFolderClaim() { Release(); }

void DataFolderClaim::Renew() {
    struct stat ours {};
    struct stat present {};
    if (_file < 0 || fstat(_file, &ours) != 0) return;
    const bool isThere = lstat(_path.c_str(), &present) == 0;
    if (isThere ? ours.st_ino == present.st_ino && ours.st_dev == present.st_dev : errno != ENOENT) return;
    if (isThere && FindFolder() != _place) {
        _isGranted = false;  // another folder was laid there, and the saves in it are not of this run
        return;
    }
    if (isThere && ours.st_nlink > 0) return;  // some disks give a file other numbers each time
    Release();
    Take();
}

void DataFolderClaim::Take() {
    try {
        _path = DataFolder() / "running";
    } catch (const IoError&) {  // said when something is to be saved
        return;
    }
    struct stat facts {};
    std::error_code error;
    if (lstat(_path.c_str(), &facts) == 0 && !S_ISREG(facts.st_mode)) std::filesystem::remove_all(_path, error);  // would let two games in
    _file = open(_path.c_str(), O_RDWR | O_CREAT | O_CLOEXEC | O_NOFOLLOW | O_NONBLOCK, S_IRUSR | S_IWUSR);
    _isGranted = _file < 0 || flock(_file, LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK;
    _folder = open(_path.parent_path().c_str(), O_PATH | O_CLOEXEC);
    _place = FindFolder();
}
void DataFolderClaim::Release() {
    for (int* each : {&_file, &_folder})
        if (*each >= 0) close(std::exchange(*each, -1));
}
std::string DataFolderClaim::FindFolder() const {
    std::error_code error;
    return std::filesystem::read_symlink("/proc/self/fd/" + std::to_string(_folder), error);
}

}  // namespace Engine
