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

TEST(Files, TextsAreKept) {
    TemporaryFolder folder;
    const fs::path file = folder.Path() / "a" / "b" / "save.json";
    EXPECT_FALSE(Files::ReadText(file));
    Files::WriteText(file, "first, and longer");
    Files::WriteText(file, std::string_view("\xEF\xBB\xBFnext\0", 8));
    EXPECT_EQ(Files::ReadText(file), std::string("next\0", 5)) << "the mark at the front is no part of the text";
    EXPECT_EQ(fs::status(file).permissions(), fs::perms::owner_read | fs::perms::owner_write);

    const fs::path copy = Files::MakeBackup(file);
    EXPECT_EQ(fs::file_size(copy), 8u) << "a copy keeps every byte";
    EXPECT_TRUE(Files::Delete(copy));
    EXPECT_FALSE(Files::Delete(copy));
    EXPECT_EQ(std::distance(fs::directory_iterator(file.parent_path()), {}), 1) << "nothing else is left behind";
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

TEST(Files, WhatIsSetAsideIsKeptOnce) {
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
    EXPECT_TRUE(Files::IsMissing(file)) << "moved, as it cannot be copied";
}

// The folder may come from a stranger, with links and pipes in it.
TEST(Files, NothingLeadsOutOfTheFolderOrHoldsTheGameUp) {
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
    std::string endless;
    for (int i = 0; i < 5000; ++i) endless += "a\n";
    Files::WriteText(folder.Path() / "saves.ready", endless + "late");
    Files::WriteText(folder.Path() / "late.new", "");
    EXPECT_FALSE(Files::ReadLatest(folder.Path() / "late")) << "nobody reads that far";
    EXPECT_FALSE(fs::exists(folder.Path() / "saves.ready"));
    fs::create_directories(folder.Path() / "saves.ready" / "no list");
    EXPECT_EQ(Files::ReadLatest(secret), "mine");
    EXPECT_FALSE(fs::exists(folder.Path() / "saves.ready"));
}

TEST(Files, OneProgramAtATimeHoldsTheDataFolder) {
    const TemporaryDataFolder folder;
    const TestWorld world;
    {
        const DataFolderLock first, second;
        EXPECT_TRUE(first.IsAccessGranted());
        EXPECT_FALSE(second.IsAccessGranted());
    }
    for (const bool isOldKept : {true, false}) {
        SCOPED_TRACE(isOldKept);
        DataFolderLock first;
        EXPECT_TRUE(first.IsAccessGranted());
        fs::remove_all(folder.Path());
        first.Renew();
        EXPECT_FALSE(DataFolderLock().IsAccessGranted()) << "the folder was deleted, but the first program still runs";
        fs::remove(folder.Path() / "running");
        first.Renew();
        EXPECT_TRUE(first.IsAccessGranted()) << "only the lock was deleted";

        const TemporaryFolder elsewhere;
        if (isOldKept)
            fs::rename(folder.Path(), elsewhere.Path() / "old");
        else
            fs::remove_all(folder.Path());
        fs::create_directories(folder.Path() / "running");  // in a stranger's copy
        first.Renew();
        EXPECT_FALSE(first.IsAccessGranted()) << "its progress and the copy's would be mixed";
        const DataFolderLock second;
        EXPECT_TRUE(second.IsAccessGranted());
        EXPECT_FALSE(DataFolderLock().IsAccessGranted()) << "a folder in the place of the lock lets nobody in";
    }
}

// Writes one text after the other, beginning with the given one, and says so after each.
[[noreturn]] void WriteUntilKilled(const fs::path& file, std::span<const std::string> texts, int next, int pipe) {
    try {
        for (;; ++next) {
            Files::WriteText(file, texts[static_cast<std::size_t>(next) % texts.size()]);
            if (write(pipe, "", 1) != 1) break;
        }
    } catch (const IoError&) {}
    _exit(1);
}

// A phone ends programs at any moment, also in the middle of a save. Most rounds break a write off; how many, depends on the
// machine.
TEST(Files, ProcessKilledWhileWritingLeavesAWholeFile) {
    TemporaryFolder folder;
    const fs::path file = folder.Path() / "save.json";
    const std::string texts[] = {std::string(300'000, 'a'), std::string(200'000, 'b'), std::string(100'000, 'c')};
    Files::WriteText(file, texts[0]);
    RandomGenerator random;
    random.Seed(1);
    int present = 0;  // the number of the write that the file holds
    int brokenOff = 0;
    for (int round = 0; round < 150; ++round) {
        int ends[2];
        ASSERT_EQ(pipe(ends), 0);
        const pid_t child = fork();
        ASSERT_GE(child, 0);
        if (child == 0) WriteUntilKilled(file, texts, present + 1, ends[1]);
        close(ends[1]);
        char sign;
        int finished = 0;
        while (finished < round % 3 && read(ends[0], &sign, 1) == 1) ++finished;
        usleep(static_cast<useconds_t>(random.Range(0, 4000)));
        kill(child, SIGKILL);
        int end = 0;
        waitpid(child, &end, 0);
        ASSERT_TRUE(WIFSIGNALED(end)) << "the child cannot write";
        while (read(ends[0], &sign, 1) == 1) ++finished;
        close(ends[0]);

        present += finished;
        const std::optional<std::string> text = Files::ReadText(file);
        const bool isNext = text == texts[(present + 1) % 3];  // complete, and killed before it could say so
        ASSERT_TRUE(isNext || text == texts[present % 3]) << "round " << round << ", " << text.value_or("").size() << " bytes";
        present += isNext;
        brokenOff += fs::exists(folder.Path() / "save.json.new");
    }
    EXPECT_GE(brokenOff, 10);
}

TEST(Files, WhoeverReadsOrWritesWaitsForTheThreadThatWrites) {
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

TEST(Files, DataFolderFollowsTheSystemsRules) {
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
