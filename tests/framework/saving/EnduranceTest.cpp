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

// A player whose three files change in every frame, at other times of it; it says through the pipe when the first frame is over.
[[noreturn]] void PlayUntilKilled(int pipe) {
    TestWorld world;
    SceneObject::Make("Game").Add<Orvik::Core::DefaultGame>();
    for (SaveData::Storage* storage : {&SaveData::AppDataDS(), &SaveData::WorldProgressDS(), &SaveData::ItemsDataDS()}) storage->Load();
    WorldProgressSO& progress = SaveData::WorldProgress();
    FillSampleProgress(progress, 30);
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
        if (pipe >= 0 && write(pipe, "", 1) == 1) pipe = -1;
    }
}

TEST(SavesEndure, TheProgramMayBeKilledAtAnyMoment) {
    const TemporaryDataFolder folder;
    std::mt19937 random(std::random_device{}());
    for (int i = 0; i < 40; ++i) {
        int ends[2];
        ASSERT_EQ(pipe(ends), 0);
        const pid_t player = fork();
        if (player == 0) PlayUntilKilled(ends[1]);
        char first = 0;
        ASSERT_EQ(read(ends[0], &first, 1), 1);
        usleep(random() % 4000);
        kill(player, SIGKILL);
        waitpid(player, nullptr, 0);
        close(ends[0]);
        close(ends[1]);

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
        EXPECT_LE(std::abs(appData.Data().AppOpenCount() - run), 1) << "no frame was left out";
        EXPECT_LE(std::abs(items.Data().GetVendorOfferSlotLevel("slot") - run), 1);
        if (HasFailure()) return;
    }
}

// Puts something else in the place of one value.
std::string WithAnotherValue(const std::string& json, std::mt19937& random) {
    static const char* const others[] = {"null",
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
    std::size_t start = json.find(':', random() % json.size());
    if (start == json.npos) start = json.find(':');
    std::size_t end = ++start;
    for (int depth = 0; end < json.size() && (depth > 0 || (json[end] != ',' && json[end] != '}')); ++end) {
        depth += json[end] == '{' || json[end] == '[';
        depth -= json[end] == '}' || json[end] == ']';
    }
    return json.substr(0, start) + others[random() % std::size(others)] + json.substr(end);
}

TEST(SavesEndure, DamagedFilesGiveTheIntactPart) {
    const TemporaryDataFolder folder;
    TestWorld world;
    std::mt19937 random(20);
    const auto flipped = [&](std::string text) {
        text[random() % text.size()] ^= static_cast<char>(1 << random() % 7);
        return text;
    };
    const auto cut = [&](const std::string& text) { return text.substr(0, 1 + random() % (text.size() - 1)); };

    std::string json;
    {
        const ProgressFile whole("whole", "", false);
        whole.Data().OnLoaded();
        FillSampleProgress(whole.Data(), 6);
        json = whole.ExternalSaveData(true, false);
    }
    const std::string_view runIndex = "\"run\":7,";
    const std::size_t runIndexEnd = json.find(runIndex) + runIndex.size();
    const Crypt crypt("piece");
    const std::string enciphered = crypt.Encrypt(json), foreign = Crypt("peice").Encrypt(json);
    const auto file = ADataStorage::GetFilePath("damaged", "dat"), older = ADataStorage::GetFilePath("damaged", "bkp");
    int broken = 0;
    testing::internal::CaptureStderr();  // thousands of lines about damage
    for (int i = 0; i < 500 && !HasFailure(); ++i) {
        const int kind = i % 6;
        SCOPED_TRACE("damage of kind " + std::to_string(kind) + ", number " + std::to_string(i));
        const std::string cutJson = cut(json);
        const std::string damaged = kind == 0   ? cut(enciphered)
                                    : kind == 1 ? crypt.Encrypt(cutJson)
                                    : kind == 2 ? foreign
                                    : kind == 3 ? flipped(enciphered)
                                    : kind == 4 ? crypt.Encrypt(flipped(json))
                                                : crypt.Encrypt(WithAnotherValue(json, random));
        world.ConsumeWarnings();
        ProgressFile storage("damaged", "piece", false);
        std::ofstream(file) << damaged;
        const bool isFirst = i % 5 < 3;  // else there was another damage before
        if (!isFirst) std::ofstream(older) << "older";
        storage.Load();
        const std::vector<std::string> faults = world.ConsumeWarnings();
        const bool isWhole = faults.empty();
        EXPECT_TRUE(isWhole || faults.back().starts_with("The save file 'damaged.dat' ")) << faults.back();
        EXPECT_EQ(Files::ReadText(file), damaged);
        const auto backup = isFirst ? older : ADataStorage::GetFilePath("damaged.2", "bkp");
        EXPECT_EQ(Files::ReadText(backup).value_or("none"), isWhole ? "none" : damaged);
        EXPECT_TRUE(isFirst || Files::ReadText(older) == "older");
        Files::Delete(backup);
        Files::Delete(older);
        EXPECT_TRUE(!isWhole || kind >= 3);
        const int runRead = kind == 1 && cutJson.size() >= runIndexEnd ? 7 : 0;
        EXPECT_TRUE(storage.Data().CurrentRunIndex() == runRead || kind >= 3);

        const std::string next = storage.ExternalSaveData(true, false);  // what the next save holds is whole again
        ProgressFile again("again", "", false);
        EXPECT_TRUE(again.ExternalLoadData(next, true, true));
        EXPECT_EQ(again.ExternalSaveData(true, false), next);
        broken += !isWhole;
    }
    testing::internal::GetCapturedStderr();
    EXPECT_GT(broken, 250);
}

}  // namespace
