#include <gtest/gtest.h>

#include <filesystem>
#include <map>

#include "engine/content/Content.h"
#include "engine/core/Math.h"
#include "engine/core/Time.h"
#include "engine/platform/Device.h"
#include "engine/render/Camera.h"
#include "engine/render/DrawSource.h"
#include "engine/render/Graphics.h"
#include "engine/render/ParticleSystem.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/Loop.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/Scene.h"
#include "engine/text/Label.h"
#include "engine/text/Localization.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Controls.h"
#include "framework/core/game/KelmarGame.h"
#include "framework/currency/manager/CurrencyManager.h"
#include "framework/rewards/currency/CurrencyRewards.h"
#include "framework/ui/states/ToggleableBehaviour.h"
#include "framework/view/screen/ScreenManager.h"
#include "framework/view/window/CachedRenderTextures.h"
#include "framework/view/window/ConfirmationWindow.h"
#include "framework/view/window/WindowManager.h"
#include "game/flow/LevelIdentifiers.h"
#include "game/flow/flows/GameProgressManager.h"
#include "game/flow/levels/RuntimeLevelInstance.h"
#include "game/flow/manager/GameplayManager.h"
#include "game/items/galleries/OutfitSelect.h"
#include "game/items/galleries/WeaponRewardDisplays.h"
#include "game/items/kinds/OutfitDefinition.h"
#include "game/items/kinds/WeaponDefinition.h"
#include "game/items/kinds/WeaponItem.h"
#include "game/items/kinds/WeaponSkinDefinition.h"
#include "game/items/offers/LimitedOffers.h"
#include "game/items/rewards/GlobalRewardClaimer.h"
#include "game/items/rewards/OutfitUnlocking.h"
#include "game/items/rewards/VideoButton.h"
#include "game/items/vendors/WeaponsVendor.h"
#include "game/meta/kit/slides/SlideIn.h"
#include "game/playback/characters/BossCharacterController.h"
#include "game/playback/characters/HostageCharacterController.h"
#include "game/playback/waypoints/WaypointChain.h"
#include "tests/support/Consent.h"
#include "tests/support/TapBot.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Orvik::View;
using Kelmar::KelmarGame;
using Orvik::StateControls::Toggle::AToggleableBehaviour;

namespace {

// Starts the whole game, to test every window and screen in content/.
struct AuthoredViewsTest : testing::Test {
    AuthoredViewsTest() {
        GrantAllConsents();
        Loop::Start("Scenes/Start");
        if (!World.RunUntil([] { return KelmarGame::ScreenMgr() && IsScreenReady(); }, 0.001))
            throw std::runtime_error("the first screen never opened");
        const auto price = std::make_shared<Orvik::CurrencySystem::CurrencyAmountInt>("Coins", 200);
        // The window "LimitedOffer" can only show an active offer.
        KelmarGame::Service<Kelmar::Entities::LimitedOffers::LimitedOfferManager>()->TryCreateOffer(price, false);
    }
    // Returns contexts for windows, by window ID.
    static std::map<std::string, Value> MakeWindowContexts(
        Kelmar::Windows::Contexts::LevelSuccessContext::CurrencyUpdates gainedCurrencies = {}) {
        using namespace Kelmar::Windows::Contexts;
        const auto level = std::make_shared<Kelmar::Level::Identification::LevelIdentifierDefault>(127, 0);
        const auto reward = std::make_shared<Orvik::Rewards::CurrencyRewards::CurrencyIntRewardDefinition>(
            Content::Load<Orvik::CurrencySystem::Definitions::ABaseCurrencyDefinition>("Currencies/Coins"), 30);
        return {
            {"LevelSuccess", std::make_shared<LevelSuccessContext>(level, nullptr, true, 1, 2, reward, std::move(gainedCurrencies))},
            {"LevelFail", std::make_shared<LevelFailContext>(level, nullptr, 1, true)},
            {"NewOutfit", std::make_shared<NewOutfitContext>(
                              level, *Kelmar::Items::_Common::ItemsCache<Kelmar::Items::Outfits::OutfitItem>::GetAllItems()[1])},
            {"WeaponsDealer", KelmarGame::Service<Kelmar::Rewards::WeaponsVendor::WeaponsVendorManager>()->TryGenerateOffers()},
            {"LuckyDraw", Content::Load<DataAsset>("Vendors/Draw")},
        };
    }
    static bool IsScreenReady() { return !KelmarGame::ScreenMgr()->IsChanging() && KelmarGame::ScreenMgr()->ActiveSceneController(); }

    TemporaryDataFolder Saves;
    TestWorld World{TestWorld::Content::Shipped};
};

std::size_t CountWindowObjects(const Window::WindowManager& windows) {
    std::vector<Transform*> transforms;
    for (const Ref<Transform>& layer : {windows.TopUI(), windows.MainUI(), windows.BottomUI()})
        layer->GetSceneObject().GetAllInTree(transforms, true);
    return transforms.size();
}

// Counts how often disabled cameras render the default layer. Offscreen renderers use such cameras to draw figures into textures.
struct OffscreenRenderCounter : DrawSource {
    OffscreenRenderCounter() { Graphics::Add(*this); }
    ~OffscreenRenderCounter() { Graphics::Remove(*this); }
    int Layer() const override { return 0; }
    void AddToDrawList(const Camera& camera, DrawList&) override {
        if (!camera.IsEnabled()) ++Count;
    }
    int RunFrameAndCount(TestWorld& world) {
        Count = 0;
        world.RunFrame();
        return Count;
    }
    int Count = 0;
};

TEST_F(AuthoredViewsTest, EveryWindowOpensAndClosesWithoutLeaks) {
    Window::WindowManager& windows = *KelmarGame::WindowMgr();
    const std::map<std::string, Value> contexts = MakeWindowContexts();
    OffscreenRenderCounter renderCounter;
    std::size_t objectCount = 0;
    int offscreenRenderCount = 0;
    for (int round = 0; round < 2; ++round) {
        for (const Ref<Window::WindowDefinition>& definition : Content::LoadAll<Window::WindowDefinition>()) {
            int closedCount = 0;
            const Value context = contexts.contains(definition->ID) ? contexts.at(definition->ID) : Value();
            const auto window = windows.OpenWindowOnRoot(definition, context, [&](const Window::WindowReturnData&) { ++closedCount; });
            ASSERT_TRUE(window) << definition->ID;
            EXPECT_TRUE(World.RunUntil([&] { return window->State() == Window::WindowState::Opened; })) << definition->ID << " never opens";
            World.RunFor(0.2);
            EXPECT_TRUE(windows.CloseWindow(window)) << definition->ID;
            EXPECT_TRUE(windows.IsWindowOpened(window))
                << definition->ID << " disappears immediately, so a second tap would hit what lies below";
            EXPECT_FALSE(window->WindowController()->Get<CanvasGroup>()->IsInteractable()) << definition->ID << " still accepts taps";
            EXPECT_TRUE(World.RunUntil([&] { return !windows.IsWindowOpened(window); })) << definition->ID << " never closes";
            World.RunFrame();
            offscreenRenderCount += renderCounter.Count;
            EXPECT_EQ(renderCounter.RunFrameAndCount(World), 0) << definition->ID << " still renders figures";
            EXPECT_EQ(closedCount, 1) << definition->ID;
            EXPECT_TRUE(KelmarGame::ScreenMgr()->ActiveSceneController()->HasFocus()) << definition->ID;
        }
        if (round == 0) objectCount = CountWindowObjects(windows);  // now, all reusable windows exist
    }
    EXPECT_GT(objectCount, 3u) << "there are no windows";
    EXPECT_GT(offscreenRenderCount, 0);
    EXPECT_EQ(CountWindowObjects(windows), objectCount);
    EXPECT_TRUE(Window::CachedRenderTextures::ActiveRenderTextures().empty());
    EXPECT_EQ(World.ConsumeWarnings(), std::vector<std::string>());
}

TEST_F(AuthoredViewsTest, TheLevelBonusIsPaidAndShownCompletely) {
    Window::WindowManager& windows = *KelmarGame::WindowMgr();
    auto& currencies = *KelmarGame::Service<Orvik::CurrencySystem::Global::ICurrencyManager>();
    const auto gainedCoins = currencies.AddCurrencySilent(Orvik::CurrencySystem::CurrencyAmountInt("Coins", 30));
    const auto window = windows.OpenWindowOnRoot(Ref<Window::WindowDefinition>(windows.GetWindowDefinitionFromID("LevelSuccess")),
                                                 MakeWindowContexts({gainedCoins}).at("LevelSuccess"));
    ASSERT_TRUE(World.RunUntil([&] { return window->State() == Window::WindowState::Opened; }));
    TapBot::Find("Bonus")->Get<Kelmar::Adverts::VideoButton>()->SignalVideoWatched.Dispatch();
    World.RunFor(0.1);
    EXPECT_TRUE(TapBot::Tap("Next")) << "this button must appear after the bonus";
    World.RunFor(4);
    EXPECT_FALSE(windows.IsWindowOpened(window));
    for (const char* name : {"Currencies/Coins", "Currencies/Gems"}) {
        const auto* pocket =
            currencies.GetCurrencyPocket<int>(Content::Load<Orvik::CurrencySystem::Definitions::ABaseCurrencyDefinition>(name));
        EXPECT_GT(pocket->Value(), 0) << name;
        EXPECT_EQ(pocket->DisplayValue(), pocket->Value()) << name;
    }
}

TEST_F(AuthoredViewsTest, TheBeatenBossIsShownOnlyAfterABossFight) {
    Window::WindowManager& windows = *KelmarGame::WindowMgr();
    const Ref<Window::WindowDefinition> definition(windows.GetWindowDefinitionFromID("LevelSuccess"));
    const auto expectBoss = [&](bool isShown) {
        const auto window = windows.OpenWindowOnRoot(definition, MakeWindowContexts().at("LevelSuccess"));
        ASSERT_TRUE(World.RunUntil([&] { return window->State() == Window::WindowState::Opened; }));
        const SceneObject& windowObject = window->WindowController()->GetSceneObject();
        EXPECT_EQ(TapBot::FindInTree(windowObject, "Boss") != nullptr, isShown);
        EXPECT_EQ(TapBot::FindInTree(windowObject, "Knockout") != nullptr, isShown);
        windows.CloseWindow(window);
        ASSERT_TRUE(World.RunUntil([&] { return !windows.IsWindowOpened(window); }));
    };
    expectBoss(false);
    const auto boss = Instantiate(Content::Load<Kelmar::BossCharacterController>("Characters/Boss"));
    World.RunFrame();
    expectBoss(true);
    DestroyNow(&boss->GetSceneObject());
    World.RunFrame();
    expectBoss(false);
}

TEST_F(AuthoredViewsTest, TheWindowAfterADefeatSaysWhyTheLevelWasLost) {
    Window::WindowManager& windows = *KelmarGame::WindowMgr();
    const Ref<Window::WindowDefinition> definition(windows.GetWindowDefinitionFromID("LevelFail"));
    const auto expectReason = [&](const std::string& term) {
        const auto window = windows.OpenWindowOnRoot(definition, MakeWindowContexts().at("LevelFail"));
        ASSERT_TRUE(World.RunUntil([&] { return window->State() == Window::WindowState::Opened; }));
        EXPECT_EQ(TapBot::FindInTree(window->WindowController()->GetSceneObject(), "Reason")->Get<Localize>()->Term(), term);
        windows.CloseWindow(window);
        ASSERT_TRUE(World.RunUntil([&] { return !windows.IsWindowOpened(window); }));
    };
    const auto hostage = Instantiate(Content::Load<Kelmar::HostageCharacterController>("Characters/Hostage"));
    World.RunFrame();
    expectReason("Fail/HeroShot");
    hostage->Die();
    expectReason("Fail/HostageShot");
}

TEST_F(AuthoredViewsTest, FiguresOnCardsAreRenderedInTurnButNewOnesImmediately) {
    KelmarGame::ScreenMgr()->ChangeScreen("Outfits");
    ASSERT_TRUE(World.RunUntil([] { return KelmarGame::ScreenMgr()->CurrentScreenID() == "Outfits" && IsScreenReady(); }, 0.001));
    World.RunFrame();
    OffscreenRenderCounter renderCounter;
    for (int frame = 0; frame < 6; ++frame) EXPECT_EQ(renderCounter.RunFrameAndCount(World), 2) << frame;
    auto* gallery = Scenes::FindFirst<Kelmar::View::ItemSelect::OutfitSelect::OutfitSelectView>();
    gallery->GoToNextPage();
    gallery->GoToPreviousPage();
    EXPECT_EQ(renderCounter.RunFrameAndCount(World), 6);
}

// Expects that all texts fit into their rectangles and are large enough to read.
static void ExpectTextsFit(const SceneObject& root) {
    constexpr float MinimumScale = 0.7f;
    constexpr float Tolerance = 0.01f;  // for the rounding error of a text that was shrunk to the width of its rectangle
    std::vector<ALabel*> labels;
    root.GetAllInTree(labels);
    for (const ALabel* label : labels) {
        const std::string description = Localization::Language() + ": " + label->Text();
        const float fontScale = label->ActualFontSize() / label->FontSize();
        EXPECT_GE(fontScale, MinimumScale) << "too small to read in " << description;

        const Rect rectangle = label->Rectangle().LocalRect();
        if (label->WrapsLines())
            EXPECT_LE(label->PreferredHeight(), rectangle.height) << description;
        else
            EXPECT_LE(label->PreferredWidth() * fontScale - Tolerance, rectangle.width) << description;
    }
}
static int CountTexts(const SceneObject& root) {
    std::vector<ALabel*> labels;
    root.GetAllInTree(labels);
    return static_cast<int>(std::ranges::count_if(labels, [](const ALabel* label) { return !label->Text().empty(); }));
}

// Returns a context of the dealer's window for each weapon.
static std::vector<Value> MakeDealerContexts() {
    using namespace Kelmar::Rewards::WeaponsVendor;
    std::vector<Value> contexts;
    for (auto* weapon : Kelmar::Items::_Common::ItemsCache<Kelmar::Items::Weapons::WeaponItem>::GetAllItems()) {
        const auto context = std::make_shared<WeaponsVendorContext>();
        context->Offers.push_back({.Reward = std::make_shared<Kelmar::Items::Weapons::WeaponRewardInstance>(&weapon->Definition()),
                                   .Price = Kelmar::Rewards::PurchasePrice::SingleRewardedVideo("test")});
        contexts.emplace_back(context);
    }
    return contexts;
}

TEST_F(AuthoredViewsTest, AllTextsOfWindowsFitInEveryLanguage) {
    Window::WindowManager& windows = *KelmarGame::WindowMgr();
    const std::map<std::string, Value> specialContexts = MakeWindowContexts();
    const std::vector<Value> dealerContexts = MakeDealerContexts();
    // All other windows are opened without a context, and then with the text of each confirmation.
    std::vector<Value> commonContexts = {{}};
    for (const auto& setup : Content::LoadAll<Window::Util::ConfirmationWindowSetup>()) commonContexts.emplace_back(setup);
    int textCount = 0;
    for (const Ref<LanguageTexts>& texts : Content::LoadAll<LanguageTexts>("Texts")) {
        ASSERT_TRUE(Localization::SetLanguage(texts->Name()));
        for (const Ref<Window::WindowDefinition>& definition : Content::LoadAll<Window::WindowDefinition>()) {
            const auto special = specialContexts.find(definition->ID);
            std::vector<Value> contexts = special == specialContexts.end() ? commonContexts : std::vector{special->second};
            if (definition->ID == "WeaponsDealer") contexts = dealerContexts;
            for (const Value& context : contexts) {
                const auto window = windows.OpenWindowOnRoot(definition, context);
                ASSERT_TRUE(window);
                World.RunFor(0.1);
                ExpectTextsFit(*window->RootSceneObject());
                textCount += CountTexts(*window->RootSceneObject());
                windows.CloseWindowImmediately(window);
            }
        }
    }
    EXPECT_GT(textCount, 10);
}

TEST_F(AuthoredViewsTest, AllTextsOutsideWindowsFitInEveryLanguage) {
    for (const Ref<LanguageTexts>& texts : Content::LoadAll<LanguageTexts>("Texts")) {
        ASSERT_TRUE(Localization::SetLanguage(texts->Name()));
        for (const char* name :
             {"Consent/Terms", "Consent/PersonalAdverts", "CustomBugReport/CustomBugReportSheet", "Hud/FeatureMessage",
              "Adverts/Interstitial", "Adverts/Video", "Adverts/OfferWall", "Adverts/Posters/Pizza", "Adverts/Posters/Crates",
              "Adverts/Posters/DanceSchool", "Adverts/Posters/Barrels", "Adverts/Posters/Capes", "Comics/Pages/Rooftops",
              "Comics/Pages/Courier", "Comics/Pages/Hero", "Comics/Pages/Sunday"}) {
            SceneObject* object = Instantiate(Content::Load<SceneObject>(name));
            ExpectTextsFit(*object);
            EXPECT_GT(CountTexts(*object), 0) << name;
            DestroyNow(object);
        }
        // The bubble of a hint grows with its text.
        constexpr float MaxHintWidth = 720;
        SceneObject* hint = Instantiate(Content::Load<SceneObject>("Hud/TutorialHint"));
        const auto& bubble = static_cast<const RectTransform&>(hint->GetTransform().Child(0));
        ALabel& text = *TapBot::FindInTree(*hint, "Text")->Get<ALabel>();
        for (const char* term : {"Hints/InTime", "Hints/LookUp", "Hints/Barrel", "Hints/Hostage"}) {
            text.SetText(Localization::Translate(term));
            World.RunFrame();
            EXPECT_GT(bubble.Size().x, text.PreferredWidth()) << text.Text();
            EXPECT_LT(bubble.Size().x, MaxHintWidth) << text.Text();
            EXPECT_GT(bubble.Size().y, text.PreferredHeight()) << text.Text();
        }
        DestroyNow(hint);
    }
}

TEST_F(AuthoredViewsTest, EachPassedCheckpointLightsUpItsFlag) {
    auto& gameplay = *KelmarGame::Service<Kelmar::Gameplay::GameplayManager>();
    ASSERT_TRUE(World.RunUntil([&] { return gameplay.CurrentLevelInstance(); }));
    World.RunFrame();
    const SceneObject& display = *Scenes::FindObject("Checkpoints");
    const auto areFlagsLit = [&] {
        std::vector<AToggleableBehaviour*> flags;
        display.GetAllInTree(flags);
        std::vector<bool> areLit;
        for (const AToggleableBehaviour* flag : flags) areLit.push_back(flag->State());
        return areLit;
    };
    EXPECT_EQ(areFlagsLit(), std::vector<bool>{}) << "the first level has no checkpoint before its end";

    gameplay.SkipLevel();
    ASSERT_TRUE(World.RunUntil([&] { return !areFlagsLit().empty(); }));
    EXPECT_EQ(areFlagsLit(), std::vector({false, false}));

    const auto& sparks = *TapBot::FindInTree(display, "Sparks")->Get<ParticleSystem>();
    const auto passCheckpoint = [&](std::size_t index) {
        auto& level = *gameplay.CurrentLevelInstance();
        level.OnCheckpointPassed(*level.WaypointChains()[index].Waypoints.front());
        gameplay.SignalCheckpointProgressChanged.Dispatch({});
    };
    passCheckpoint(1);
    EXPECT_EQ(areFlagsLit(), std::vector({true, false}));
    EXPECT_FALSE(sparks.Particles().empty());

    World.RunFor(1);
    passCheckpoint(2);
    EXPECT_EQ(areFlagsLit(), std::vector({true, true}));
    EXPECT_TRUE(sparks.Particles().empty()) << "there are no sparks at the end of the level";
}

TEST_F(AuthoredViewsTest, TheNameOfEveryWeaponSkinFitsOnItsCard) {
    using namespace Kelmar::Items::Weapons;
    const auto* card = Instantiate(Content::Load<SceneObject>("Rewards/WeaponSkinReward"));
    const auto& name = *TapBot::FindInTree(*card, "Name")->Get<ALabel>();
    for (const Ref<LanguageTexts>& texts : Content::LoadAll<LanguageTexts>("Texts")) {
        ASSERT_TRUE(Localization::SetLanguage(texts->Name()));
        for (const auto& weapon : Content::LoadAll<WeaponDefinition>())
            for (const auto& skin : Content::LoadAll<WeaponSkins::WeaponSkinDefinition>()) {
                card->Get<View::WeaponSkinDisplay>()->DisplaySkin(weapon, skin);
                EXPECT_LE(name.PreferredHeight(), name.Rectangle().LocalRect().height) << name.Text();
                EXPECT_GE(name.ActualFontSize() / name.FontSize(), 0.7f) << name.Text();
            }
    }
}

TEST_F(AuthoredViewsTest, TimeStaysPausedWhenAnotherWindowOpensAboveThePausingOne) {
    Window::WindowManager& windows = *KelmarGame::WindowMgr();
    const auto openWindow = [&](const char* name) {
        const auto window = windows.OpenWindowOnRoot(Content::Load<Window::WindowDefinition>(std::string("Windows/") + name));
        World.RunFor(0.5);
        return window;
    };
    openWindow("Settings");
    for (const char* name : {"Rate", "Confirmation", "SingleOffer", "Claimed"}) {
        const auto window = openWindow(name);
        EXPECT_EQ(Time::Scale(), 0) << name;
        windows.CloseWindowImmediately(window);
    }
}

TEST_F(AuthoredViewsTest, ScreenPositionsAreConvertedToPositionsOnTheWindowCanvas) {
    const Window::WindowManager& windows = *KelmarGame::WindowMgr();
    const Vec3 screenCenter = windows.TransformScreenPositionToTopUI({Engine::Screen().Width / 2.f, Engine::Screen().Height / 2.f, 0});
    EXPECT_LT(glm::distance(screenCenter, windows.TopUI()->Position()), 0.01f);
    EXPECT_LT(glm::distance(windows.TransformScreenPositionToWindowSpace(Vec3(0)), windows.TransformScreenPositionToTopUI(Vec3(0))), 0.01f);
}

TEST_F(AuthoredViewsTest, EveryScreenOpensAndCloses) {
    const std::string firstScreen = KelmarGame::ScreenMgr()->CurrentScreenID();
    const std::size_t sceneCount = Scenes::Loaded().size();
    const auto sceneFolder = std::filesystem::path(Content::FindFile("Scenes/Start")).parent_path();
    std::vector<std::string> screens;
    for (const auto& file : std::filesystem::directory_iterator(sceneFolder))
        if (file.is_regular_file() && file.path().stem() != "Start") screens.push_back(file.path().stem());
    screens.push_back(firstScreen);
    for (const std::string& screen : screens) {
        EXPECT_TRUE(KelmarGame::ScreenMgr()->ChangeScreen(screen));
        EXPECT_TRUE(World.RunUntil([] { return IsScreenReady(); })) << screen << " never opens";
        World.RunFor(0.2);
        EXPECT_EQ(KelmarGame::ScreenMgr()->CurrentScreenID(), screen);
        EXPECT_TRUE(KelmarGame::ScreenMgr()->ActiveSceneController()->HasFocus()) << screen;
        std::vector<Graphic*> graphics;
        Scenes::FindAll(graphics);
        for (const Graphic* graphic : graphics)
            EXPECT_TRUE(graphic->GetSceneObject().FindUpwards<Canvas>()) << graphic->Name() << " is not on a canvas and is never drawn";
    }
    EXPECT_EQ(Scenes::Loaded().size(), sceneCount);
    EXPECT_EQ(World.ConsumeWarnings(), std::vector<std::string>());
}

TEST_F(AuthoredViewsTest, PanelsSlideOutOfTheWholeScreenEvenBesideANotch) {
    constexpr int Width = 540, Height = 1200;
    constexpr float NotchHeight = 85, RoundedCornerHeight = 30;
    SetScreen({.Width = Width, .Height = Height, .SafeArea{0, RoundedCornerHeight, Width, Height - RoundedCornerHeight - NotchHeight}});
    for (const char* screen : {"Outfits", "Level"}) {  // reloads the level's screen, so that its panels use the new screen size
        ASSERT_TRUE(KelmarGame::ScreenMgr()->ChangeScreen(screen));
        ASSERT_TRUE(World.RunUntil([] { return IsScreenReady(); }));
    }
    std::vector<Kelmar::UI::SlideIn*> panels;
    Scenes::FindAll(panels);
    EXPECT_GT(panels.size(), 5u);
    for (Kelmar::UI::SlideIn* panel : panels) panel->SetStateOut();
    World.RunFrame();
    for (const Kelmar::UI::SlideIn* panel : panels) {
        const RectTransform& rectangle = RectTransform::Require(*panel, "");
        const Camera& camera = *panel->GetSceneObject().FindUpwards<Canvas>()->WorldCamera();
        const Vec2 min(camera.WorldToScreen(rectangle.PointToWorld(Vec3(rectangle.LocalRect().Min(), 0))));
        const Vec2 max(camera.WorldToScreen(rectangle.PointToWorld(Vec3(rectangle.LocalRect().Max(), 0))));
        const bool isOutside = min.x >= Width || max.x <= 0 || min.y >= Height || max.y <= 0;
        EXPECT_TRUE(isOutside) << panel->Name();
    }
}

TEST_F(AuthoredViewsTest, ASecretLevelClaimedOnAnotherScreenStartsAndCanBeLeft) {
    const auto activeFlowId = [] {
        return Orvik::Core::AGame::Service<Kelmar::Worlds::GameProgressManager>()->ActiveGameFlow()->GameFlowID();
    };
    auto& gameplay = *Orvik::Core::AGame::Service<Kelmar::Gameplay::GameplayManager>();
    ASSERT_TRUE(KelmarGame::ScreenMgr()->ChangeScreen("Outfits"));
    ASSERT_TRUE(World.RunUntil([] { return IsScreenReady(); }));
    Kelmar::Rewards::SecretLevelReward::SecretLevelRewardClaimer claimer;
    Kelmar::Rewards::SecretLevelReward::SecretLevelRewardInstance reward;
    claimer.TryClaim(&reward);
    ASSERT_TRUE(World.RunUntil([] { return IsScreenReady() && KelmarGame::ScreenMgr()->CurrentScreenID() == "Level"; }));
    const auto level = gameplay.CurrentLevelInstance()->LevelIdentifier();
    EXPECT_TRUE(std::dynamic_pointer_cast<const Kelmar::Level::Identification::LevelIdentifierSecret>(level));

    Window::WindowManager& windows = *KelmarGame::WindowMgr();
    const auto window = windows.OpenWindowOnRoot(Content::Load<Window::WindowDefinition>("Windows/LevelFail"),
                                                 std::make_shared<Kelmar::Windows::Contexts::LevelFailContext>(level, nullptr, 0, false));
    World.RunFor(1.5);
    std::vector<Kelmar::Worlds::View::ButtonChangeGameFlow*> leaveButtons;
    window->RootSceneObject()->GetAllInTree(leaveButtons);
    ASSERT_EQ(leaveButtons.size(), 1u);
    leaveButtons[0]->Button->SignalClicked().Dispatch();
    EXPECT_TRUE(World.RunUntil([&] { return !windows.IsWindowOpened(window); }));
    EXPECT_EQ(activeFlowId(), Kelmar::Worlds::GameFlowID::Main);
    EXPECT_TRUE(std::dynamic_pointer_cast<const Kelmar::Level::Identification::LevelIdentifierDefault>(
        gameplay.CurrentLevelInstance()->LevelIdentifier()));
    EXPECT_EQ(World.ConsumeWarnings(), std::vector<std::string>());
}

}  // namespace
