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
#include "engine/render/Mesh.h"
#include "engine/render/Sprite.h"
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
#include "game/playback/weapons/ProjectileController.h"
#include "game/playback/weapons/ProjectilePools.h"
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

// Starts the whole game with empty saves and accepted terms.
struct CampaignTest : testing::Test {
    CampaignTest() {
        GrantAllConsents();
        Loop::Start("Scenes/Start");
        EXPECT_TRUE(World.RunUntil([] { return IsScreenShown("Level"); }, 0.001));
    }
    static bool IsScreenShown(const std::string& screenId) {
        const auto* screens = KelmarGame::ScreenMgr();
        return screens && !screens->IsChanging() && screens->CurrentScreenID() == screenId;
    }
    static int CurrentLevelIndex() { return Kelmar::Data::SaveData::WorldProgress().MainFlowProgress().CurrentLevelIndex(); }
    static bool IsTopmostWindow(const char* windowId) {
        const auto& windows = KelmarGame::WindowMgr()->OpenedWindows();
        return !windows.empty() && windows.back()->WindowDefinition()->ID == windowId;
    }
    void OpenScreen(const std::string& screenId) {
        KelmarGame::ScreenMgr()->ChangeScreen(screenId);
        ASSERT_TRUE(World.RunUntil([&] { return IsScreenShown(screenId); }));
        World.RunFor(0.5);
    }

    // A TestWorld has no Host, which would advance the adverts. These functions do it instead.
    void RunFrameWithAdverts() {
        AdMediation::Current().Step(FrameDuration);
        World.RunFrame();
    }
    void RunWithAdverts(double seconds) {
        for (; seconds > 0; seconds -= FrameDuration) RunFrameWithAdverts();
    }

    // Closes everything that opens without a tap of the player, until nothing new has appeared for three seconds.
    void DismissPopUps() {
        int quietSeconds = 0;
        while (quietSeconds < 3) {
            RunWithAdverts(1);
            quietSeconds = TapBot::TryDismissTopmost() ? 0 : quietSeconds + 1;
        }
    }
    void SkipToLevel(int levelIndex) {
        while (CurrentLevelIndex() < levelIndex) {
            AGame::RequiredService<Kelmar::Gameplay::GameplayManager>().SkipLevel();
            RunFrameWithAdverts();
        }
    }
    void UnlockMenuButtons() { SkipToLevel(5); }
    void FailLevel() {  // starts the level and never fires
        for (int taps = 0; !IsTopmostWindow("LevelFail"); ++taps) {
            ASSERT_LT(taps, 60);
            TapBot::TapToContinue();
            for (int frame = 0; frame < 60 && !IsTopmostWindow("LevelFail"); ++frame) World.RunFrame();
        }
        World.RunFor(1);
    }

    // Opens all windows and an advert once, and creates the pools of all projectiles, the close-ups of all meshes and the panoramas of all
    // worlds. The game keeps some objects after their first use, and these must not change later counts.
    void CreateCachedObjects() {
        for (const Ref<Mesh>& mesh : Content::LoadAll<Mesh>("Meshes")) mesh->CloseUp();
        auto& projectilePools = AGame::RequiredService<Kelmar::Items::Weapons::Runtime::ProjectilePools>();
        for (const Ref<SceneObject>& weaponTemplate : Content::LoadAll<SceneObject>("Weapons"))
            if (auto* projectile = weaponTemplate->Get<Kelmar::Items::Weapons::Runtime::ProjectileController>())
                projectilePools.GetPoolByTemplate(projectile);

        // Without a graphics device, the texture of a sprite is only created when it is first used.
        for (const char* world : {"City", "Harbour", "OldTown", "Carnival"})
            Content::Load<Sprite>(std::string("Sprites/Panorama") + world)->Texture();

        WindowManager& windows = *KelmarGame::WindowMgr();
        for (const auto& definition : Content::LoadAll<WindowDefinition>()) {
            const auto window = windows.OpenWindowOnRoot(definition);
            World.RunFor(0.5);
            if (window) windows.CloseWindowImmediately(window);
        }
        RunWithAdverts(6);  // until an advert is available
        EXPECT_TRUE(KelmarGame::Service<Orvik::Adverts::IAds>()->ShowInterstitialIfReady("LevelFail"));
        RunWithAdverts(8);
        EXPECT_TRUE(TapBot::Tap("CloseAdvert"));
        RunWithAdverts(1);
    }

    // Pauses the game, which saves it, and returns the names of all save files that still differ from the game's state.
    std::string FindUnsavedFiles() {
        Application::SignalPaused().Dispatch(true);
        World.RunFrame();
        std::string unsavedFiles;
        for (const auto* storage : Orvik::Saving::Dirty::SavingManager::Instance()->DataStorages()) {
            const auto& jsonStorage = dynamic_cast<const Orvik::Saving::AJsonDataStorage&>(*storage);
            if (jsonStorage.DirectLoad() != jsonStorage.ExternalSaveData(true, false)) unsavedFiles += jsonStorage.SaveID() + " ";
        }
        Application::SignalPaused().Dispatch(false);
        return unsavedFiles;
    }

    template <class Function> void PlayLevels(int count, Function afterFrame) {
        const int lastLevel = CurrentLevelIndex() + count;
        while (CurrentLevelIndex() < lastLevel) {
            const int level = CurrentLevelIndex();
            const double timeLimit = Time::UnscaledNow() + 120;
            while (CurrentLevelIndex() == level) {
                ASSERT_LT(Time::UnscaledNow(), timeLimit) << "the level with index " << level << " was not won in time";
                RunFrameWithAdverts();
                Bot.AfterFrame(Time::UnscaledNow());
                afterFrame();
                for (const auto& window : KelmarGame::WindowMgr()->OpenedWindows()) OpenedWindowIds.insert(window->WindowDefinition()->ID);
            }
            while (!KelmarGame::WindowMgr()->OpenedWindows().empty()) {
                RunFrameWithAdverts();
                Bot.AfterFrame(Time::UnscaledNow());
            }
        }
    }

    static constexpr double FrameDuration = 1 / 60.0;
    TemporaryDataFolder Saves;
    TestWorld World{TestWorld::Content::Shipped};
    TapBot Bot;
    std::set<std::string> OpenedWindowIds;  // during PlayLevels()
};

TEST_F(CampaignTest, OnlyOneMusicTrackPlaysAndNoSoundLoopsForever) {
    std::map<std::string, double> startTimes;  // for each sound group that is playing, except music: when it started
    const auto checkSounds = [&] {
        const std::vector<std::string> playingGroups = AudioManager::PlayingGroups();
        const auto countPlaying = [&](const std::string& group) { return std::count(playingGroups.begin(), playingGroups.end(), group); };
        ASSERT_LE(countPlaying("game") + countPlaying("boss"), 1);
        for (const std::string& group : playingGroups) {
            const bool isMusic = group == "game" || group == "boss";
            if (!isMusic) startTimes.try_emplace(group, Time::UnscaledNow());
        }
        for (const auto& [group, startTime] : startTimes) ASSERT_LT(Time::UnscaledNow() - startTime, 20) << group;
        std::erase_if(startTimes, [&](const auto& entry) { return countPlaying(entry.first) == 0; });
    };
    for (int round = 0; round < 4; ++round) {
        PlayLevels(2, checkSounds);
        OpenScreen("Outfits");
        checkSounds();
        OpenScreen("Level");
        checkSounds();
        EXPECT_FALSE(AudioManager::PlayingGroups().empty());
    }
}

TEST_F(CampaignTest, AWatchedVideoSkipsTheLevelEvenIfAnotherWindowHasOpened) {
    const int level = CurrentLevelIndex();
    FailLevel();
    RunWithAdverts(2);  // until a video is available
    ASSERT_TRUE(TapBot::Tap("Skip"));
    RunWithAdverts(1);
    WindowManager& windows = *KelmarGame::WindowMgr();
    windows.OpenWindowOnRoot(Ref<WindowDefinition>(windows.GetWindowDefinitionFromID("Rate")));
    RunWithAdverts(6);
    ASSERT_TRUE(TapBot::Tap("CloseAdvert"));
    RunWithAdverts(1);
    EXPECT_TRUE(IsTopmostWindow("Rate"));
    EXPECT_EQ(CurrentLevelIndex(), level + 1);
}

TEST_F(CampaignTest, AVideoThatEndsAfterTheLevelWasWonDoesNotSkipTheNextLevel) {
    const int level = CurrentLevelIndex();
    FailLevel();
    RunWithAdverts(2);  // until a video is available
    ASSERT_TRUE(TapBot::Tap("Skip"));
    AGame::RequiredService<Kelmar::Worlds::GameProgressManager>().Main().UnlockNextLevel();
    RunWithAdverts(6);
    ASSERT_TRUE(TapBot::Tap("CloseAdvert"));
    RunWithAdverts(1);
    EXPECT_EQ(CurrentLevelIndex(), level + 1);
}

TEST_F(CampaignTest, RepeatedTapsOnACloseButtonDoNotReachTheButtonsBelow) {
    UnlockMenuButtons();
    DismissPopUps();
    WindowManager& windows = *KelmarGame::WindowMgr();
    const auto tapRepeatedly = [&](const char* buttonName) {
        const Vec2 offsetToLowerHalf(0, Screen().Height * 0.02f);
        const Vec2 tapPosition = TapBot::ScreenPositionOf(*TapBot::Find(buttonName)).value() - offsetToLowerHalf;
        for (int taps = 0; taps < 4; ++taps) {
            TapBot::TapAt(tapPosition);
            RunWithAdverts(0.1);
        }
        RunWithAdverts(0.5);
        EXPECT_TRUE(windows.OpenedWindows().empty()) << buttonName;
        EXPECT_NE(GameState::Current(), &GameState::Playing()) << buttonName;
    };
    const std::map<std::string, const char*> closeButtons{
        {"Quests", "CloseQuests"}, {"Rate", "CloseRating"}, {"Settings", "CloseSettings"}, {"LevelSuccess", "Next"}};
    for (const auto& [windowId, buttonName] : closeButtons) {
        windows.OpenWindowOnRoot(Ref<WindowDefinition>(windows.GetWindowDefinitionFromID(windowId)));
        RunWithAdverts(1);
        tapRepeatedly(buttonName);
    }
    RunWithAdverts(6);  // until an advert is available
    ASSERT_TRUE(KelmarGame::Service<Orvik::Adverts::IAds>()->ShowInterstitialIfReady("LevelFail"));
    RunWithAdverts(4);
    tapRepeatedly("CloseAdvert");
    EXPECT_FALSE(TapBot::Find("CloseAdvert"));
}

TEST_F(CampaignTest, TapsWhileAWindowOpensDoNotStartAVideo) {
    DismissPopUps();
    WindowManager& windows = *KelmarGame::WindowMgr();
    const auto& adverts = *KelmarGame::Service<Orvik::Adverts::IAds>();
    const std::map<std::string, std::string> videoButtons{{"LevelSuccess", "Bonus"}, {"NewOutfit", "Claim"}};
    for (const auto& [windowId, buttonName] : videoButtons) {
        RunWithAdverts(3);  // until a video is available
        const auto window = windows.OpenWindowOnRoot(Ref<WindowDefinition>(windows.GetWindowDefinitionFromID(windowId)));
        for (int taps = 0; taps < 4; ++taps) {
            RunWithAdverts(0.1);
            EXPECT_TRUE(TapBot::Tap(buttonName)) << windowId;
        }
        RunWithAdverts(0.3);
        EXPECT_FALSE(adverts.IsVideoPlaying()) << windowId;
        TapBot::Tap(buttonName);
        RunWithAdverts(0.1);
        EXPECT_TRUE(adverts.IsVideoPlaying()) << windowId;
        EXPECT_TRUE(TapBot::Tap("CloseAdvert"));
        RunWithAdverts(0.5);
        windows.CloseWindowImmediately(window);
    }
}

TEST_F(CampaignTest, MenuButtonsIgnoreTapsWhileALevelIsPlayed) {
    UnlockMenuButtons();
    const auto price = std::make_shared<Orvik::CurrencySystem::CurrencyAmountInt>("Coins", 200);
    auto& offers = AGame::RequiredService<Kelmar::Entities::LimitedOffers::LimitedOfferManager>();
    offers.TryCreateOffer(price, false);  // the offer adds a button to the menu
    DismissPopUps();
    const auto tapMenuButtons = [] {
        std::vector<Button*> buttons;
        Scenes::FindAll(buttons);
        int tappedCount = 0;
        for (const Button* button : buttons) {
            const bool isMenuButton = button->GetSceneObject().FindUpwards<Kelmar::UI::SlideIn>() != nullptr;
            if (isMenuButton && TapBot::Tap(button->GetSceneObject())) ++tappedCount;
        }
        return tappedCount;
    };
    ASSERT_TRUE(TapBot::Tap("TapToPlay"));
    for (int frame = 1; frame <= 120; ++frame) {
        RunFrameWithAdverts();
        if (frame == 1) {
            EXPECT_EQ(tapMenuButtons(), 6);
        } else if (frame == 10 || frame == 20 || frame == 30 || frame == 45) {
            tapMenuButtons();
        }
        ASSERT_TRUE(KelmarGame::WindowMgr()->OpenedWindows().empty()) << frame;
        ASSERT_TRUE(IsScreenShown("Level")) << frame;
        ASSERT_EQ(GameState::Current(), &GameState::Playing()) << frame;
    }
}

TEST_F(CampaignTest, EachMenuButtonOpensADifferentWindow) {
    UnlockMenuButtons();
    DismissPopUps();
    std::vector<Util::OpenWindowButton*> buttons;
    Scenes::FindAll(buttons);
    std::set<std::string> windowIds;
    for (const Util::OpenWindowButton* button : buttons) {
        const bool isMenuButton = button->GetSceneObject().FindUpwards<Kelmar::UI::SlideIn>() != nullptr;
        if (!isMenuButton || !TapBot::Tap(button->GetSceneObject())) continue;
        RunWithAdverts(1);
        const auto& windows = KelmarGame::WindowMgr()->OpenedWindows();
        ASSERT_FALSE(windows.empty()) << button->Name();
        const std::string& windowId = windows.back()->WindowDefinition()->ID;
        const bool isNew = windowIds.insert(windowId).second;
        EXPECT_TRUE(isNew) << windowId;
        KelmarGame::WindowMgr()->CloseAllWindowsImmediately();
        RunWithAdverts(0.1);
    }
    EXPECT_GT(windowIds.size(), 2u);
}

TEST_F(CampaignTest, NoSectionOfTheFirstWorldsRepeatsWithinThreeLevels) {
    auto& progress = AGame::RequiredService<Kelmar::Worlds::GameProgressManager>();
    std::map<std::string, int> lastLevels;  // for each section, the last level that contained it
    for (int level = 1; level <= 22; ++level) {
        for (const auto& section : progress.GetLevelInstance()->Sections) {
            const auto [entry, isNew] = lastLevels.try_emplace(section.SectionName, level);
            int& lastLevel = entry->second;
            EXPECT_TRUE(isNew || level - lastLevel > 3) << section.SectionName << " is in the levels " << lastLevel << " and " << level;
            lastLevel = level;
        }
        progress.UnlockNextLevel();
        progress.ProceedToNextLevel();
    }
    EXPECT_GT(lastLevels.size(), 30u);
}

TEST_F(CampaignTest, ConsecutiveBonusLevelsHaveDifferentBonusSections) {
    auto& progress = AGame::RequiredService<Kelmar::Worlds::GameProgressManager>();
    std::set<std::string> previousSections;
    int bonusLevelCount = 0;
    for (int level = 1; level <= 44; ++level) {
        const auto levelInstance = progress.GetLevelInstance();
        if (dynamic_cast<Kelmar::Definitions::World::LevelTypeBonus*>(levelInstance->Type.get())) {
            std::set<std::string> bonusSections;
            for (const auto& section : levelInstance->Sections)
                if (!section.DisallowCheckpointAfter) bonusSections.insert(section.SectionName);
            EXPECT_EQ(bonusSections.size(), 2u) << "level " << level << " contains the same bonus section twice";
            for (const std::string& section : bonusSections)
                EXPECT_FALSE(previousSections.contains(section)) << section << " is repeated in level " << level;
            previousSections = bonusSections;
            ++bonusLevelCount;
        }
        progress.UnlockNextLevel();
        progress.ProceedToNextLevel();
    }
    EXPECT_EQ(bonusLevelCount, 5);
}

TEST_F(CampaignTest, ABonusLevelKeepsItsSkinAfterAVisitToTheCollection) {
    auto& progress = AGame::RequiredService<Kelmar::Worlds::GameProgressManager>();
    const auto isBonus = [&] {
        return dynamic_cast<Kelmar::Definitions::World::LevelTypeBonus*>(progress.GetLevelInstance()->Type.get()) != nullptr;
    };
    while (!isBonus()) progress.UnlockNextLevel();
    progress.ProceedToNextLevel();
    const auto reloadAndGetSkinName = [&] {
        OpenScreen("Outfits");
        OpenScreen("Level");
        return AGame::RequiredService<Kelmar::Gameplay::GameplayManager>().CurrentWorldSkin()->SkinName();
    };
    const std::string skinName = reloadAndGetSkinName();
    EXPECT_EQ(reloadAndGetSkinName(), skinName);
}

TEST_F(CampaignTest, EachAttemptAtALevelHasTheSameBoss) {
    using Kelmar::Items::Outfits::OutfitItem;
    for (OutfitItem* outfit : Kelmar::Items::_Common::ItemsCache<OutfitItem>::GetAllItems())
        if (outfit->IsBoss()) outfit->SetBossBeaten(true);  // bosses are chosen at random after all of them have been beaten
    UnlockMenuButtons();
    std::set<std::string> bossNames;
    for (int attempt = 0; attempt < 6; ++attempt) {
        AGame::RequiredService<Kelmar::Gameplay::GameplayManager>().RestartLevelFromCheckpoint();
        World.RunFor(0.1);
        const auto* boss = Scenes::FindFirst<Kelmar::BossCharacterController>();
        ASSERT_TRUE(boss && boss->Outfit());
        bossNames.insert(boss->Outfit()->Definition().Name());
    }
    EXPECT_EQ(bossNames.size(), 1u);
}

TEST_F(CampaignTest, TheBackKeyLeavesTheCollection) {
    const auto pressBack = [&] {
        ApplicationState::Instance().IsBackKeyReleased = true;
        World.RunFrame();
        ApplicationState::Instance().IsBackKeyReleased = false;
        World.RunFor(0.5);
    };
    OpenScreen("Colors");
    for (int tap = 0; tap < 2; ++tap) {  // the first tap shows the colour on the hero, the second opens the purchase prompt
        EXPECT_TRUE(TapBot::Tap("Swatches/7"));
        World.RunFor(0.5);
    }
    for (const char* prompt : {"BuyPrompt", "LeavePrompt"}) {
        EXPECT_TRUE(TapBot::Find(prompt));
        pressBack();
        EXPECT_FALSE(TapBot::Find(prompt));
        pressBack();
    }
    EXPECT_TRUE(TapBot::Tap("Ways/Leave"));
    EXPECT_TRUE(World.RunUntil([] { return IsScreenShown("Level"); }));
    OpenScreen("Outfits");
    pressBack();
    EXPECT_TRUE(World.RunUntil([] { return IsScreenShown("Level"); }));
}

TEST_F(CampaignTest, OnlyTheFirstLevelOfAWorldShowsItsName) {
    std::string openings;
    while (CurrentLevelIndex() < 21) {
        AGame::RequiredService<Kelmar::Gameplay::GameplayManager>().SkipLevel();
        RunFrameWithAdverts();
        if (TapBot::Find("WorldOpening/Page")) {
            openings += std::to_string(CurrentLevelIndex() + 1) + (TapBot::Find("WorldOpening/Name") ? "! " : " ");
            EXPECT_FALSE(TapBot::Find("TapToPlay/Band")) << "the invitation to tap is visible, but taps have no effect yet";
        }
        DismissPopUps();
        std::vector<Orvik::StateControls::StateChange::MultiStatePresetBehaviour*> behaviours;
        Scenes::FindAll(behaviours);
        const auto isCurrentLevelLight = [](const auto* behaviour) {
            return behaviour->Name() == "Light" && behaviour->CurrentState() == "Current";
        };
        EXPECT_EQ(std::ranges::count_if(behaviours, isCurrentLevelLight), 1) << "the progress display marks one level as the current one";
    }
    // A bonus level has the skin of another world, so the skin also changes where no new world begins.
    EXPECT_EQ(openings, "7! 12 13 14! 20 21 22! ") << "levels that begin with a change of skin; '!': the name is shown";
}

TEST_F(CampaignTest, ANewWorldStillShowsItsNameAfterARestartOfTheGame) {
    auto& flow = AGame::RequiredService<Kelmar::Worlds::GameProgressManager>().Main();
    while (CurrentLevelIndex() < 6) flow.UnlockNextLevel();
    flow.OnSaveDataLoaded();  // as if the player had quit after beating the boss
    for (const bool isNew : {true, false}) {
        OpenScreen("Outfits");
        OpenScreen("Level");
        EXPECT_EQ(TapBot::Find("WorldOpening/Name") != nullptr, isNew);
        DismissPopUps();
    }
}

TEST_F(CampaignTest, AWorldDoesNotShowItsNameAfterASecretLevel) {
    auto& progress = AGame::RequiredService<Kelmar::Worlds::GameProgressManager>();
    SkipToLevel(8);
    DismissPopUps();
    progress.ActivateGameFlow(Kelmar::Worlds::GameFlowID::Secret);
    OpenScreen("Outfits");
    OpenScreen("Level");
    DismissPopUps();
    progress.ActivateGameFlow(Kelmar::Worlds::GameFlowID::Main);
    AGame::RequiredService<Kelmar::Gameplay::GameplayManager>().RestartLevelFromCheckpoint();
    RunFrameWithAdverts();
    EXPECT_TRUE(TapBot::Find("WorldOpening/Page"));
    EXPECT_FALSE(TapBot::Find("WorldOpening/Name"));
}

TEST_F(CampaignTest, AMissionCanLeadToASecretLevelAndBackToTheSameLevel) {
    UnlockMenuButtons();
    DismissPopUps();
    const auto& progress = AGame::RequiredService<Kelmar::Worlds::GameProgressManager>();
    const auto isSecretFlowActive = [&] { return progress.ActiveGameFlow()->GameFlowID() == Kelmar::Worlds::GameFlowID::Secret; };
    const int level = CurrentLevelIndex();
    KelmarGame::WindowMgr()->OpenWindowOnRoot(KelmarGame::WindowMgr()->GetWindowDefinitionFromID("Quests"));
    Kelmar::Rewards::SecretLevelReward::SecretLevelRewardInstance reward;
    AGame::RequiredService<Kelmar::Rewards::IGlobalRewardClaimer>().TryClaim(&reward, Kelmar::Rewards::RewardSource::DailyMission, {}, {});
    EXPECT_TRUE(isSecretFlowActive());
    for (double remainingSeconds = 120; isSecretFlowActive() && remainingSeconds > 0; remainingSeconds -= FrameDuration) {
        RunFrameWithAdverts();
        Bot.AfterFrame(Time::UnscaledNow());
    }
    EXPECT_FALSE(isSecretFlowActive());
    EXPECT_EQ(CurrentLevelIndex(), level);
}

TEST_F(CampaignTest, AnOutfitIsOfferedUntilThePlayerHasAnswered) {
    auto& outfits = AGame::RequiredService<Kelmar::OutfitUnlockingManager>();
    int answerCount = 0;
    outfits.OfferUnlockNewOutfitUnlockIfApplicable(std::make_shared<Kelmar::Level::Identification::LevelIdentifierDefault>(6, 0),
                                                   [&](bool) { ++answerCount; });
    RunWithAdverts(1);
    ASSERT_TRUE(IsTopmostWindow("NewOutfit"));
    EXPECT_TRUE(outfits.ShouldOfferOutfit(7));
    EXPECT_TRUE(TapBot::Tap("Decline"));
    RunWithAdverts(1);
    EXPECT_FALSE(outfits.ShouldOfferOutfit(7));
    EXPECT_EQ(answerCount, 1);
}

TEST_F(CampaignTest, AVideoUnlocksTheNewOutfitAndEquipsIt) {
    using namespace Kelmar::Items;
    const auto& outfits = AGame::RequiredService<_Common::AItemsManager<Outfits::OutfitDefinition>>();
    const auto previousOutfit = outfits.ActiveItem();
    AGame::RequiredService<Kelmar::OutfitUnlockingManager>().OfferUnlockNewOutfitUnlockIfApplicable(
        std::make_shared<Kelmar::Level::Identification::LevelIdentifierDefault>(6, 0), {});
    RunWithAdverts(3);  // until a video is available
    ASSERT_TRUE(TapBot::Tap("Claim"));
    RunWithAdverts(6);
    ASSERT_TRUE(TapBot::Tap("CloseAdvert"));
    RunWithAdverts(1);
    EXPECT_FALSE(IsTopmostWindow("NewOutfit"));
    EXPECT_NE(outfits.ActiveItem(), previousOutfit);
    EXPECT_TRUE(_Common::ItemsCache<Outfits::OutfitItem>::Find(outfits.ActiveItem())->IsOwned());
}

// Alternates between four seconds of random taps, during which the network comes and goes, and twenty seconds of normal play.
TEST_F(CampaignTest, RandomTapsBreakNothing) {
    constexpr int FramesPerSecond = 60, FramesPerRound = 24 * FramesPerSecond;
    RandomGenerator random;
    random.Seed(7);
    for (int frame = 0; frame < 12 * FramesPerRound; ++frame) {
        RunFrameWithAdverts();
        const bool isNormalPlay = frame % FramesPerRound > 4 * FramesPerSecond;
        if (isNormalPlay) {
            Bot.AfterFrame(Time::UnscaledNow());
        } else if (random.Range(0, 6) == 0) {
            TapBot::TapRandomly(random);
            ApplicationState::Instance().IsBackKeyReleased = random.Range(0, 10) == 0;
            SetNetworkReachable(random.Range(0, 4) > 0);
        }
        std::set<std::string> openWindowIds;
        for (const auto& window : KelmarGame::WindowMgr()->OpenedWindows()) {
            const std::string& windowId = window->WindowDefinition()->ID;
            const bool isNew = openWindowIds.insert(windowId).second;
            ASSERT_TRUE(isNew) << windowId << " is open twice";
        }
        ASSERT_THAT(World.ConsumeWarnings(), testing::IsEmpty());
    }
    SetNetworkReachable({});
    PlayLevels(1, [] {});
}

struct ResourceCounts {
    std::size_t SceneObjects = 0, HeapBytes = 0;
    int EventHandlers = 0;
    long Routines = 0;
};
ResourceCounts CountResources() {
    ResourceCounts counts;
    counts.HeapBytes = HeapBytesInUse();
    counts.EventHandlers = KelmarGame::EventAggregator().GetNumberOfHandlers();
    counts.Routines = Routines::Count();

    constexpr bool IncludesInactive = true;
    for (const auto& scene : Scenes::Loaded())
        for (const auto& root : scene->Roots()) {
            std::vector<Transform*> transforms;
            root->GetAllInTree(transforms, IncludesInactive);
            counts.SceneObjects += transforms.size();
        }
    return counts;
}

TEST_F(CampaignTest, SixtyLevelsOpenAllWindowsAndLeakNothing) {
    const auto playFiveLevels = [&] {
        PlayLevels(5, [] {});
        EXPECT_EQ(FindUnsavedFiles(), "") << "these files were changed without SetDirty()";
        for (const char* screen : {"Outfits", "Weapons", "Colors"}) OpenScreen(screen);
        World.RunFor(5);
        EXPECT_EQ(AudioManager::PlayingGroups().size(), 1u) << "only music plays in the collection";
        const ResourceCounts counts = CountResources();
        OpenScreen("Level");
        return counts;
    };
    CreateCachedObjects();
    ResourceCounts early, late;
    for (int levels = 5; levels <= 60; levels += 5) {
        late = playFiveLevels();
        if (levels == 20) early = late;  // objects that the game creates once and keeps should exist by now
    }
    EXPECT_THAT(OpenedWindowIds,
                testing::IsSupersetOf({"LevelSuccess", "LimitedOffer", "LuckyDraw", "LuckyWheel", "NewOutfit", "Quests", "WeaponsDealer"}));
    EXPECT_LT(late.SceneObjects, early.SceneObjects + 8);
    EXPECT_LE(late.EventHandlers, early.EventHandlers);
    EXPECT_LE(late.Routines, early.Routines);
    EXPECT_LT(late.HeapBytes, early.HeapBytes + 2'000'000);
}

}  // namespace
