#include <gtest/gtest.h>

#include <algorithm>
#include <map>

#include "engine/audio/AudioManager.h"
#include "engine/core/Time.h"
#include "engine/scene/Loop.h"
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

}  // namespace
