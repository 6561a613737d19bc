#include "engine/platform/Files.h"

#include <gtest/gtest.h>
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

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

    const fs::path copy = folder.Path() / "c" / "copy.json";
    Files::Copy(file, copy);
    EXPECT_EQ(fs::file_size(copy), 8u) << "a copy keeps every byte";
    EXPECT_TRUE(Files::Delete(copy));
    EXPECT_FALSE(Files::Delete(copy));
    EXPECT_THROW(Files::Copy(copy, file), IoError);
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

// A phone ends programs at any moment, also in the middle of a save.
TEST(Files, ProcessKilledWhileWritingLeavesAWholeFile) {
    TemporaryFolder folder;
    const fs::path file = folder.Path() / "save.json";
    const std::string texts[] = {std::string(300'000, 'a'), std::string(200'000, 'b')};
    Files::WriteText(file, texts[0]);
    Generator random;
    random.Seed(1);
    int seen[2] = {};
    for (int round = 0; round < 300; ++round) {
        const pid_t child = fork();
        ASSERT_GE(child, 0);
        if (child == 0)
            for (int i = 0;; ++i) Files::WriteText(file, texts[i % 2]);
        usleep(static_cast<useconds_t>(random.Range(0, 4000 + 100 * round)));  // longer and longer: disks may be busy
        kill(child, SIGKILL);
        waitpid(child, nullptr, 0);

        const std::optional<std::string> text = Files::ReadText(file);
        ASSERT_TRUE(text == texts[0] || text == texts[1]) << "round " << round << ", " << text.value_or("").size() << " bytes";
        ++seen[text == texts[1]];
    }
    EXPECT_GT(seen[0], 0);
    EXPECT_GT(seen[1], 0);
}

TEST(Files, DataFolderFollowsTheSystemsRules) {
    TemporaryFolder folder;
    const TestWorld world;
    Host host({.ProductName = "Run/Jump", .Display = HostDisplay::None}, {});
    EnvironmentVariable home("HOME", folder.Path() / "home"), data("XDG_DATA_HOME", folder.Path() / "data");
    EXPECT_EQ(DataFolder(), folder.Path() / "data" / "Run_Jump");
    EXPECT_TRUE(fs::is_directory(DataFolder()));
    data.Set("");
    EXPECT_EQ(DataFolder(), folder.Path() / "home/.local/share/Run_Jump");
    EXPECT_TRUE(fs::is_directory(DataFolder()));
}

}  // namespace
}  // namespace Engine
