#include <gtest/gtest.h>
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include <fstream>
#include <random>

#include "BuildSettings.h"
#include "engine/platform/Application.h"
#include "engine/platform/Files.h"
#include "engine/scene/SceneObject.h"
#include "framework/core/AGame.h"
#include "framework/saving/DataStorage.h"
#include "framework/saving/game/AppDataSO.h"
#include "framework/saving/game/SaveData.h"
#include "framework/saving/game/WorldProgressSO.h"
#include "game/items/model/ItemsDataSO.h"
#include "tests/support/SampleProgress.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Orvik::Saving;
using Kelmar::Data::SaveData;
using Kelmar::Data::WorldProgressSO;

namespace {

using ProgressFile = JsonDataStorage<WorldProgressSO>;
using AppDataFile = JsonDataStorage<Kelmar::Data::AppDataSO>;
using ItemsFile = JsonDataStorage<Kelmar::Data::ItemsDataSO>;

// Changes three save files in every frame, and saves them at different moments. Writes a byte to the pipe after the first frame.
[[noreturn]] void PlayUntilKilled(int firstFramePipe) {
    TestWorld world;
    SceneObject::Make("Game").Add<Orvik::Core::DefaultGame>();
    for (SaveData::Storage* storage : {&SaveData::AppDataDS(), &SaveData::WorldProgressDS(), &SaveData::ItemsDataDS()}) storage->Load();
    WorldProgressSO& progress = SaveData::WorldProgress();
    FillSampleProgress(progress, 30);

    bool isFirstFrameReported = false;
    for (int run = progress.RunsStartedCount() + 1;; ++run) {
        progress.SetRunsStartedCount(run);
        SaveData::AppData().SetInterstitialsShownCount(run);
        SaveData::ItemsData().SetVendorOfferSlotLevel("slot", run);
        if (run % 3 == 0) SaveData::ItemsDataDS().SetDirty(Dirty::DirtyFlag::Immediate);

        progress.MainFlowProgress().SetMaxVisitedLevelIndex(run);
        progress.SetCurrentRunIndex(run);
        if (run % 2 == 0) Application::SignalPaused().Dispatch(true);

        SaveData::AppData().SetAppOpenCount(run);
        world.RunFrame();
        if (!isFirstFrameReported) isFirstFrameReported = write(firstFramePipe, "", 1) == 1;
    }
}

TEST(SavesEndure, FilesStayConsistentWhenTheProgramIsKilledAtAnyMoment) {
    const TemporaryDataFolder folder;
    std::mt19937 random(std::random_device{}());
    for (int i = 0; i < 40; ++i) {
        int pipeEnds[2];
        ASSERT_EQ(pipe(pipeEnds), 0);
        const pid_t player = fork();
        if (player == 0) PlayUntilKilled(pipeEnds[1]);

        char firstFrameByte = 0;
        ASSERT_EQ(read(pipeEnds[0], &firstFrameByte, 1), 1);
        const unsigned maxMicroseconds = 4000;
        usleep(random() % maxMicroseconds);
        kill(player, SIGKILL);
        waitpid(player, nullptr, 0);
        close(pipeEnds[0]);
        close(pipeEnds[1]);

        TestWorld world;
        const ProgressFile progress("worldProgress", BuildSettings::WorldProgressKeyPiece, true);
        const AppDataFile appData("appdata", BuildSettings::AppDataKeyPiece, true);
        const ItemsFile items("itemsData", BuildSettings::ItemsKeyPiece, true);
        EXPECT_TRUE(progress.FileDecrypted() && appData.FileDecrypted() && items.FileDecrypted());
        EXPECT_TRUE(world.ConsumeWarnings().empty());
        const int run = progress.Data().RunsStartedCount();
        EXPECT_GT(run, 123);
        EXPECT_EQ(progress.Data().CurrentRunIndex(), run);
        EXPECT_EQ(progress.Data().MainFlowProgress().MaxVisitedLevelIndex(), run);
        EXPECT_LE(std::abs(appData.Data().AppOpenCount() - run), 1) << "the files may differ by one frame at most";
        EXPECT_LE(std::abs(items.Data().GetVendorOfferSlotLevel("slot") - run), 1);
        if (HasFailure()) return;
    }
}

// Returns the position of the first comma or closing brace that is not inside the JSON value.
std::size_t FindValueEnd(const std::string& json, std::size_t valueStart) {
    std::size_t position = valueStart;
    for (int depth = 0; position < json.size(); ++position) {
        const char character = json[position];
        const bool isDelimiter = character == ',' || character == '}';
        if (depth <= 0 && isDelimiter) break;
        if (character == '{' || character == '[') ++depth;
        if (character == '}' || character == ']') --depth;
    }
    return position;
}

// Replaces a random value in a JSON text.
std::string ReplaceRandomValue(const std::string& json, std::mt19937& random) {
    static const char* const replacements[] = {"null",
                                               "true",
                                               "\"x\"",
                                               "-1",
                                               "2147483647",
                                               "99999999999999999999",
                                               "1e999",
                                               "[]",
                                               "{}",
                                               "[[{\"a\":1}]]",
                                               "{\"$type\":\"gone\"}",
                                               "{\"$type\":\"NormalLvl\"}"};
    // Choose the value after a random colon.
    std::size_t colon = json.find(':', random() % json.size());
    if (colon == json.npos) colon = json.find(':');
    const std::size_t valueStart = colon + 1;
    const std::size_t valueEnd = FindValueEnd(json, valueStart);

    const char* replacement = replacements[random() % std::size(replacements)];
    return json.substr(0, valueStart) + replacement + json.substr(valueEnd);
}

TEST(SavesEndure, TheIntactPartOfADamagedFileIsLoaded) {
    const TemporaryDataFolder folder;
    TestWorld world;
    std::mt19937 random(20);
    const auto flipRandomBit = [&](std::string text) {
        text[random() % text.size()] ^= static_cast<char>(1 << random() % 7);
        return text;
    };
    const auto truncate = [&](const std::string& text) { return text.substr(0, 1 + random() % (text.size() - 1)); };

    std::string json;
    {
        const ProgressFile intact("whole", "", false);
        intact.Data().OnLoaded();
        FillSampleProgress(intact.Data(), 6);
        json = intact.ExternalSaveData(true, false);
    }
    const std::string_view runIndex = "\"run\":7,";
    const std::size_t runIndexEnd = json.find(runIndex) + runIndex.size();
    const Crypt crypt("piece");
    const std::string encrypted = crypt.Encrypt(json), encryptedWithOtherKey = Crypt("peice").Encrypt(json);
    const auto file = ADataStorage::GetFilePath("damaged", "dat"), firstBackup = ADataStorage::GetFilePath("damaged", "bkp");

    enum Damage { TruncatedFile, TruncatedJson, OtherKey, FlippedBitInFile, FlippedBitInJson, ReplacedValue, DamageCount };
    int incompleteLoads = 0;
    testing::internal::CaptureStderr();  // hides the log messages about damaged files
    for (int i = 0; i < 500 && !HasFailure(); ++i) {
        const int damage = i % DamageCount;
        SCOPED_TRACE("damage " + std::to_string(damage) + ", round " + std::to_string(i));
        const std::string truncatedJson = truncate(json);
        const auto makeDamagedText = [&] {
            switch (damage) {
                case TruncatedFile:
                    return truncate(encrypted);
                case TruncatedJson:
                    return crypt.Encrypt(truncatedJson);
                case OtherKey:
                    return encryptedWithOtherKey;
                case FlippedBitInFile:
                    return flipRandomBit(encrypted);
                case FlippedBitInJson:
                    return crypt.Encrypt(flipRandomBit(json));
                default:
                    return crypt.Encrypt(ReplaceRandomValue(json, random));
            }
        };
        const std::string damagedText = makeDamagedText();
        const bool mayBeHarmless = damage >= FlippedBitInFile;  // e.g. a changed digit is still a valid number

        world.ConsumeWarnings();
        ProgressFile storage("damaged", "piece", false);
        std::ofstream(file) << damagedText;
        const bool hasOlderBackup = i % 5 >= 3;
        if (hasOlderBackup) std::ofstream(firstBackup) << "older";
        storage.Load();

        const std::vector<std::string> warnings = world.ConsumeWarnings();
        const bool isComplete = warnings.empty();
        EXPECT_TRUE(isComplete || warnings.back().starts_with("The save file 'damaged.dat' ")) << warnings.back();
        EXPECT_EQ(Files::ReadText(file), damagedText);
        const auto newBackup = hasOlderBackup ? ADataStorage::GetFilePath("damaged.2", "bkp") : firstBackup;
        EXPECT_EQ(Files::ReadText(newBackup).value_or("none"), isComplete ? "none" : damagedText);
        EXPECT_TRUE(!hasOlderBackup || Files::ReadText(firstBackup) == "older");
        Files::Delete(newBackup);
        Files::Delete(firstBackup);
        EXPECT_TRUE(!isComplete || mayBeHarmless);
        const bool containsRunIndex = damage == TruncatedJson && truncatedJson.size() >= runIndexEnd;
        EXPECT_TRUE(storage.Data().CurrentRunIndex() == (containsRunIndex ? 7 : 0) || mayBeHarmless);

        const std::string nextSave = storage.ExternalSaveData(true, false);
        ProgressFile reloaded("again", "", false);
        EXPECT_TRUE(reloaded.ExternalLoadData(nextSave, true, true)) << "the next save must be intact again";
        EXPECT_EQ(reloaded.ExternalSaveData(true, false), nextSave);
        if (!isComplete) ++incompleteLoads;
    }
    testing::internal::GetCapturedStderr();
    EXPECT_GT(incompleteLoads, 250);
}

}  // namespace
