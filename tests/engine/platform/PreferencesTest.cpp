#include "engine/platform/Preferences.h"

#include <gtest/gtest.h>

#include <cstdlib>

#include "engine/core/Error.h"
#include "engine/core/ProcessState.h"
#include "engine/platform/Device.h"
#include "engine/platform/Files.h"
#include "engine/platform/UnsavedWarning.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/support/TestWorld.h"

namespace Engine {
namespace {

TEST(Preferences, SurviveARestart) {
    TemporaryDataFolder folder;
    TestWorld world;
    EXPECT_EQ(Preferences::Int("TargetFPS", -1), -1);
    Preferences::SetInt("TargetFPS", 30);
    Preferences::SetText("Mail", "a@b.c");
    EXPECT_EQ(Preferences::Text("TargetFPS"), "");
    EXPECT_EQ(Preferences::Int("Mail", 5), 5);
    Preferences::Save();

    ResetProcessState();
    EXPECT_EQ(Preferences::Int("TargetFPS"), 30);
    EXPECT_EQ(Preferences::Text("Mail"), "a@b.c");
    const Files::Path file = DataFolder() / "preferences.json";
    const std::optional<std::string> text = Files::ReadText(file);
    Files::WriteText(file, "untouched");
    Preferences::SetInt("TargetFPS", 30);
    Preferences::Save();
    EXPECT_EQ(Files::ReadText(file), "untouched") << "nothing has changed";
    std::filesystem::remove_all(folder.Path());
    Preferences::Save();
    EXPECT_EQ(Files::ReadText(file), text) << "somebody deleted it while the game ran";
}

TEST(Preferences, ADamagedFileKeepsItsReadablePart) {
    TemporaryDataFolder folder;
    TestWorld world;
    Files::WriteText(DataFolder() / "preferences.json", R"({"a":1,"b":true,"c":"x","d":"cut o)");
    EXPECT_EQ(Preferences::Int("a"), 1);
    EXPECT_EQ(Preferences::Int("b", 7), 7);
    EXPECT_EQ(Preferences::Text("c"), "x");
    EXPECT_EQ(Preferences::Text("d"), "");
    EXPECT_EQ(world.ConsumeWarnings().size(), 1u);
}

TEST(Preferences, WhatIsNoneOfOursIsSetAside) {
    TemporaryDataFolder folder;
    TestWorld world;
    const Files::Path file = folder.Path() / "preferences.json";
    Files::WriteText(file, "");
    std::filesystem::resize_file(file, 1ull << 40);
    Preferences::SetInt("a", 1);
    Preferences::Save();
    EXPECT_EQ(std::filesystem::file_size(folder.Path() / "preferences.bkp"), 1ull << 40);
    EXPECT_TRUE(Files::ReadText(file));
    EXPECT_EQ(world.ConsumeWarnings().size(), 1u);
}

TEST(Preferences, AFileThatCouldNotBeReadLosesNothing) {
    TemporaryDataFolder folder;
    TestWorld world;
    Files::WriteText(DataFolder() / "preferences.json", R"({"a":1,"b":1})");
    std::filesystem::create_symlink("loop", folder.Path() / "loop");
    setenv("XDG_DATA_HOME", (folder.Path() / "loop").c_str(), 1);  // nothing can be opened there
    EXPECT_EQ(Preferences::Int("a"), 0);
    Preferences::SetInt("b", 2);
    Preferences::Save();
    setenv("XDG_DATA_HOME", folder.Path().c_str(), 1);
    Preferences::Save();
    ResetProcessState();
    EXPECT_EQ(Preferences::Int("a"), 1);
    EXPECT_EQ(Preferences::Int("b"), 2);
    EXPECT_EQ(world.ConsumeWarnings().size(), 1u);
    setenv("XDG_DATA_HOME", (folder.Path() / "loop").c_str(), 1);
    EXPECT_NO_THROW(Preferences::Save()) << "whether it is still there cannot be told";
}

TEST(DeviceIdentifier, IsMadeOnceAndKept) {
    TemporaryDataFolder folder;
    TestWorld world;
    const std::string made = DeviceIdentifier();
    EXPECT_EQ(made.size(), 32u);
    EXPECT_EQ(made.find_first_not_of("0123456789abcdef"), std::string::npos);
    ResetProcessState();
    EXPECT_EQ(DeviceIdentifier(), made);
}

TEST(DeviceIdentifier, NothingIsSavedWithOneThatTheNextStartDoesNotFind) {
    TemporaryDataFolder folder;
    TestWorld world;
    Files::WriteText(folder.Path() / "device-id" / "no file", "");
    const std::string made = DeviceIdentifier();
    EXPECT_THROW(StoreDeviceIdentifier(), IoError);
    std::filesystem::remove_all(folder.Path() / "device-id");
    StoreDeviceIdentifier();
    ResetProcessState();
    EXPECT_EQ(DeviceIdentifier(), made);

    ResetProcessState();
    std::filesystem::remove(folder.Path() / "device-id.bkp");
    std::filesystem::rename(folder.Path() / "device-id", folder.Path() / "unreadable");
    std::filesystem::create_directory(folder.Path() / "device-id");
    EXPECT_NE(DeviceIdentifier(), made);
    std::filesystem::remove(folder.Path() / "device-id");
    std::filesystem::rename(folder.Path() / "unreadable", folder.Path() / "device-id");
    EXPECT_THROW(StoreDeviceIdentifier(), IoError) << "the player's saves need the other one";
    EXPECT_TRUE(Files::ReadText(folder.Path() / "device-id")->starts_with(made));
}

TEST(DeviceIdentifier, SurvivesWhatHappensToItsFiles) {
    TemporaryDataFolder folder;
    TestWorld world;
    const std::string made = DeviceIdentifier();
    const std::filesystem::path file = folder.Path() / "device-id", second = folder.Path() / "device-id.bkp";
    const auto kept = Files::ReadText(second);
    std::string slip = *kept;
    slip.back() = slip.back() == '0' ? '1' : '0';
    const Callback<void()> accidents[] = {
        [&] { Files::WriteText(file, "\n " + made + "\r\n"); },  // an older game, and an editor
        [&] { Files::WriteText(file, slip); },
        [&] { Files::WriteText(second, slip); },
        [&] { Files::WriteText(file, ""); },
        [&] { Files::WriteText(file, made.substr(0, 20)); },
        [&] { std::filesystem::remove(file); },
        [&] { std::filesystem::remove(second); },
        [&] { std::filesystem::create_symlink("/dev/zero", (std::filesystem::remove(file), file)); },
        [&] { std::filesystem::create_directories((std::filesystem::remove(file), file) / "no file"); },
    };
    for (const Callback<void()>& accident : accidents) {
        accident();
        ResetProcessState();
        EXPECT_EQ(DeviceIdentifier(), made);
        EXPECT_EQ(Files::ReadText(file), kept);
        EXPECT_EQ(Files::ReadText(second), kept);
    }
    std::filesystem::remove_all(folder.Path());  // while the game runs
    StoreDeviceIdentifier();
    EXPECT_EQ(Files::ReadText(file), kept);
    EXPECT_EQ(Files::ReadText(second), kept);

    Files::WriteText(file, std::string(32, 'a'));  // another device's counts, but the player may want his own back
    ResetProcessState();
    EXPECT_NE(DeviceIdentifier(), made);
    EXPECT_EQ(Files::ReadText(folder.Path() / "device-id.2.bkp"), kept);

    std::filesystem::remove(second);
    Files::WriteText(file, slip);  // a person may still see what it was
    ResetProcessState();
    EXPECT_NE(DeviceIdentifier(), made);
    EXPECT_EQ(Files::ReadText(folder.Path() / "device-id.3.bkp"), slip);
    EXPECT_TRUE(world.ConsumeWarnings().empty());
}

TEST(DataFolder, OneLineSaysThatNothingCanBeSaved) {
    TemporaryDataFolder folder;
    TestWorld world;
    Files::WriteText(folder.Path() / "file", "");
    setenv("XDG_DATA_HOME", (folder.Path() / "file").c_str(), 1);  // no folder can be made there
    EXPECT_EQ(DeviceIdentifier().size(), 32u);
    Preferences::SetInt("a", 1);
    Preferences::Save();
    Preferences::Save();
    EXPECT_EQ(Preferences::Int("a"), 1);
    const std::vector<std::string> faults = world.ConsumeWarnings();
    ASSERT_EQ(faults.size(), 1u);
    EXPECT_TRUE(faults[0].starts_with("Progress cannot be saved: ")) << faults[0];
    EXPECT_EQ(PersistentSavingError(0), "") << "the preferences are no progress";

    for (const char* file : {"a.dat", "b.dat"}) StopSaving(IoError(file));
    LogSavingError(IoError("a.dat"));
    EXPECT_EQ(world.ConsumeWarnings(), std::vector<std::string>{"Progress cannot be saved: a.dat"}) << "that is more than the preferences";
    EXPECT_EQ(WhySavingStopped(), "a.dat");
    EXPECT_EQ(PersistentSavingError(10), "a.dat");
}

}  // namespace
}  // namespace Engine
