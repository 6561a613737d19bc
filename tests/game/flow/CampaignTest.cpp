#include <gtest/gtest.h>
#include <malloc.h>

#include <algorithm>
#include <map>

#include "engine/audio/AudioManager.h"
#include "engine/core/RoutineRun.h"
#include "engine/core/Time.h"
#include "engine/scene/Loop.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "framework/core/EventAggregator.h"
#include "framework/core/game/KelmarGame.h"
#include "framework/saving/game/SaveData.h"
#include "framework/saving/game/WorldProgressSO.h"
#include "framework/view/screen/ScreenManager.h"
#include "framework/view/window/WindowManager.h"
#include "tests/support/Consent.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/support/TestWorld.h"
#include "tests/support/Thumb.h"

using namespace Engine;
using Kelmar::KelmarGame;

namespace {

// The whole game, played from its first start on by somebody who visits the collection between levels.
struct CampaignTest : testing::Test {
    CampaignTest() {
        AgreeToEverything();
        Loop::Start("Scenes/Start");
        EXPECT_TRUE(World.StepUntil([] { return IsIn("Level"); }, 0.001));
    }
    static bool IsIn(const std::string& screen) {
        const auto* screens = KelmarGame::ScreenMgr();
        return screens && !screens->IsChanging() && screens->CurrentScreenID() == screen;
    }
    static int Level() { return Kelmar::Data::SaveData::WorldProgress().MainFlowProgress().CurrentLevelIndex(); }
    void Visit(const std::string& screen) {
        KelmarGame::ScreenMgr()->ChangeScreen(screen);
        ASSERT_TRUE(World.StepUntil([&] { return IsIn(screen); }));
        World.Step(0.5);
    }
    template <class Each> void PlayLevels(int count, Each afterFrame) {
        for (const int last = Level() + count; Level() < last;) {
            const int level = Level();
            const double limit = Time::UnscaledNow() + 120;
            while (Level() == level) {
                ASSERT_LT(Time::UnscaledNow(), limit) << "nobody gets past level " << level;
                World.Frame();
                Player.PlayOn(Time::UnscaledNow());
                afterFrame();
            }
            while (!KelmarGame::WindowMgr()->OpenedWindows().empty()) World.Frame(), Player.PlayOn(Time::UnscaledNow());
        }
    }

    TemporaryDataFolder Saves;
    TestWorld World{TestWorld::Content::Shipped};
    Thumb Player;
};

TEST_F(CampaignTest, OnePieceOfMusicPlaysAtATimeAndNoSoundRepeatsForEver) {
    std::map<std::string, double> lastSilent;
    const auto listen = [&] {
        const std::vector<std::string> playing = AudioManager::Playing();
        const auto heard = [&](const char* group) { return std::count(playing.begin(), playing.end(), group); };
        ASSERT_LE(heard("game") + heard("boss"), 1);
        for (const std::string& group : playing)
            if (group != "game" && group != "boss") lastSilent.try_emplace(group, Time::UnscaledNow());
        for (auto each = lastSilent.begin(); each != lastSilent.end();) {
            ASSERT_LT(Time::UnscaledNow() - each->second, 20) << each->first;
            each = heard(each->first.c_str()) == 0 ? lastSilent.erase(each) : std::next(each);
        }
    };
    for (int visits = 0; visits < 4; ++visits) {
        PlayLevels(2, listen);
        Visit("Outfits");
        listen();
        Visit("Level");
        listen();
        EXPECT_FALSE(AudioManager::Playing().empty());
    }
}

struct Left {  // behind after some play, in the collection, where everything rests
    std::size_t Objects = 0, Heap = 0;
    int Handlers = 0;
    long Routines = 0;
};
Left CountWhatIsLeft() {
    Left left{
        .Heap = mallinfo2().uordblks, .Handlers = KelmarGame::EventAggregator().GetNumberOfHandlers(), .Routines = Routines::Count()};
    for (const auto& scene : Scenes::Loaded())
        for (const auto& root : scene->Roots()) {
            std::vector<Transform*> all;
            root->GetBelow(all, true);
            left.Objects += all.size();
        }
    return left;
}

TEST_F(CampaignTest, FortyLevelsLeaveNothingBehind) {
    const auto playFive = [&] {
        PlayLevels(5, [] {});
        for (const char* screen : {"Outfits", "Weapons", "Colors"}) Visit(screen);
        World.Step(5);
        EXPECT_EQ(AudioManager::Playing().size(), 1u) << "only music";
        const Left left = CountWhatIsLeft();
        Visit("Level");
        return left;
    };
    playFive();
    const Left early = playFive();  // the first boss, dealer and missions have been there, and their windows are kept
    Left late;
    for (int i = 0; i < 8; ++i) late = playFive();
    EXPECT_LT(late.Objects, early.Objects + 8) << "something stays behind each time";
    EXPECT_LE(late.Handlers, early.Handlers);
    EXPECT_LE(late.Routines, early.Routines);
    EXPECT_LT(late.Heap, early.Heap + 2'000'000);
}

}  // namespace
