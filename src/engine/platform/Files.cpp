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
[[noreturn]] void ThrowIoError(const Path& file, int error) { throw IoError(ErrorMessage(file, error)); }
bool IsNotFoundError(int error) { return error == ENOENT || error == ENOTDIR; }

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
        struct stat fileStatus {};
        if (fstat(_descriptor, &fileStatus) != 0) ThrowIoError(_path, errno);
        if (S_ISDIR(fileStatus.st_mode)) throw NotATextFileError(ErrorMessage(_path, EISDIR));
        if (!S_ISREG(fileStatus.st_mode)) throw NotATextFileError(ErrorMessage(_path, EINVAL));  // reading a pipe might never end
        if (fileStatus.st_size > MaxTextSize) throw NotATextFileError(ErrorMessage(_path, EFBIG));

        // Make room for one byte more than the file has. If this byte is filled too, the file has grown in the meantime.
        std::string bytes(static_cast<std::size_t>(fileStatus.st_size) + 1, '\0');
        std::size_t size = 0;
        for (;;) {
            const std::size_t count = RetryIfInterrupted([&] { return read(_descriptor, bytes.data() + size, bytes.size() - size); });
            if (count == 0) break;
            size += count;
            if (size == bytes.size()) bytes.resize(size * 2);
        }
        bytes.resize(size);
        return bytes;
    }

    void WriteAll(std::string_view bytes) {
        while (!bytes.empty()) {
            const std::size_t count = RetryIfInterrupted([&] { return write(_descriptor, bytes.data(), bytes.size()); });
            bytes.remove_prefix(count);
        }
        // Without this call, the file could be empty after a power cut, even if it has already replaced the old file.
        if (fdatasync(_descriptor) != 0) ThrowIoError(_path, errno);
    }

private:
    // Repeats a system call as long as signals interrupt the call. Returns the number of bytes that were read or written.
    template <class Call> std::size_t RetryIfInterrupted(Call call) {
        for (;;) {
            const ssize_t count = call();
            if (count >= 0) return static_cast<std::size_t>(count);
            if (errno != EINTR) ThrowIoError(_path, errno);
        }
    }

    const Path& _path;
    int _descriptor;
};

std::optional<std::string> ReadOnce(const Path& path) {
    OpenFile file(path, O_RDONLY | O_NOFOLLOW | O_NONBLOCK);
    if (file.IsOpen()) return file.ReadAll();

    const int error = errno;
    if (IsNotFoundError(error)) return {};

    // There may be something else at the path, for example a link, which O_NOFOLLOW does not open.
    struct stat fileStatus {};
    const bool isNotRegularFile = lstat(path.c_str(), &fileStatus) == 0 && !S_ISREG(fileStatus.st_mode);
    if (isNotRegularFile) throw NotATextFileError(ErrorMessage(path, error));
    ThrowIoError(path, error);
}

// Returns the content of a file, or nullopt if the file is missing.
std::optional<std::string> ReadBytes(const Path& path) {
    // An error may be temporary, so try several times.
    constexpr int maxAttempts = 3;
    constexpr std::chrono::milliseconds retryDelay(2);
    for (int attempt = 1;; ++attempt) {
        try {
            return ReadOnce(path);
        } catch (const NotATextFileError&) {
            throw;  // another attempt would not help
        } catch (const IoError&) {
            if (attempt == maxAttempts) throw;
        }
        std::this_thread::sleep_for(retryDelay);
    }
}

std::optional<std::string> WithoutByteOrderMark(std::optional<std::string> text) {
    if (text && text->starts_with("\xEF\xBB\xBF")) text->erase(0, 3);
    return text;
}

// Returns the path of the pending file, which holds the new text until it replaces `file`.
Path PendingPath(const Path& file) { return Path(file) += ".new"; }

void CreateFolderOf(const Path& file) {
    if (!file.has_parent_path()) return;
    std::error_code error;
    std::filesystem::create_directories(file.parent_path(), error);
    if (error) ThrowIoError(file.parent_path(), error.value());
}

void WritePendingFile(const Path& file, std::string_view text) {
    CreateFolderOf(file);

    // With O_EXCL, opening fails if anything exists at the path. So the text is never written through a link to another file.
    const Path pendingPath = PendingPath(file);
    std::error_code ignoredError;
    std::filesystem::remove_all(pendingPath, ignoredError);
    OpenFile pendingFile(pendingPath, O_WRONLY | O_CREAT | O_EXCL | O_NOFOLLOW);
    if (!pendingFile.IsOpen()) ThrowIoError(pendingPath, errno);
    try {
        pendingFile.WriteAll(text);
    } catch (const IoError&) {
        unlink(pendingPath.c_str());
        throw;
    }
}

// Replaces a file by its pending file. Returns 0 or the error number.
int ReplaceByPendingFile(const Path& file) {
    const Path pendingPath = PendingPath(file);
    return std::rename(pendingPath.c_str(), file.c_str()) == 0 ? 0 : errno;
}

// Returns true if ReplaceByPendingFile() has failed with this error, but may succeed later.
bool CanReplaceLater(const Path& file, int error) {
    if (error == 0) return false;
    if (error == EISDIR) return false;  // the path is taken by a folder, which may stay there for ever

    const Path pendingPath = PendingPath(file);
    struct stat fileStatus {};
    if (lstat(pendingPath.c_str(), &fileStatus) == 0) return S_ISREG(fileStatus.st_mode);
    const bool isPendingFileMissing = errno == ENOENT || errno == ENAMETOOLONG;
    return !isPendingFileMissing;
}

// The file "saves.ready", which commits a transaction. It contains the names of the files that the transaction replaces, one per line.
class CommitList {
public:
    static Path PathIn(const Path& folder) { return folder / "saves.ready"; }
    static void DeleteIn(const Path& folder) { unlink(PathIn(folder).c_str()); }

    explicit CommitList(const Path& folder) : _path(PathIn(folder)) {
        constexpr std::size_t maxNames = 1000;  // limits the time that a damaged list can take
        try {
            std::optional<std::string> text = ReadBytes(_path);
            _exists = text.has_value();
            std::istringstream lines(std::move(text).value_or(""));
            std::string name;
            while (_names.size() < maxNames && std::getline(lines, name))
                if (IsFileName(name)) _names.push_back(name);
        } catch (const NotATextFileError&) {  // this is not a list; FinishTransaction() deletes it
            _exists = true;
        }
    }
    bool Contains(const Path& file) const { return std::ranges::find(_names, file.filename().string()) != _names.end(); }

    // Replaces the listed files by their pending files and deletes the list. Keeps the list if a file cannot be replaced yet. Returns an
    // error message if the list remains.
    std::string FinishTransaction() const {
        if (!_exists) return {};

        std::string lastError;
        for (const std::string& name : _names) {
            const Path file = _path.parent_path() / name;
            const int error = ReplaceByPendingFile(file);
            if (CanReplaceLater(file, error)) lastError = ErrorMessage(file, error);
        }
        if (!lastError.empty()) return lastError;

        std::error_code error;
        std::filesystem::remove_all(_path, error);
        return error ? ErrorMessage(_path, error.value()) : "";
    }

private:
    // Returns false for names that lead out of the folder, such as "../x" or "..".
    static bool IsFileName(std::string_view name) { return name.find('/') == name.npos && name.find_first_not_of('.') != name.npos; }

    const Path _path;
    std::vector<std::string> _names;
    bool _exists = false;
};

// While this object exists, other threads that start a transaction or call ReadLatest() have to wait. The constructor also waits for the
// last WriteTransactionAsync() to finish.
class TransactionLock {
public:
    TransactionLock() {
        if (LastAsyncWrite.valid()) LastAsyncWrite.wait();
    }
    static inline std::shared_future<std::vector<NewText>> LastAsyncWrite;

private:
    static inline std::mutex _mutex;
    const std::lock_guard<std::mutex> _lock{_mutex};
};

// Returns the content of the CommitList: the names of the files, one per line.
std::string ListFileNames(std::span<const NewText> texts) {
    std::string names;
    for (const NewText& text : texts) names += text.File.filename().string() + '\n';
    return names;
}

// Writes each text to its pending file.
void WritePendingFiles(std::span<const NewText> texts) {
    for (const NewText& text : texts) WritePendingFile(text.File, text.Text);

    // If another program has replaced the folder in the meantime, the new folder does not contain all pending files.
    for (const NewText& text : texts) {
        const Path pendingPath = PendingPath(text.File);
        if (IsMissing(pendingPath)) ThrowIoError(pendingPath, ENOENT);
    }
}

// Returns an error message if the earlier transaction in this folder cannot be finished yet.
std::string FinishEarlierTransaction(const Path& folder) {
    try {
        return CommitList(folder).FinishTransaction();
    } catch (const IoError& error) {
        return error.what();
    }
}

// Writes all pending files and then, if there are several, the list that commits the transaction. Returns the message of an error, or an
// empty text.
std::string WriteAndCommit(std::span<const NewText> texts) {
    // First finish an earlier transaction. Otherwise, its list would commit the new pending files while they are only half-written.
    const Path folder = texts.front().File.parent_path();
    const std::string earlierError = FinishEarlierTransaction(folder);
    if (!earlierError.empty()) return earlierError;  // the pending files still belong to the earlier transaction, so they are kept

    try {
        WritePendingFiles(texts);

        // Once this list exists, the files will be replaced even if the game crashes now.
        if (texts.size() > 1) WriteText(CommitList::PathIn(folder), ListFileNames(texts));
        return {};
    } catch (const IoError& error) {
        for (const NewText& text : texts) unlink(PendingPath(text.File).c_str());
        return error.what();
    }
}

// Replaces the old files by their pending files. With a commit list, files that cannot be replaced yet stay pending, and a later call of
// CommitList::FinishTransaction() replaces them. Returns true if there are such files.
bool ReplaceByPendingFiles(std::span<NewText> texts, bool hasCommitList) {
    bool hasPendingFiles = false;
    for (NewText& text : texts) {
        const int error = ReplaceByPendingFile(text.File);
        if (error == 0) continue;

        text.ErrorText = ErrorMessage(text.File, error);
        const bool staysPending = hasCommitList && CanReplaceLater(text.File, error);
        if (staysPending)
            hasPendingFiles = true;
        else
            unlink(PendingPath(text.File).c_str());
    }
    return hasPendingFiles;
}

// Replaces the texts of files in the same folder. Even after a crash, ReadLatest() finds either all new texts or all old ones:
// 1. Write the new texts to pending files next to the old files.
// 2. Write the commit list, which contains the names of the files. If the game crashes after this step, the next transaction or call of
//    ReadLatest() replaces the listed files. A single file is replaced in one step, so it needs no list.
// 3. Replace the old files by the pending files.
// 4. Delete the commit list.
//
// Only one transaction may run at a time. So the caller has to hold a TransactionLock, or run on the thread of WriteTransactionAsync(), for
// which every new TransactionLock waits.
void RunTransaction(std::span<NewText> texts) {
    if (texts.empty()) return;

    // Steps 1 and 2. If they fail, no file gets its new text.
    const std::string commitError = WriteAndCommit(texts);
    for (NewText& text : texts) text.ErrorText = commitError;
    if (!commitError.empty()) return;

    // Steps 3 and 4. The commit list stays if some files cannot be replaced yet.
    const bool hasCommitList = texts.size() > 1;
    const bool hasPendingFiles = ReplaceByPendingFiles(texts, hasCommitList);
    if (hasCommitList && !hasPendingFiles) CommitList::DeleteIn(texts.front().File.parent_path());
}

// Returns false if the content of the file differs from the text, or if the file cannot be read.
bool HasContent(const Path& file, const std::string& text) {
    std::error_code error;
    if (std::filesystem::file_size(file, error) != text.size()) return false;
    try {
        return ReadBytes(file) == text;
    } catch (const IoError&) {
        return false;
    }
}

}  // namespace

std::optional<std::string> ReadText(const Path& file) { return WithoutByteOrderMark(ReadBytes(file)); }

void WriteText(const Path& file, std::string_view text) {
    WritePendingFile(file, text);
    const int error = ReplaceByPendingFile(file);
    if (error == 0) return;
    unlink(PendingPath(file).c_str());
    ThrowIoError(file, error);
}

void WriteTransaction(std::span<NewText> texts) {
    const TransactionLock lock;
    RunTransaction(texts);
}

std::shared_future<std::vector<NewText>> WriteTransactionAsync(std::vector<NewText> texts) {
    const TransactionLock lock;  // also waits until the previous transaction has been written
    const auto write = [texts = std::move(texts)]() mutable {
        RunTransaction(texts);
        return std::move(texts);
    };
    // `write` is copied, not moved: if std::async cannot start a thread, std::async reads this argument a second time.
    TransactionLock::LastAsyncWrite = std::async(write).share();
    return TransactionLock::LastAsyncWrite;
}

std::optional<std::string> ReadLatest(const Path& file) {
    const TransactionLock lock;  // also waits until the previous transaction has been written
    const CommitList list(file.parent_path());
    const std::string transactionError = list.FinishTransaction();

    // If the transaction cannot be finished yet, the latest text may still be in the pending file.
    std::optional<std::string> text;
    if (!transactionError.empty() && list.Contains(file)) text = ReadBytes(PendingPath(file));
    if (!text) text = ReadBytes(file);
    return WithoutByteOrderMark(std::move(text));
}

Path BackupPath(const Path& file, int number) {
    return Path(file).replace_extension(number == 1 ? ".bkp" : "." + std::to_string(number) + ".bkp");
}

static void Move(const Path& file, const Path& newPath) {
    if (std::rename(file.c_str(), newPath.c_str()) != 0) ThrowIoError(file, errno);
}

// Returns the first backup path that is free or, if there is a text, that already has this text.
static Path FindBackupPath(const Path& file, const std::optional<std::string>& text) {
    for (int number = 1;; ++number) {
        Path backup = BackupPath(file, number);
        if (backup == file) continue;  // `file` itself has the name of this backup, for example "x.bkp"
        if (IsMissing(backup) || (text && HasContent(backup, *text))) return backup;
    }
}

Path MakeBackup(const Path& file) {
    std::optional<std::string> text;
    try {
        text = ReadBytes(file);
        if (!text) return {};              // there is no file
    } catch (const NotATextFileError&) {}  // for example a folder, which is moved instead of copied

    const Path backup = FindBackupPath(file, text);
    if (!text)
        Move(file, backup);
    else if (IsMissing(backup))
        WriteText(backup, *text);
    return backup;
}

bool IsMissing(const Path& file) {
    struct stat fileStatus {};
    if (lstat(file.c_str(), &fileStatus) == 0) return false;
    if (IsNotFoundError(errno)) return true;
    ThrowIoError(file, errno);
}

bool Delete(const Path& file) {
    if (unlink(file.c_str()) == 0) return true;
    if (IsNotFoundError(errno)) return false;
    ThrowIoError(file, errno);
}

}  // namespace Engine::Files
