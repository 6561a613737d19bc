#include "engine/platform/Files.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <future>
#include <mutex>
#include <sstream>
#include <system_error>
#include <thread>
#include <utility>
#include <vector>

namespace Engine::Files {

namespace {

std::string Reason(const Path& file, int error) { return file.string() + ": " + std::generic_category().message(error); }
[[noreturn]] void Fail(const Path& file, int error) { throw IoError(Reason(file, error)); }

constexpr off_t LargestText = 16 << 20;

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
        if (!S_ISREG(facts.st_mode)) throw NoTextError(Reason(_path, S_ISDIR(facts.st_mode) ? EISDIR : EINVAL));  // a pipe would never end
        if (facts.st_size > LargestText) throw NoTextError(Reason(_path, EFBIG));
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

std::optional<std::string> ReadOnce(const Path& path) {
    OpenFile file(path, O_RDONLY | O_NOFOLLOW | O_NONBLOCK);
    if (file.IsOpen()) return file.ReadAll();
    const int error = errno;
    if (error == ENOENT || error == ENOTDIR) return {};
    struct stat facts {};
    if (lstat(path.c_str(), &facts) == 0 && !S_ISREG(facts.st_mode)) throw NoTextError(Reason(path, error));
    Fail(path, error);
}

std::optional<std::string> ReadBytes(const Path& path) {
    constexpr int tries = 3;
    for (int i = 1;; ++i) {
        try {
            return ReadOnce(path);
        } catch (const NoTextError&) {
            throw;
        } catch (const IoError&) {  // may pass
            if (i == tries) throw;
        }
        std::this_thread::sleep_for(std::chrono::milliseconds(2));
    }
}

std::optional<std::string> WithoutMark(std::optional<std::string> text) {
    if (text && text->starts_with("\xEF\xBB\xBF")) text->erase(0, 3);
    return text;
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

int TakePlace(const Path& file) { return std::rename(Beside(file).c_str(), file.c_str()) == 0 ? 0 : errno; }  // answers the error

// After that error: a text is left that can still take its place. A folder may stay there for ever.
bool IsWaiting(const Path& file, int error) {
    struct stat facts {};
    if (error == 0 || error == EISDIR) return false;
    return lstat(Beside(file).c_str(), &facts) == 0 ? S_ISREG(facts.st_mode) : errno != ENOENT && errno != ENAMETOOLONG;
}

// Names the files of one WriteTogether, a line each, while their texts take their places.
class ReadyList {
public:
    static Path In(const Path& folder) { return folder / "saves.ready"; }

    explicit ReadyList(const Path& folder) : _path(In(folder)) {
        constexpr std::size_t most = 1000;  // a stranger's could hold up the game for minutes
        try {
            std::optional<std::string> text = ReadBytes(_path);
            _isThere = text.has_value();
            std::istringstream lines(std::move(text).value_or(""));
            for (std::string name; _names.size() < most && std::getline(lines, name);)
                if (name.find('/') == name.npos && name.find_first_not_of('.') != name.npos) _names.push_back(name);
        } catch (const NoTextError&) {  // not ours
            _isThere = true;
        }
    }
    bool Names(const Path& file) const { return std::ranges::find(_names, file.filename().string()) != _names.end(); }

    // The texts take their places, and the list goes. Answers why one could not: then it waits beside its file, and the list stays.
    std::string Finish() const {
        if (!_isThere) return {};
        std::string fault;
        for (const std::string& name : _names) {
            const Path file = _path.parent_path() / name;
            const int error = TakePlace(file);
            if (IsWaiting(file, error)) fault = Reason(file, error);
        }
        if (!fault.empty()) return fault;
        std::error_code error;
        std::filesystem::remove_all(_path, error);
        return error ? Reason(_path, error.value()) : "";
    }

private:
    const Path _path;
    std::vector<std::string> _names;
    bool _isThere = false;
};

// To write together or to read what was: one at a time, and after the thread that writes.
class Turn {
public:
    Turn() {
        if (Writing.valid()) Writing.wait();
    }
    static inline std::shared_future<std::vector<NewText>> Writing;

private:
    static inline std::mutex _mutex;
    const std::lock_guard<std::mutex> _lock{_mutex};
};

// From the end of this on all of them count, before none did. Answers why not, if so.
std::string MakeReady(std::span<const NewText> files) {
    const Path folder = files.front().File.parent_path();
    try {  // while an old list lies there, nothing beside a file may be half-written
        if (std::string fault = ReadyList(folder).Finish(); !fault.empty()) return fault;
    } catch (const IoError& error) {
        return error.what();
    }
    try {
        std::string names;
        for (const NewText& each : files) {
            WriteBeside(each.File, each.Text);
            names += each.File.filename().string() + '\n';
        }
        for (const NewText& each : files)  // gone when somebody laid another folder there meanwhile, which would get the rest alone
            if (IsMissing(Beside(each.File))) Fail(Beside(each.File), ENOENT);
        if (files.size() > 1) WriteText(ReadyList::In(folder), names);
        return {};
    } catch (const IoError& error) {
        for (const NewText& each : files) unlink(Beside(each.File).c_str());
        return error.what();
    }
}

}  // namespace

std::optional<std::string> ReadText(const Path& file) { return WithoutMark(ReadBytes(file)); }

void WriteText(const Path& file, std::string_view text) {
    WriteBeside(file, text);
    const int error = TakePlace(file);
    if (error == 0) return;
    unlink(Beside(file).c_str());
    Fail(file, error);
}

static void WriteInTurn(std::span<NewText> files) {
    if (files.empty()) return;
    const std::string fault = MakeReady(files);
    bool isAnyWaiting = false;
    for (NewText& each : files) {
        each.Fault = fault;
        const int error = fault.empty() ? TakePlace(each.File) : 0;
        if (error == 0) continue;
        each.Fault = Reason(each.File, error);
        if (files.size() > 1 && IsWaiting(each.File, error))
            isAnyWaiting = true;
        else
            unlink(Beside(each.File).c_str());
    }
    if (files.size() > 1 && fault.empty() && !isAnyWaiting) unlink(ReadyList::In(files.front().File.parent_path()).c_str());
}

void WriteTogether(std::span<NewText> files) {
    const Turn turn;
    WriteInTurn(files);
}

std::shared_future<std::vector<NewText>> StartWritingTogether(std::vector<NewText> files) {
    const Turn turn;
    const auto write = [files = std::move(files)]() mutable {
        WriteInTurn(files);
        return std::move(files);
    };
    // Where no thread is to be had, the first who waits does it. For that the work is taken a second time, so it must not be moved.
    return Turn::Writing = std::async(write).share();
}

std::optional<std::string> ReadLatest(const Path& file) {
    const Turn turn;
    const ReadyList last(file.parent_path());
    std::optional<std::string> waiting;
    if (!last.Finish().empty() && last.Names(file)) waiting = ReadBytes(Beside(file));
    return WithoutMark(waiting ? std::move(waiting) : ReadBytes(file));
}

Path CopyOf(const Path& file, int number) {
    return Path(file).replace_extension(number == 1 ? ".bkp" : "." + std::to_string(number) + ".bkp");
}

Path SetAside(const Path& file) {
    std::optional<std::string> bytes;
    try {
        bytes = ReadBytes(file);
        if (!bytes) return {};
    } catch (const NoTextError&) {}
    for (int number = 1;; ++number) {
        const Path copy = CopyOf(file, number);
        if (copy == file) continue;  // it has that ending itself
        if (IsMissing(copy)) {
            if (bytes)
                WriteText(copy, *bytes);
            else if (std::rename(file.c_str(), copy.c_str()) != 0)
                Fail(file, errno);
            return copy;
        }
        std::error_code error;
        if (!bytes || std::filesystem::file_size(copy, error) != bytes->size()) continue;
        try {
            if (ReadBytes(copy) == bytes) return copy;
        } catch (const IoError&) {}  // some other thing
    }
}

bool IsMissing(const Path& file) {
    struct stat facts {};
    if (lstat(file.c_str(), &facts) == 0) return false;
    if (errno == ENOENT || errno == ENOTDIR) return true;
    Fail(file, errno);
}

bool Delete(const Path& file) {
    if (unlink(file.c_str()) == 0) return true;
    if (errno == ENOENT || errno == ENOTDIR) return false;
    Fail(file, errno);
}

}  // namespace Engine::Files
