#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <map>
#include <set>

#include "engine/audio/AudioManager.h"
#include "engine/content/Content.h"
#include "engine/core/Random.h"
#include "engine/core/RoutineRun.h"
#include "engine/core/Time.h"
#include "engine/platform/AdMediation.h"
#include "engine/platform/Application.h"
#include "engine/platform/ApplicationState.h"
#include "engine/platform/Device.h"
#include "engine/scene/Loop.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "engine/ui/Controls.h"
#include "framework/core/EventAggregator.h"
#include "framework/core/game/KelmarGame.h"
#include "framework/saving/SavingManager.h"
#include "framework/saving/game/SaveData.h"
#include "framework/saving/game/WorldProgressSO.h"
#include "framework/ui/states/MultiStateBehaviour.h"
#include "framework/view/screen/ScreenManager.h"
#include "framework/view/window/WindowButtons.h"
#include "framework/view/window/WindowManager.h"
#include "game/flow/GameWorldSkin.h"
#include "game/flow/LevelIdentifiers.h"
#include "game/flow/flows/GameProgressManager.h"
#include "game/flow/manager/GameplayManager.h"
#include "game/flow/states/GameState.h"
#include "game/items/kinds/OutfitDefinition.h"
#include "game/items/model/ItemsManager.h"
#include "game/items/offers/LimitedOffers.h"
#include "game/items/rewards/GlobalRewardClaimer.h"
#include "game/items/rewards/OutfitUnlocking.h"
#include "game/meta/kit/slides/SlideIn.h"
#include "game/playback/characters/BossCharacterController.h"
#include "services/ads/Ads.h"
#include "tests/support/Allocations.h"
#include "tests/support/Consent.h"
#include "tests/support/TapBot.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Orvik::View::Window;
using Kelmar::KelmarGame;
using Kelmar::Gameplay::GameState;
using Orvik::Core::AGame;

namespace {

// The whole game, played from its first start on by somebody who visits the collection between levels.
struct CampaignTest : testing::Test {
    CampaignTest() {
        GrantAllConsents();
        Loop::Start("Scenes/Start");
        EXPECT_TRUE(World.RunUntil([] { return IsIn("Level"); }, 0.001));
    }
    static bool IsIn(const std::string& screen) {
        const auto* screens = KelmarGame::ScreenMgr();
        return screens && !screens->IsChanging() && screens->CurrentScreenID() == screen;
    }
    static int Level() { return Kelmar::Data::SaveData::WorldProgress().MainFlowProgress().CurrentLevelIndex(); }
    static bool IsOnTop(const char* window) {
        const auto& windows = KelmarGame::WindowMgr()->OpenedWindows();
        return !windows.empty() && windows.back()->WindowDefinition()->ID == window;
    }
    void Visit(const std::string& screen) {
        KelmarGame::ScreenMgr()->ChangeScreen(screen);
        ASSERT_TRUE(World.RunUntil([&] { return IsIn(screen); }));
        World.RunFor(0.5);
    }
    void Watch(double seconds) {  // adverts go on, too
        for (; seconds > 0; seconds -= 1 / 60.0) {
            AdMediation::Current().Step(1 / 60.0);
            World.RunFrame();
        }
    }
    void GetReady() {  // taps away what comes up by itself
        for (int calm = 0; calm < 3; calm = TapBot::TryDismissTopmost() ? 0 : calm + 1) Watch(1);
    }
    void FillMenu() {  // its buttons come with the first levels
        while (Level() < 5) AGame::RequiredService<Kelmar::Gameplay::GameplayManager>().SkipLevel(), Watch(1 / 60.0);
    }
    void LoseLevel() {  // nobody fires
        for (int taps = 0; !IsOnTop("LevelFail"); ++taps) {
            ASSERT_LT(taps, 60);
            TapBot::TapToContinue();
            for (int frame = 0; frame < 60 && !IsOnTop("LevelFail"); ++frame) World.RunFrame();
        }
        World.RunFor(1);
    }
    void SeeAllWindowsOnce() {  // they and an advert are kept, as are the pictures of things in them
        WindowManager& windows = *KelmarGame::WindowMgr();
        for (const auto& definition : Content::LoadAll<WindowDefinition>()) {
            const auto window = windows.OpenWindowOnRoot(definition);
            World.RunFor(0.5);
            if (window) windows.CloseWindowImmediately(window);
        }
        Watch(6);  // it loads in game time, which most windows stop
        EXPECT_TRUE(KelmarGame::Service<Orvik::Adverts::IAds>()->ShowInterstitialIfReady("LevelFail"));
        Watch(8);
        EXPECT_TRUE(TapBot::Tap("CloseAdvert"));
        Watch(1);
    }
    std::string Unsaved() {  // files that would lack something at the next start
        Application::SignalPaused().Dispatch(true);
        World.RunFrame();
        std::string files;
        for (const auto* each : Orvik::Saving::Dirty::SavingManager::Instance()->DataStorages()) {
            const auto& storage = dynamic_cast<const Orvik::Saving::AJsonDataStorage&>(*each);
            if (storage.DirectLoad() != storage.ExternalSaveData(true, false)) files += storage.SaveID() + " ";
        }
        Application::SignalPaused().Dispatch(false);
        return files;
    }
    template <class Each> void PlayLevels(int count, Each afterFrame) {
        for (const int last = Level() + count; Level() < last;) {
            const int level = Level();
            const double limit = Time::UnscaledNow() + 120;
            while (Level() == level) {
                ASSERT_LT(Time::UnscaledNow(), limit) << "nobody gets past level " << level;
                Watch(1 / 60.0);
                Player.AfterFrame(Time::UnscaledNow());
                afterFrame();
                for (const auto& window : KelmarGame::WindowMgr()->OpenedWindows()) Seen.insert(window->WindowDefinition()->ID);
            }
            while (!KelmarGame::WindowMgr()->OpenedWindows().empty()) Watch(1 / 60.0), Player.AfterFrame(Time::UnscaledNow());
        }
    }

    TemporaryDataFolder Saves;
    TestWorld World{TestWorld::Content::Shipped};
    TapBot Player;
    std::set<std::string> Seen;  // windows
};

TEST_F(CampaignTest, OnePieceOfMusicPlaysAtATimeAndNoSoundRepeatsForEver) {
    std::map<std::string, double> lastSilent;
    const auto listen = [&] {
        const std::vector<std::string> playing = AudioManager::PlayingGroups();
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
        EXPECT_FALSE(AudioManager::PlayingGroups().empty());
    }
}

TEST_F(CampaignTest, AWatchedVideoPaysAlsoBelowAnotherWindow) {
    const int level = Level();
    LoseLevel();
    Watch(2);  // until there is one
    ASSERT_TRUE(TapBot::Tap("Skip"));
    Watch(1);
    WindowManager& windows = *KelmarGame::WindowMgr();
    windows.OpenWindowOnRoot(Ref<WindowDefinition>(windows.GetWindowDefinitionFromID("Rate")));
    Watch(6);
    ASSERT_TRUE(TapBot::Tap("CloseAdvert"));
    Watch(1);
    EXPECT_TRUE(IsOnTop("Rate"));
    EXPECT_EQ(Level(), level + 1);
}

TEST_F(CampaignTest, AVideoThatEndsAfterTheLevelWasWonSkipsNoOther) {
    const int level = Level();
    LoseLevel();
    Watch(2);  // until there is one
    ASSERT_TRUE(TapBot::Tap("Skip"));
    AGame::RequiredService<Kelmar::Worlds::GameProgressManager>().Main().UnlockNextLevel();
    Watch(6);
    ASSERT_TRUE(TapBot::Tap("CloseAdvert"));
    Watch(1);
    EXPECT_EQ(Level(), level + 1);
}

TEST_F(CampaignTest, ASecondTapOnWhatClosesAWindowOpensNothingBelow) {
    FillMenu();
    GetReady();
    WindowManager& windows = *KelmarGame::WindowMgr();
    const auto tapOften = [&](const char* name) {
        const Vec2 lowerHalf = TapBot::ScreenPositionOf(*TapBot::Find(name)).value() - Vec2(0, Screen().Height * 0.02f);
        for (int taps = 0; taps < 4; ++taps, Watch(0.1)) TapBot::TapAt(lowerHalf);
        Watch(0.5);
        EXPECT_TRUE(windows.OpenedWindows().empty()) << name;
        EXPECT_NE(GameState::Current(), &GameState::Playing()) << name;
    };
    for (const auto& [window, cross] : std::map<std::string, const char*>{
             {"Quests", "CloseQuests"}, {"Rate", "CloseRating"}, {"Settings", "CloseSettings"}, {"LevelSuccess", "Next"}}) {
        windows.OpenWindowOnRoot(Ref<WindowDefinition>(windows.GetWindowDefinitionFromID(window)));
        Watch(1);
        tapOften(cross);
    }
    Watch(6);  // until there is an advert
    ASSERT_TRUE(KelmarGame::Service<Orvik::Adverts::IAds>()->ShowInterstitialIfReady("LevelFail"));
    Watch(4);
    tapOften("CloseAdvert");
    EXPECT_FALSE(TapBot::Find("CloseAdvert"));
}

TEST_F(CampaignTest, WhoStillTapsAsAWindowComesStartsNoVideo) {
    GetReady();
    WindowManager& windows = *KelmarGame::WindowMgr();
    const auto& adverts = *KelmarGame::Service<Orvik::Adverts::IAds>();
    for (const auto& [name, button] : std::map<std::string, std::string>{{"LevelSuccess", "Bonus"}, {"NewOutfit", "Claim"}}) {
        Watch(3);  // until there is one
        const auto window = windows.OpenWindowOnRoot(Ref<WindowDefinition>(windows.GetWindowDefinitionFromID(name)));
        for (int taps = 0; taps < 4; ++taps) {
            Watch(0.1);
            EXPECT_TRUE(TapBot::Tap(button)) << name;
        }
        Watch(0.3);
        EXPECT_FALSE(adverts.IsVideoPlaying()) << name;
        TapBot::Tap(button);
        Watch(0.1);
        EXPECT_TRUE(adverts.IsVideoPlaying()) << name;
        EXPECT_TRUE(TapBot::Tap("CloseAdvert"));
        Watch(0.5);
        windows.CloseWindowImmediately(window);
    }
}

TEST_F(CampaignTest, TheMenuTakesNoTapsOnceALevelIsPlayed) {
    FillMenu();
    const auto price = std::make_shared<Orvik::CurrencySystem::CurrencyAmountInt>("Coins", 200);
    AGame::RequiredService<Kelmar::Entities::LimitedOffers::LimitedOfferManager>().TryCreateOffer(price, false);  // has a button, too
    GetReady();
    const auto tapMenu = [] {
        std::vector<Button*> buttons;
        Scenes::FindAll(buttons);
        int tapped = 0;
        for (Button* each : buttons)
            tapped += each->GetSceneObject().FindUpwards<Kelmar::UI::SlideIn>() && TapBot::Tap(each->GetSceneObject());
        return tapped;
    };
    ASSERT_TRUE(TapBot::Tap("TapToPlay"));
    for (int frame = 1; frame <= 120; ++frame) {
        Watch(1 / 60.0);
        if (frame == 1) {
            EXPECT_EQ(tapMenu(), 6);
        } else if (frame == 10 || frame == 20 || frame == 30 || frame == 45) {
            tapMenu();
        }
        ASSERT_TRUE(KelmarGame::WindowMgr()->OpenedWindows().empty()) << frame;
        ASSERT_TRUE(IsIn("Level")) << frame;
        ASSERT_EQ(GameState::Current(), &GameState::Playing()) << frame;
    }
}

TEST_F(CampaignTest, EachButtonOfTheMenuOpensAnotherWindow) {
    FillMenu();
    GetReady();
    std::vector<Util::OpenWindowButton*> buttons;
    Scenes::FindAll(buttons);
    std::set<std::string> opened;
    for (const Util::OpenWindowButton* button : buttons) {
        if (!button->GetSceneObject().FindUpwards<Kelmar::UI::SlideIn>() || !TapBot::Tap(button->GetSceneObject())) continue;
        Watch(1);
        const auto& windows = KelmarGame::WindowMgr()->OpenedWindows();
        ASSERT_FALSE(windows.empty()) << button->Name();
        EXPECT_TRUE(opened.insert(windows.back()->WindowDefinition()->ID).second) << windows.back()->WindowDefinition()->ID;
        KelmarGame::WindowMgr()->CloseAllWindowsImmediately();
        Watch(0.1);
    }
    EXPECT_GT(opened.size(), 2u);
}

TEST_F(CampaignTest, NoFightOfTheFirstWorldsComesBackWithinThreeLevels) {
    auto& progress = AGame::RequiredService<Kelmar::Worlds::GameProgressManager>();
    std::map<std::string, int> lastSeen;
    for (int level = 1; level <= 22; ++level, progress.UnlockNextLevel(), progress.ProceedToNextLevel())
        for (const auto& section : progress.GetLevelInstance()->Sections) {
            const auto [seen, isNew] = lastSeen.try_emplace(section.SectionName, level);
            EXPECT_TRUE(isNew || level - seen->second > 3) << section.SectionName << " in the levels " << seen->second << " and " << level;
            seen->second = level;
        }
    EXPECT_GT(lastSeen.size(), 30u);
}

TEST_F(CampaignTest, NoRoomWithMoneyComesInTwoOfTheFirstBonusLevelsInARow) {
    auto& progress = AGame::RequiredService<Kelmar::Worlds::GameProgressManager>();
    std::set<std::string> before;
    int count = 0;
    for (int level = 1; level <= 44; ++level, progress.UnlockNextLevel(), progress.ProceedToNextLevel()) {
        std::set<std::string> rooms;
        for (const auto& section : progress.GetLevelInstance()->Sections)
            if (!section.DisallowCheckpointAfter) rooms.insert(section.SectionName);
        if (!dynamic_cast<Kelmar::Definitions::World::LevelTypeBonus*>(progress.GetLevelInstance()->Type.get())) continue;
        EXPECT_EQ(rooms.size(), 2u) << "one comes twice in level " << level;
        for (const std::string& room : rooms) EXPECT_FALSE(before.contains(room)) << room << " comes again in level " << level;
        before = rooms;
        ++count;
    }
    EXPECT_EQ(count, 5);
}

TEST_F(CampaignTest, ABonusLevelLooksTheSameAfterAVisitToTheCollection) {
    auto& progress = AGame::RequiredService<Kelmar::Worlds::GameProgressManager>();
    const auto isBonus = [&] {
        return dynamic_cast<Kelmar::Definitions::World::LevelTypeBonus*>(progress.GetLevelInstance()->Type.get()) != nullptr;
    };
    while (!isBonus()) progress.UnlockNextLevel();
    progress.ProceedToNextLevel();
    const auto skinAfterAVisit = [&] {
        Visit("Outfits");
        Visit("Level");
        return AGame::RequiredService<Kelmar::Gameplay::GameplayManager>().CurrentWorldSkin()->SkinName();
    };
    const std::string before = skinAfterAVisit();
    EXPECT_EQ(skinAfterAVisit(), before);
}

TEST_F(CampaignTest, TheSameBossWaitsAtEachTry) {
    using Kelmar::Items::Outfits::OutfitItem;
    for (OutfitItem* outfit : Kelmar::Items::_Common::ItemsCache<OutfitItem>::GetAllItems())
        if (outfit->IsBoss()) outfit->SetBossBeaten(true);  // from now on chance chooses
    FillMenu();
    std::set<std::string> bosses;
    for (int tries = 0; tries < 6; ++tries) {
        AGame::RequiredService<Kelmar::Gameplay::GameplayManager>().RestartLevelFromCheckpoint();
        World.RunFor(0.1);
        const auto* boss = Scenes::FindFirst<Kelmar::BossCharacterController>();
        ASSERT_TRUE(boss && boss->Outfit());
        bosses.insert(boss->Outfit()->Definition().Name());
    }
    EXPECT_EQ(bosses.size(), 1u);
}

TEST_F(CampaignTest, TheBackKeyLeavesTheCollection) {
    const auto pressBack = [&] {
        ApplicationState::Instance().IsBackKeyReleased = true;
        World.RunFrame();
        ApplicationState::Instance().IsBackKeyReleased = false;
        World.RunFor(0.5);
    };
    Visit("Colors");
    for (int tap = 0; tap < 2; ++tap) {  // tried on, then asked for
        EXPECT_TRUE(TapBot::Tap("Swatches/7"));
        World.RunFor(0.5);
    }
    for (const char* question : {"BuyPrompt", "LeavePrompt"}) {
        EXPECT_TRUE(TapBot::Find(question));
        pressBack();
        EXPECT_FALSE(TapBot::Find(question));
        pressBack();
    }
    EXPECT_TRUE(TapBot::Tap("Ways/Leave"));
    EXPECT_TRUE(World.RunUntil([] { return IsIn("Level"); }));
    Visit("Outfits");
    pressBack();
    EXPECT_TRUE(World.RunUntil([] { return IsIn("Level"); }));
}

TEST_F(CampaignTest, OnlyAWorldThatIsNewSaysItsName) {
    std::string openings;
    while (Level() < 21) {
        AGame::RequiredService<Kelmar::Gameplay::GameplayManager>().SkipLevel();
        Watch(1 / 60.0);
        if (TapBot::Find("WorldOpening/Page")) {
            openings += std::to_string(Level() + 1) + (TapBot::Find("WorldOpening/Name") ? "! " : " ");
            EXPECT_FALSE(TapBot::Find("TapToPlay/Band")) << "a tap would do nothing yet";
        }
        GetReady();
        std::vector<Orvik::StateControls::StateChange::MultiStatePresetBehaviour*> lights;
        Scenes::FindAll(lights);
        const auto isPresent = [](const auto* light) { return light->Name() == "Light" && light->CurrentState() == "Current"; };
        EXPECT_EQ(std::ranges::count_if(lights, isPresent), 1) << "of the levels of this world";
    }
    EXPECT_EQ(openings, "7! 12 13 14! 20 21 22 ") << "bonus levels wear another world's look";
}

TEST_F(CampaignTest, AWorldSaysItsNameAlsoWhenTheGameStartsInIt) {
    auto& flow = AGame::RequiredService<Kelmar::Worlds::GameProgressManager>().Main();
    while (Level() < 6) flow.UnlockNextLevel();
    flow.OnSaveDataLoaded();  // as if he had left once the boss was beaten
    for (const bool isNew : {true, false}) {
        Visit("Outfits");
        Visit("Level");
        EXPECT_EQ(TapBot::Find("WorldOpening/Name") != nullptr, isNew);
        GetReady();
    }
}

TEST_F(CampaignTest, AWorldSaysNoNameToWhoComesBackFromASecretLevel) {
    auto& progress = AGame::RequiredService<Kelmar::Worlds::GameProgressManager>();
    while (Level() < 8) AGame::RequiredService<Kelmar::Gameplay::GameplayManager>().SkipLevel(), Watch(1 / 60.0);
    GetReady();
    progress.ActivateGameFlow(Kelmar::Worlds::GameFlowID::Secret);
    Visit("Outfits");  // he takes another weapon along
    Visit("Level");
    GetReady();
    progress.ActivateGameFlow(Kelmar::Worlds::GameFlowID::Main);
    AGame::RequiredService<Kelmar::Gameplay::GameplayManager>().RestartLevelFromCheckpoint();
    Watch(1 / 60.0);
    EXPECT_TRUE(TapBot::Find("WorldOpening/Page"));
    EXPECT_FALSE(TapBot::Find("WorldOpening/Name"));
}

TEST_F(CampaignTest, AMissionLeadsIntoASecretLevelAndBackToWhereHeWas) {
    FillMenu();
    GetReady();
    const auto& progress = AGame::RequiredService<Kelmar::Worlds::GameProgressManager>();
    const auto isSecret = [&] { return progress.ActiveGameFlow()->GameFlowID() == Kelmar::Worlds::GameFlowID::Secret; };
    const int level = Level();
    KelmarGame::WindowMgr()->OpenWindowOnRoot(KelmarGame::WindowMgr()->GetWindowDefinitionFromID("Quests"));
    Kelmar::Rewards::SecretLevelReward::SecretLevelRewardInstance way;
    AGame::RequiredService<Kelmar::Rewards::IGlobalRewardClaimer>().TryClaim(&way, Kelmar::Rewards::RewardSource::DailyMission, {}, {});
    EXPECT_TRUE(isSecret());
    for (double left = 120; isSecret() && left > 0; left -= 1 / 60.0) Watch(1 / 60.0), Player.AfterFrame(Time::UnscaledNow());
    EXPECT_FALSE(isSecret());
    EXPECT_EQ(Level(), level);
}

TEST_F(CampaignTest, AnOutfitIsDueUntilThePlayerHasAnswered) {
    auto& outfits = AGame::RequiredService<Kelmar::OutfitUnlockingManager>();
    int answers = 0;
    outfits.OfferUnlockNewOutfitUnlockIfApplicable(std::make_shared<Kelmar::Level::Identification::LevelIdentifierDefault>(6, 0),
                                                   [&](bool) { ++answers; });
    Watch(1);
    ASSERT_TRUE(IsOnTop("NewOutfit"));
    EXPECT_TRUE(outfits.ShouldOfferOutfit(7));
    EXPECT_TRUE(TapBot::Tap("Decline"));
    Watch(1);
    EXPECT_FALSE(outfits.ShouldOfferOutfit(7));
    EXPECT_EQ(answers, 1);
}

TEST_F(CampaignTest, AVideoBringsTheNewOutfitAndHePutsItOn) {
    using namespace Kelmar::Items;
    const auto& wardrobe = AGame::RequiredService<_Common::AItemsManager<Outfits::OutfitDefinition>>();
    const auto before = wardrobe.ActiveItem();
    AGame::RequiredService<Kelmar::OutfitUnlockingManager>().OfferUnlockNewOutfitUnlockIfApplicable(
        std::make_shared<Kelmar::Level::Identification::LevelIdentifierDefault>(6, 0), {});
    Watch(3);  // until there is a video
    ASSERT_TRUE(TapBot::Tap("Claim"));
    Watch(6);
    ASSERT_TRUE(TapBot::Tap("CloseAdvert"));
    Watch(1);
    EXPECT_FALSE(IsOnTop("NewOutfit"));
    EXPECT_NE(wardrobe.ActiveItem(), before);
    EXPECT_TRUE(_Common::ItemsCache<Outfits::OutfitItem>::Find(wardrobe.ActiveItem())->IsOwned());
}

// A child has the telephone for four seconds, somebody who can play has it for twenty, and so on; the network comes and goes.
TEST_F(CampaignTest, WildTapsBreakNothing) {
    constexpr int Frames = 60, Turn = 24 * Frames;
    RandomGenerator random;
    random.Seed(7);
    for (int frame = 0; frame < 12 * Turn; ++frame) {
        Watch(1.0 / Frames);
        if (frame % Turn > 4 * Frames) {
            Player.AfterFrame(Time::UnscaledNow());
        } else if (random.Range(0, 6) == 0) {
            TapBot::TapRandomly(random);
            ApplicationState::Instance().IsBackKeyReleased = random.Range(0, 10) == 0;
            SetNetworkReachable(random.Range(0, 4) > 0);
        }
        std::set<std::string> open;
        for (const auto& window : KelmarGame::WindowMgr()->OpenedWindows())
            ASSERT_TRUE(open.insert(window->WindowDefinition()->ID).second) << window->WindowDefinition()->ID << " is open twice";
        ASSERT_THAT(World.ConsumeWarnings(), testing::IsEmpty());
    }
    SetNetworkReachable({});
    PlayLevels(1, [] {});
}

struct Left {  // behind after some play, in the collection, where everything rests
    std::size_t Objects = 0, Heap = 0;
    int Handlers = 0;
    long Routines = 0;
};
Left CountWhatIsLeft() {
    Left left{.Heap = HeapBytesInUse(), .Handlers = KelmarGame::EventAggregator().GetNumberOfHandlers(), .Routines = Routines::Count()};
    for (const auto& scene : Scenes::Loaded())
        for (const auto& root : scene->Roots()) {
            std::vector<Transform*> all;
            root->GetAllInTree(all, true);
            left.Objects += all.size();
        }
    return left;
}

TEST_F(CampaignTest, SixtyLevelsShowAllWindowsAndLeaveNothingBehind) {
    const auto playFive = [&] {
        PlayLevels(5, [] {});
        EXPECT_EQ(Unsaved(), "") << "somebody changed it and did not say so";
        for (const char* screen : {"Outfits", "Weapons", "Colors"}) Visit(screen);
        World.RunFor(5);
        EXPECT_EQ(AudioManager::PlayingGroups().size(), 1u) << "only music";
        const Left left = CountWhatIsLeft();
        Visit("Level");
        return left;
    };
    SeeAllWindowsOnce();
    Left early, late;
    for (int levels = 5; levels <= 60; levels += 5) {
        late = playFive();
        if (levels == 20) early = late;  // what the game keeps has come by now
    }
    EXPECT_THAT(Seen,
                testing::IsSupersetOf({"LevelSuccess", "LimitedOffer", "LuckyDraw", "LuckyWheel", "NewOutfit", "Quests", "WeaponsDealer"}));
    EXPECT_LT(late.Objects, early.Objects + 8) << "something stays behind each time";
    EXPECT_LE(late.Handlers, early.Handlers);
    EXPECT_LE(late.Routines, early.Routines);
    EXPECT_LT(late.Heap, early.Heap + 2'000'000);
}

}  // namespace
