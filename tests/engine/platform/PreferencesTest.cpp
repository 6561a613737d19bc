#include "engine/platform/Preferences.h"

#include <gtest/gtest.h>

#include <cstdlib>

#include "engine/core/Error.h"
#include "engine/core/Resettable.h"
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

    ResetStaticState();
    EXPECT_EQ(Preferences::Int("TargetFPS"), 30);
    EXPECT_EQ(Preferences::Text("Mail"), "a@b.c");
    const Files::Path file = DataFolder() / "preferences.json";
    const std::optional<std::string> text = Files::ReadText(file);
    Files::WriteText(file, "untouched");
    Preferences::SetInt("TargetFPS", 30);
    Preferences::Save();
    EXPECT_EQ(Files::ReadText(file), "untouched") << "the file is only written if a preference has changed";
    std::filesystem::remove_all(folder.Path());
    Preferences::Save();
    EXPECT_EQ(Files::ReadText(file), text) << "the file is written again if it was deleted while the game runs";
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

TEST(Preferences, AFileThatCannotBeReadIsBackedUp) {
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

TEST(Preferences, IfTheFileIsTemporarilyUnreadableNothingIsLost) {
    TemporaryDataFolder folder;
    TestWorld world;
    Files::WriteText(DataFolder() / "preferences.json", R"({"a":1,"b":1})");
    std::filesystem::create_symlink("loop", folder.Path() / "loop");
    setenv("XDG_DATA_HOME", (folder.Path() / "loop").c_str(), 1);  // a link to itself, in which no file can be opened
    EXPECT_EQ(Preferences::Int("a"), 0);
    Preferences::SetInt("b", 2);
    Preferences::Save();
    setenv("XDG_DATA_HOME", folder.Path().c_str(), 1);
    Preferences::Save();
    ResetStaticState();
    EXPECT_EQ(Preferences::Int("a"), 1);
    EXPECT_EQ(Preferences::Int("b"), 2);
    EXPECT_EQ(world.ConsumeWarnings().size(), 1u);
    setenv("XDG_DATA_HOME", (folder.Path() / "loop").c_str(), 1);
    EXPECT_NO_THROW(Preferences::Save()) << "although it is unknown whether the file still exists";
}

TEST(DeviceIdentifier, IsCreatedAtTheFirstStartAndKept) {
    TemporaryDataFolder folder;
    TestWorld world;
    const std::string identifier = DeviceIdentifier();
    EXPECT_EQ(identifier.size(), 32u);
    EXPECT_EQ(identifier.find_first_not_of("0123456789abcdef"), std::string::npos);
    ResetStaticState();
    EXPECT_EQ(DeviceIdentifier(), identifier);
}

TEST(DeviceIdentifier, SavingIsRefusedIfTheNextStartWouldNotFindTheIdentifier) {
    TemporaryDataFolder folder;
    TestWorld world;
    Files::WriteText(folder.Path() / "device-id" / "no file", "");
    const std::string identifier = DeviceIdentifier();
    EXPECT_THROW(StoreDeviceIdentifier(), IoError);
    std::filesystem::remove_all(folder.Path() / "device-id");
    StoreDeviceIdentifier();
    ResetStaticState();
    EXPECT_EQ(DeviceIdentifier(), identifier);

    ResetStaticState();
    std::filesystem::remove(folder.Path() / "device-id.bkp");
    std::filesystem::rename(folder.Path() / "device-id", folder.Path() / "unreadable");
    std::filesystem::create_directory(folder.Path() / "device-id");
    EXPECT_NE(DeviceIdentifier(), identifier);
    std::filesystem::remove(folder.Path() / "device-id");
    std::filesystem::rename(folder.Path() / "unreadable", folder.Path() / "device-id");
    EXPECT_THROW(StoreDeviceIdentifier(), IoError) << "the player's saves are encrypted with the identifier in the file";
    EXPECT_TRUE(Files::ReadText(folder.Path() / "device-id")->starts_with(identifier));
}

TEST(DeviceIdentifier, IsRestoredAfterOneOfItsFilesIsDamaged) {
    TemporaryDataFolder folder;
    TestWorld world;
    const std::string identifier = DeviceIdentifier();
    const std::filesystem::path file = folder.Path() / "device-id", secondFile = folder.Path() / "device-id.bkp";
    const auto originalText = Files::ReadText(secondFile);
    std::string textWithWrongDigit = *originalText;
    char& lastDigit = textWithWrongDigit.back();
    lastDigit = lastDigit == '0' ? '1' : '0';
    const Callback<void()> damages[] = {
        [&] { Files::WriteText(file, "\n " + identifier + "\r\n"); },  // the identifier between spaces and line breaks
        [&] { Files::WriteText(file, textWithWrongDigit); },
        [&] { Files::WriteText(secondFile, textWithWrongDigit); },
        [&] { Files::WriteText(file, ""); },
        [&] { Files::WriteText(file, identifier.substr(0, 20)); },
        [&] { std::filesystem::remove(file); },
        [&] { std::filesystem::remove(secondFile); },
        [&] {
            std::filesystem::remove(file);
            std::filesystem::create_symlink("/dev/zero", file);
        },
        [&] {
            std::filesystem::remove(file);
            std::filesystem::create_directories(file / "no file");
        },
    };
    for (const Callback<void()>& damageFile : damages) {
        damageFile();
        ResetStaticState();
        EXPECT_EQ(DeviceIdentifier(), identifier);
        EXPECT_EQ(Files::ReadText(file), originalText);
        EXPECT_EQ(Files::ReadText(secondFile), originalText);
    }
    std::filesystem::remove_all(folder.Path());  // while the game runs
    StoreDeviceIdentifier();
    EXPECT_EQ(Files::ReadText(file), originalText);
    EXPECT_EQ(Files::ReadText(secondFile), originalText);

    // The player has copied the identifier of another device. It is used, and the previous one is backed up.
    Files::WriteText(file, std::string(32, 'a'));
    ResetStaticState();
    EXPECT_NE(DeviceIdentifier(), identifier);
    EXPECT_EQ(Files::ReadText(folder.Path() / "device-id.2.bkp"), originalText);

    // Both files are unusable, so a new identifier is created. The damaged text is backed up.
    std::filesystem::remove(secondFile);
    Files::WriteText(file, textWithWrongDigit);
    ResetStaticState();
    EXPECT_NE(DeviceIdentifier(), identifier);
    EXPECT_EQ(Files::ReadText(folder.Path() / "device-id.3.bkp"), textWithWrongDigit);
    EXPECT_TRUE(world.ConsumeWarnings().empty());
}

TEST(DataFolder, LogsOnceThatNothingCanBeSaved) {
    TemporaryDataFolder folder;
    TestWorld world;
    Files::WriteText(folder.Path() / "file", "");
    setenv("XDG_DATA_HOME", (folder.Path() / "file").c_str(), 1);  // a file, in which no folder can be created
    EXPECT_EQ(DeviceIdentifier().size(), 32u);
    Preferences::SetInt("a", 1);
    Preferences::Save();
    Preferences::Save();
    EXPECT_EQ(Preferences::Int("a"), 1);
    const std::vector<std::string> warnings = world.ConsumeWarnings();
    ASSERT_EQ(warnings.size(), 1u);
    EXPECT_TRUE(warnings[0].starts_with("Progress cannot be saved: ")) << warnings[0];
    EXPECT_EQ(PersistentSavingError(0), "") << "preferences do not count as progress";

    for (const char* file : {"a.dat", "b.dat"}) StopSaving(IoError(file));
    LogSavingError(IoError("a.dat"));
    EXPECT_EQ(world.ConsumeWarnings(), std::vector<std::string>{"Progress cannot be saved: a.dat"})
        << "logged again, because progress is lost and not only preferences";
    EXPECT_EQ(WhySavingStopped(), "a.dat");
    EXPECT_EQ(PersistentSavingError(10), "a.dat");
}

}  // namespace
}  // namespace Engine
