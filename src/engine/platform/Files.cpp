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

std::string ErrorMessage(const Path& file, int error) { return file.string() + ": " + std::generic_category().message(error); }
[[noreturn]] void Fail(const Path& file, int error) { throw IoError(ErrorMessage(file, error)); }

constexpr off_t MaxTextSize = 16 << 20;

class OpenFile {
public:
    OpenFile(const Path& path, int flags) : _path(path), _descriptor(open(path.c_str(), flags | O_CLOEXEC, S_IRUSR | S_IWUSR)) {}
    ~OpenFile() {
        if (_descriptor >= 0) close(_descriptor);
    }
    OpenFile(const OpenFile&) = delete;
    OpenFile& operator=(const OpenFile&) = delete;

    bool IsOpen() const { return _descriptor >= 0; }

    std::string ReadAll() {
        struct stat status {};
        if (fstat(_descriptor, &status) != 0) Fail(_path, errno);
        if (!S_ISREG(status.st_mode))
            throw NotATextFileError(ErrorMessage(_path, S_ISDIR(status.st_mode) ? EISDIR : EINVAL));  // reading a pipe might never end
        if (status.st_size > MaxTextSize) throw NotATextFileError(ErrorMessage(_path, EFBIG));
        std::string bytes(static_cast<std::size_t>(status.st_size) + 1, '\0');
        std::size_t size = 0;
        while (const std::size_t count = RetryInterrupted([&] { return read(_descriptor, bytes.data() + size, bytes.size() - size); })) {
            size += count;
            if (size == bytes.size()) bytes.resize(size * 2);
        }
        bytes.resize(size);
        return bytes;
    }

    void WriteAll(std::string_view bytes) {
        while (!bytes.empty()) bytes.remove_prefix(RetryInterrupted([&] { return write(_descriptor, bytes.data(), bytes.size()); }));
        if (fdatasync(_descriptor) != 0) Fail(_path, errno);  // otherwise, a power cut after the file has been renamed could leave it empty
    }

private:
    template <class Call> std::size_t RetryInterrupted(Call call) {  // a signal may interrupt a system call
        for (;;) {
            const ssize_t count = call();
            if (count >= 0) return static_cast<std::size_t>(count);
            if (errno != EINTR) Fail(_path, errno);
        }
    }

    const Path& _path;
    int _descriptor;
};

std::optional<std::string> ReadOnce(const Path& path) {
    OpenFile file(path, O_RDONLY | O_NOFOLLOW | O_NONBLOCK);
    if (file.IsOpen()) return file.ReadAll();
    const int error = errno;
    if (error == ENOENT || error == ENOTDIR) return {};
    struct stat status {};
    if (lstat(path.c_str(), &status) == 0 && !S_ISREG(status.st_mode)) throw NotATextFileError(ErrorMessage(path, error));
    Fail(path, error);
}

std::optional<std::string> ReadBytes(const Path& path) {
    constexpr int maxAttempts = 3;
    for (int attempt = 1;; ++attempt) {
        try {
            return ReadOnce(path);
        } catch (const NotATextFileError&) {
            throw;
        } catch (const IoError&) {  // may be temporary
            if (attempt == maxAttempts) throw;
        }
        std::this_thread::sleep_for(std::chrono::milliseconds(2));
    }
}

std::optional<std::string> WithoutByteOrderMark(std::optional<std::string> text) {
    if (text && text->starts_with("\xEF\xBB\xBF")) text->erase(0, 3);
    return text;
}

// Holds the new text of a file until it replaces the old one.
Path PendingPath(const Path& file) { return Path(file) += ".new"; }

void WritePending(const Path& file, std::string_view text) {
    std::error_code error;
    if (file.has_parent_path()) std::filesystem::create_directories(file.parent_path(), error);
    if (error) Fail(file.parent_path(), error.value());
    const Path pending = PendingPath(file);
    std::filesystem::remove_all(pending, error);  // O_EXCL needs a free path; it keeps a link from leading the text elsewhere
    OpenFile target(pending, O_WRONLY | O_CREAT | O_EXCL | O_NOFOLLOW);
    if (!target.IsOpen()) Fail(pending, errno);
    try {
        target.WriteAll(text);
    } catch (const IoError&) {
        unlink(pending.c_str());
        throw;
    }
}

// Replaces the file by its pending text. Returns 0 or the error number.
int ReplaceByPending(const Path& file) { return std::rename(PendingPath(file).c_str(), file.c_str()) == 0 ? 0 : errno; }

// Returns true if ReplaceByPending() has failed with this error but may succeed later. With a folder at the path, it might never do so.
bool CanReplaceLater(const Path& file, int error) {
    if (error == 0 || error == EISDIR) return false;
    struct stat status {};
    if (lstat(PendingPath(file).c_str(), &status) == 0) return S_ISREG(status.st_mode);
    return errno != ENOENT && errno != ENAMETOOLONG;  // after any other error, the pending text may still exist
}

// The file "saves.ready", which commits the texts of one WriteTransaction(). It holds the names of their files, one in each line, and
// exists until all of them have been replaced.
class ReadyList {
public:
    static Path PathIn(const Path& folder) { return folder / "saves.ready"; }

    explicit ReadyList(const Path& folder) : _path(PathIn(folder)) {
        constexpr std::size_t maxNames = 1000;  // a longer list is not from this game and could block it for minutes
        try {
            std::optional<std::string> text = ReadBytes(_path);
            _exists = text.has_value();
            std::istringstream lines(std::move(text).value_or(""));
            for (std::string name; _names.size() < maxNames && std::getline(lines, name);)
                if (name.find('/') == name.npos && name.find_first_not_of('.') != name.npos) _names.push_back(name);
        } catch (const NotATextFileError&) {  // not written by this game; Finish() deletes it
            _exists = true;
        }
    }
    bool Contains(const Path& file) const { return std::ranges::find(_names, file.filename().string()) != _names.end(); }

    // Replaces the listed files by their pending texts and deletes the list. If a file cannot be replaced yet, returns the error and keeps
    // the list.
    std::string Finish() const {
        if (!_exists) return {};
        std::string failure;
        for (const std::string& name : _names) {
            const Path file = _path.parent_path() / name;
            const int error = ReplaceByPending(file);
            if (CanReplaceLater(file, error)) failure = ErrorMessage(file, error);
        }
        if (!failure.empty()) return failure;
        std::error_code error;
        std::filesystem::remove_all(_path, error);
        return error ? ErrorMessage(_path, error.value()) : "";
    }

private:
    const Path _path;
    std::vector<std::string> _names;
    bool _exists = false;
};

// Held by the functions that write together or read the latest text: only one of them runs at a time, after the thread that
// WriteTransactionAsync() has started last.
class TransactionLock {
public:
    TransactionLock() {
        if (RunningWrite.valid()) RunningWrite.wait();
    }
    static inline std::shared_future<std::vector<NewText>> RunningWrite;

private:
    static inline std::mutex _mutex;
    const std::lock_guard<std::mutex> _lock{_mutex};
};

// Writes all pending texts and then the list that commits them. If that fails, returns the error, and none of the texts counts.
std::string Commit(std::span<const NewText> files) {
    const Path folder = files.front().File.parent_path();
    try {  // an earlier list has to be gone, or it would commit texts that are only half-written
        if (std::string failure = ReadyList(folder).Finish(); !failure.empty()) return failure;
    } catch (const IoError& error) {
        return error.what();
    }
    try {
        std::string names;
        for (const NewText& each : files) {
            WritePending(each.File, each.Text);
            names += each.File.filename().string() + '\n';
        }
        // If another program has replaced the folder meanwhile, the new one holds only some of the texts.
        for (const NewText& each : files)
            if (IsMissing(PendingPath(each.File))) Fail(PendingPath(each.File), ENOENT);
        if (files.size() > 1) WriteText(ReadyList::PathIn(folder), names);
        return {};
    } catch (const IoError& error) {
        for (const NewText& each : files) unlink(PendingPath(each.File).c_str());
        return error.what();
    }
}

}  // namespace

std::optional<std::string> ReadText(const Path& file) { return WithoutByteOrderMark(ReadBytes(file)); }

void WriteText(const Path& file, std::string_view text) {
    WritePending(file, text);
    const int error = ReplaceByPending(file);
    if (error == 0) return;
    unlink(PendingPath(file).c_str());
    Fail(file, error);
}

// Only called with a TransactionLock, or on the thread of WriteTransactionAsync(), for which the next lock waits.
static void WriteLocked(std::span<NewText> files) {
    if (files.empty()) return;
    const std::string failure = Commit(files);
    for (NewText& each : files) each.ErrorText = failure;
    if (!failure.empty()) return;

    const bool hasList = files.size() > 1;
    bool isListNeeded = false;
    for (NewText& each : files) {
        const int error = ReplaceByPending(each.File);
        if (error == 0) continue;
        each.ErrorText = ErrorMessage(each.File, error);
        if (hasList && CanReplaceLater(each.File, error))
            isListNeeded = true;
        else
            unlink(PendingPath(each.File).c_str());
    }
    if (hasList && !isListNeeded) unlink(ReadyList::PathIn(files.front().File.parent_path()).c_str());
}

void WriteTransaction(std::span<NewText> files) {
    const TransactionLock lock;
    WriteLocked(files);
}

std::shared_future<std::vector<NewText>> WriteTransactionAsync(std::vector<NewText> files) {
    const TransactionLock lock;
    const auto write = [files = std::move(files)]() mutable {
        WriteLocked(files);
        return std::move(files);
    };
    // If no thread can be started, std::async makes the first call of wait() do the work. For that it uses its argument a second time, so
    // `write` must not be moved into it.
    return TransactionLock::RunningWrite = std::async(write).share();
}

std::optional<std::string> ReadLatest(const Path& file) {
    const TransactionLock lock;
    const ReadyList list(file.parent_path());
    std::optional<std::string> pending;
    if (!list.Finish().empty() && list.Contains(file)) pending = ReadBytes(PendingPath(file));
    return WithoutByteOrderMark(pending ? std::move(pending) : ReadBytes(file));
}

Path BackupPath(const Path& file, int number) {
    return Path(file).replace_extension(number == 1 ? ".bkp" : "." + std::to_string(number) + ".bkp");
}

Path MakeBackup(const Path& file) {
    std::optional<std::string> bytes;
    try {
        bytes = ReadBytes(file);
        if (!bytes) return {};
    } catch (const NotATextFileError&) {}
    for (int number = 1;; ++number) {
        const Path copy = BackupPath(file, number);
        if (copy == file) continue;  // the file is itself the backup with this number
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
        } catch (const IoError&) {}  // not readable, so it is no copy of the file
    }
}

bool IsMissing(const Path& file) {
    struct stat status {};
    if (lstat(file.c_str(), &status) == 0) return false;
    if (errno == ENOENT || errno == ENOTDIR) return true;
    Fail(file, errno);
}

bool Delete(const Path& file) {
    if (unlink(file.c_str()) == 0) return true;
    if (errno == ENOENT || errno == ENOTDIR) return false;
    Fail(file, errno);
}

}  // namespace Engine::Files
