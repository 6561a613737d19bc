#include "engine/platform/Files.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <mutex>
#include <sstream>
#include <system_error>

#include "engine/core/Error.h"

namespace Engine::Files {

namespace {

[[noreturn]] void Fail(const Path& file, int error) { throw IoError(file.string() + ": " + std::generic_category().message(error)); }

constexpr off_t LargestText = 64 << 20;

class OpenFile {
public:
    OpenFile(const Path& path, int flags) : _path(path), _number(open(path.c_str(), flags | O_CLOEXEC, S_IRUSR | S_IWUSR)) {}
    ~OpenFile() {
        if (_number >= 0) close(_number);
    }
    OpenFile(const OpenFile&) = delete;
    OpenFile& operator=(const OpenFile&) = delete;

    bool IsOpen() const { return _number >= 0; }

    std::string ReadAll() {
        struct stat facts {};
        if (fstat(_number, &facts) != 0) Fail(_path, errno);
        if (!S_ISREG(facts.st_mode)) Fail(_path, S_ISDIR(facts.st_mode) ? EISDIR : EINVAL);  // a pipe would never end
        if (facts.st_size > LargestText) Fail(_path, EFBIG);
        std::string bytes(static_cast<std::size_t>(facts.st_size) + 1, '\0');
        std::size_t size = 0;
        while (const std::size_t count = Repeat([&] { return read(_number, bytes.data() + size, bytes.size() - size); })) {
            size += count;
            if (size == bytes.size()) bytes.resize(size * 2);
        }
        bytes.resize(size);
        return bytes;
    }

    void WriteAll(std::string_view bytes) {
        while (!bytes.empty()) bytes.remove_prefix(Repeat([&] { return write(_number, bytes.data(), bytes.size()); }));
        if (fdatasync(_number) != 0) Fail(_path, errno);  // else a power cut could leave an empty file behind the new name
    }

private:
    template <class Call> std::size_t Repeat(Call call) {  // signals interrupt a call
        for (;;) {
            const ssize_t count = call();
            if (count >= 0) return static_cast<std::size_t>(count);
            if (errno != EINTR) Fail(_path, errno);
        }
    }

    const Path& _path;
    int _number;
};

std::optional<std::string> ReadBytes(const Path& path) {
    OpenFile file(path, O_RDONLY | O_NOFOLLOW | O_NONBLOCK);
    if (file.IsOpen()) return file.ReadAll();
    if (errno == ENOENT || errno == ENOTDIR) return {};
    Fail(path, errno);
}

Path Beside(const Path& file) { return Path(file) += ".new"; }

// The old file stays until the new one is complete.
void WriteBeside(const Path& file, std::string_view text) {
    std::error_code error;
    if (file.has_parent_path()) std::filesystem::create_directories(file.parent_path(), error);
    if (error) Fail(file.parent_path(), error.value());
    const Path fresh = Beside(file);
    std::filesystem::remove_all(fresh, error);  // a link that somebody laid there would lead the text elsewhere
    OpenFile target(fresh, O_WRONLY | O_CREAT | O_EXCL | O_NOFOLLOW);
    if (!target.IsOpen()) Fail(fresh, errno);
    try {
        target.WriteAll(text);
    } catch (const IoError&) {
        unlink(fresh.c_str());
        throw;
    }
}

void TakePlace(const Path& file) {
    const Path fresh = Beside(file);
    if (std::rename(fresh.c_str(), file.c_str()) == 0) return;
    const int reason = errno;
    unlink(fresh.c_str());
    Fail(file, reason);
}

// Names the files of one WriteTogether, a line each, while they take their places.
constexpr std::string_view ListName = "saves.ready";
std::mutex& Together() {
    static std::mutex mutex;
    return mutex;
}

std::string NamesIn(const Path& list) {
    try {
        return ReadBytes(list).value_or("");
    } catch (const IoError&) {
        return {};  // not ours
    }
}

void Finish(const Path& list) {
    struct stat facts {};
    if (lstat(list.c_str(), &facts) != 0) return;
    std::istringstream names(NamesIn(list));
    for (std::string name; std::getline(names, name);) {
        if (name.find('/') != name.npos) continue;  // not ours
        const Path file = list.parent_path() / name;
        std::rename(Beside(file).c_str(), file.c_str());  // fails for those that were done
    }
    std::error_code error;
    std::filesystem::remove_all(list, error);
    if (error) Fail(list, error.value());
}

}  // namespace

std::optional<std::string> ReadText(const Path& file) {
    std::optional<std::string> text = ReadBytes(file);
    if (text && text->starts_with("\xEF\xBB\xBF")) text->erase(0, 3);
    return text;
}

void WriteText(const Path& file, std::string_view text) {
    WriteBeside(file, text);
    TakePlace(file);
}

void WriteTogether(std::span<NewText> files) {
    const std::lock_guard lock(Together());
    if (files.empty()) return;
    const Path list = files.front().File.parent_path() / ListName;
    try {
        Finish(list);  // while an old list lies there, nothing beside a file may be half-written
        std::string names;
        for (const NewText& each : files) {
            WriteBeside(each.File, each.Text);
            names += each.File.filename().string() + '\n';
        }
        if (files.size() > 1) WriteText(list, names);  // from here on all of them count, before none did
    } catch (const IoError& error) {
        for (NewText& each : files) {
            unlink(Beside(each.File).c_str());
            each.Fault = error.what();
        }
        return;
    }
    for (NewText& each : files) {
        try {
            TakePlace(each.File);
        } catch (const IoError& error) {
            each.Fault = error.what();
        }
    }
    if (files.size() > 1) unlink(list.c_str());
}

void FinishWriting(const Path& folder) {
    const std::lock_guard lock(Together());
    Finish(folder / ListName);
}

void Copy(const Path& from, const Path& to) {
    const std::optional<std::string> bytes = ReadBytes(from);
    if (!bytes) Fail(from, ENOENT);
    WriteText(to, *bytes);
}

bool Delete(const Path& file) {
    if (unlink(file.c_str()) == 0) return true;
    if (errno == ENOENT || errno == ENOTDIR) return false;
    Fail(file, errno);
}

}  // namespace Engine::Files
