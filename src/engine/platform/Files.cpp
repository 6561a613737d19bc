#include "engine/platform/Files.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <system_error>

#include "engine/core/Error.h"

namespace Engine::Files {

namespace {

[[noreturn]] void Fail(const Path& file, int error) { throw IoError(file.string() + ": " + std::generic_category().message(error)); }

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
    OpenFile file(path, O_RDONLY);
    if (file.IsOpen()) return file.ReadAll();
    if (errno == ENOENT || errno == ENOTDIR) return {};
    Fail(path, errno);
}

}  // namespace

std::optional<std::string> ReadText(const Path& file) {
    std::optional<std::string> text = ReadBytes(file);
    if (text && text->starts_with("\xEF\xBB\xBF")) text->erase(0, 3);
    return text;
}

void WriteText(const Path& file, std::string_view text) {
    std::error_code error;
    if (file.has_parent_path()) std::filesystem::create_directories(file.parent_path(), error);
    if (error) Fail(file.parent_path(), error.value());

    // Written beside the old file, which stays until the new one is complete.
    const Path fresh = Path(file) += ".new";
    try {
        OpenFile target(fresh, O_WRONLY | O_CREAT | O_TRUNC);
        if (!target.IsOpen()) Fail(fresh, errno);
        target.WriteAll(text);
        if (std::rename(fresh.c_str(), file.c_str()) != 0) Fail(file, errno);
    } catch (const IoError&) {
        unlink(fresh.c_str());
        throw;
    }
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
