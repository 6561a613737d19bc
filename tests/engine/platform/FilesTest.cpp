#include "engine/platform/Files.h"

#include <gtest/gtest.h>
#include <signal.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include <span>

#include "engine/core/Error.h"
#include "engine/core/Random.h"
#include "engine/platform/Host.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/support/TestWorld.h"

namespace Engine {
namespace {

namespace fs = std::filesystem;

TEST(Files, WritesReadsAndCopiesTexts) {
    TemporaryFolder folder;
    const fs::path file = folder.Path() / "a" / "b" / "save.json";
    EXPECT_FALSE(Files::ReadText(file));
    Files::WriteText(file, "first, and longer");
    Files::WriteText(file, std::string_view("\xEF\xBB\xBFnext\0", 8));
    EXPECT_EQ(Files::ReadText(file), std::string("next\0", 5)) << "the byte order mark at the beginning is not part of the text";
    EXPECT_EQ(fs::status(file).permissions(), fs::perms::owner_read | fs::perms::owner_write);

    const fs::path copy = Files::MakeBackup(file);
    EXPECT_EQ(fs::file_size(copy), 8u) << "the backup contains all bytes, even the byte order mark";
    EXPECT_TRUE(Files::Delete(copy));
    EXPECT_FALSE(Files::Delete(copy));
    EXPECT_EQ(std::distance(fs::directory_iterator(file.parent_path()), {}), 1) << "no temporary files remain";
}

TEST(Files, FailuresThrowAndChangeNothing) {
    TemporaryFolder folder;
    const fs::path file = folder.Path() / "file";
    Files::WriteText(file, "old");
    EXPECT_THROW(Files::WriteText(file / "below", "new"), IoError);
    EXPECT_EQ(Files::ReadText(file), "old");
    EXPECT_FALSE(Files::ReadText(file / "below"));

    fs::create_directory(folder.Path() / "taken");
    EXPECT_THROW(Files::WriteText(folder.Path() / "taken", "new"), IoError);
    EXPECT_THROW(Files::ReadText(folder.Path() / "taken"), IoError);
    EXPECT_THROW(Files::Delete(folder.Path() / "taken"), IoError);
    EXPECT_EQ(std::distance(fs::directory_iterator(folder.Path()), {}), 2);
    try {
        Files::ReadText(folder.Path() / "taken");
    } catch (const IoError& error) {
        EXPECT_NE(std::string_view(error.what()).find("taken"), std::string_view::npos) << error.what();
    }
}

TEST(Files, BackupsWithTheSameContentAreNotRepeated) {
    TemporaryFolder folder;
    const fs::path file = folder.Path() / "save.dat";
    EXPECT_EQ(Files::MakeBackup(file), "");
    for (const char* text : {"first", "second", "first", "second"}) {
        Files::WriteText(file, text);
        const fs::path copy = Files::MakeBackup(file);
        EXPECT_EQ(copy.filename(), text == std::string("first") ? "save.bkp" : "save.2.bkp");
        EXPECT_EQ(Files::ReadText(copy), text);
    }
    fs::remove(file);
    fs::create_directories(file / "no text");
    EXPECT_EQ(Files::MakeBackup(file).filename(), "save.3.bkp");
    EXPECT_TRUE(Files::IsMissing(file)) << "a folder cannot be copied, so it is moved";
}

// Symbolic links and pipes in the folder must neither lead to other files nor block the game.
TEST(Files, LinksAndPipesInTheFolderAreHarmless) {
    TemporaryFolder folder;
    const fs::path file = folder.Path() / "save.json", secret = folder.Path() / "secret";
    Files::WriteText(secret, "mine");
    fs::create_symlink(secret, folder.Path() / "save.json.new");
    Files::WriteText(file, "text");
    EXPECT_EQ(Files::ReadText(secret), "mine");
    EXPECT_EQ(Files::ReadText(file), "text");

    fs::create_symlink(secret, folder.Path() / "link");
    EXPECT_THROW(Files::ReadText(folder.Path() / "link"), IoError);
    ASSERT_EQ(mkfifo((folder.Path() / "pipe").c_str(), 0600), 0);
    EXPECT_THROW(Files::ReadText(folder.Path() / "pipe"), IoError);
    fs::resize_file(file, 1ull << 40);
    EXPECT_THROW(Files::ReadText(file), IoError);

    Files::WriteText(folder.Path() / "saves.ready", "../secret\n\n..\nlink\n" + std::string(255, 'x'));
    Files::WriteText(folder.Path() / "...new", "");
    Files::WriteText(folder.Path() / "link.new", "new");
    EXPECT_EQ(Files::ReadLatest(folder.Path() / "link"), "new");
    EXPECT_EQ(Files::ReadText(secret), "mine");
    EXPECT_FALSE(fs::exists(folder.Path() / "saves.ready"));
    std::string tooManyNames;
    for (int i = 0; i < 5000; ++i) tooManyNames += "a\n";
    Files::WriteText(folder.Path() / "saves.ready", tooManyNames + "late");
    Files::WriteText(folder.Path() / "late.new", "");
    EXPECT_FALSE(Files::ReadLatest(folder.Path() / "late")) << "names after the maximum number are ignored";
    EXPECT_FALSE(fs::exists(folder.Path() / "saves.ready"));
    fs::create_directories(folder.Path() / "saves.ready" / "no list");
    EXPECT_EQ(Files::ReadLatest(secret), "mine");
    EXPECT_FALSE(fs::exists(folder.Path() / "saves.ready"));
}

TEST(Files, OnlyOneProgramCanLockTheDataFolder) {
    const TemporaryDataFolder folder;
    const TestWorld world;
    {
        const DataFolderLock first, second;
        EXPECT_TRUE(first.IsAccessGranted());
        EXPECT_FALSE(second.IsAccessGranted());
    }
    for (const bool isFolderMoved : {true, false}) {
        SCOPED_TRACE(isFolderMoved);
        DataFolderLock first;
        EXPECT_TRUE(first.IsAccessGranted());
        fs::remove_all(folder.Path());
        first.ReacquireIfDeleted();
        EXPECT_FALSE(DataFolderLock().IsAccessGranted()) << "the folder was deleted, but the first program still runs";
        fs::remove(folder.Path() / "running");
        first.ReacquireIfDeleted();
        EXPECT_TRUE(first.IsAccessGranted()) << "only the lock was deleted";

        const TemporaryFolder elsewhere;
        if (isFolderMoved)
            fs::rename(folder.Path(), elsewhere.Path() / "old");
        else
            fs::remove_all(folder.Path());
        // A new folder replaces the old one. It contains a folder with the name of the lock file.
        fs::create_directories(folder.Path() / "running");
        first.ReacquireIfDeleted();
        EXPECT_FALSE(first.IsAccessGranted()) << "the progress of the running game would be mixed with that in the new folder";
        const DataFolderLock second;
        EXPECT_TRUE(second.IsAccessGranted());
        EXPECT_FALSE(DataFolderLock().IsAccessGranted()) << "locking works although the name of the lock file was taken";
    }
}

// Writes the texts to the file in turn, starting with the given index, and sends one byte to the pipe after each completed write.
[[noreturn]] void WriteUntilKilled(const fs::path& file, std::span<const std::string> texts, int firstIndex, int pipe) {
    try {
        for (int index = firstIndex;; ++index) {
            Files::WriteText(file, texts[static_cast<std::size_t>(index) % texts.size()]);
            const bool isSent = write(pipe, "", 1) == 1;
            if (!isSent) break;
        }
    } catch (const IoError&) {}
    _exit(1);
}

// Kills processes at random moments, some of them in the middle of a write.
TEST(Files, AProcessKilledWhileWritingLeavesACompleteFile) {
    TemporaryFolder folder;
    const fs::path file = folder.Path() / "save.json";
    const std::string texts[] = {std::string(300'000, 'a'), std::string(200'000, 'b'), std::string(100'000, 'c')};
    Files::WriteText(file, texts[0]);
    RandomGenerator random;
    random.Seed(1);
    int writeCount = 0;  // number of completed writes; the file contains texts[writeCount % 3]
    int interruptedCount = 0;
    for (int round = 0; round < 150; ++round) {
        int pipeEnds[2];
        ASSERT_EQ(pipe(pipeEnds), 0);
        const int readEnd = pipeEnds[0], writeEnd = pipeEnds[1];
        const pid_t child = fork();
        ASSERT_GE(child, 0);
        if (child == 0) WriteUntilKilled(file, texts, writeCount + 1, writeEnd);
        close(writeEnd);

        // Kill the process a short random time after it has reported zero, one or two completed writes.
        const auto readReport = [&] {
            char byte;
            return read(readEnd, &byte, 1) == 1;
        };
        int reportedCount = 0;
        while (reportedCount < round % 3 && readReport()) ++reportedCount;
        usleep(static_cast<useconds_t>(random.Range(0, 4000)));
        kill(child, SIGKILL);
        int status = 0;
        waitpid(child, &status, 0);
        ASSERT_TRUE(WIFSIGNALED(status)) << "the child process cannot write";
        while (readReport()) ++reportedCount;
        close(readEnd);

        writeCount += reportedCount;
        const std::optional<std::string> text = Files::ReadText(file);
        const bool isNextText = text == texts[(writeCount + 1) % 3];  // killed between the end of the write and its report
        ASSERT_TRUE(isNextText || text == texts[writeCount % 3]) << "round " << round << ", " << text.value_or("").size() << " bytes";
        writeCount += isNextText;
        interruptedCount += fs::exists(folder.Path() / "save.json.new");
    }
    EXPECT_GE(interruptedCount, 10);
}

TEST(Files, ReadingAndWritingWaitForTheWritingThread) {
    const TemporaryFolder folder;
    const fs::path file = folder.Path() / "save";
    for (int i = 0; i < 20; ++i) {
        const std::string text = std::to_string(i);
        Files::WriteTransactionAsync({{file, text}});
        EXPECT_EQ(Files::ReadLatest(file), text);
        Files::WriteTransactionAsync({{file, text}});
        Files::NewText later{file, "later"};
        Files::WriteTransaction({&later, 1});
        EXPECT_EQ(Files::ReadText(file), "later");
    }
}

TEST(Files, DataFolderDependsOnTheEnvironmentVariables) {
    TemporaryFolder folder;
    const TestWorld world;
    Host host({.ProductName = "Run/Jump", .Display = HostDisplay::None}, {});
    ScopedEnvironmentVariable home("HOME", folder.Path() / "home"), data("XDG_DATA_HOME", folder.Path() / "data");
    EXPECT_EQ(DataFolder(), folder.Path() / "data" / "Run_Jump");
    EXPECT_TRUE(fs::is_directory(DataFolder()));
    data.Set("");
    EXPECT_EQ(DataFolder(), folder.Path() / "home/.local/share/Run_Jump");
    EXPECT_TRUE(fs::is_directory(DataFolder()));
}

}  // namespace
}  // namespace Engine
