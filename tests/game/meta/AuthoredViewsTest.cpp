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
#include "game/items/kinds/WeaponSkinDefinition.h"
#include "game/items/offers/LimitedOffers.h"
#include "game/items/rewards/GlobalRewardClaimer.h"
#include "game/items/rewards/OutfitUnlocking.h"
#include "game/items/rewards/VideoButton.h"
#include "game/items/vendors/WeaponsVendor.h"
#include "game/meta/kit/slides/SlideIn.h"
#include "tests/support/Consent.h"
#include "tests/support/TapBot.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Orvik::View;
using Kelmar::KelmarGame;

namespace {

// The whole game, with every window and screen that it ships.
struct AuthoredViewsTest : testing::Test {
    AuthoredViewsTest() {
        GrantAllConsents();
        Loop::Start("Scenes/Start");
        if (!World.RunUntil([] { return KelmarGame::ScreenMgr() && IsSettled(); }, 0.001))
            throw std::runtime_error("the first screen never opened");
        const auto price = std::make_shared<Orvik::CurrencySystem::CurrencyAmountInt>("Coins", 200);
        KelmarGame::Service<Kelmar::Entities::LimitedOffers::LimitedOfferManager>()->TryCreateOffer(price, false);  // its window needs one
    }
    // What the game opens its windows with.
    static std::map<std::string, Value> Contexts(Kelmar::Windows::Contexts::LevelSuccessContext::CurrencyUpdates gains = {}) {
        using namespace Kelmar::Windows::Contexts;
        const auto level = std::make_shared<Kelmar::Level::Identification::LevelIdentifierDefault>(127, 0);
        const auto reward = std::make_shared<Orvik::Rewards::CurrencyRewards::CurrencyIntRewardDefinition>(
            Content::Load<Orvik::CurrencySystem::Definitions::ABaseCurrencyDefinition>("Currencies/Coins"), 30);
        return {
            {"LevelSuccess", std::make_shared<LevelSuccessContext>(level, nullptr, true, 1, 2, reward, std::move(gains))},
            {"LevelFail", std::make_shared<LevelFailContext>(level, nullptr, 1, true)},
            {"NewOutfit", std::make_shared<NewOutfitContext>(
                              level, *Kelmar::Items::_Common::ItemsCache<Kelmar::Items::Outfits::OutfitItem>::GetAllItems()[1])},
            {"WeaponsDealer", KelmarGame::Service<Kelmar::Rewards::WeaponsVendor::WeaponsVendorManager>()->TryGenerateOffers()},
            {"LuckyDraw", Content::Load<DataAsset>("Vendors/Draw")},
        };
    }
    static bool IsSettled() { return !KelmarGame::ScreenMgr()->IsChanging() && KelmarGame::ScreenMgr()->ActiveSceneController(); }

    TemporaryDataFolder Saves;
    TestWorld World{TestWorld::Content::Shipped};
};

std::size_t CountObjects(const Window::WindowManager& windows) {
    std::vector<Transform*> all;
    for (const Ref<Transform>& layer : {windows.TopUI(), windows.MainUI(), windows.BottomUI()})
        layer->GetSceneObject().GetAllInTree(all, true);
    return all.size();
}

// Counts the pictures of cameras that draw only on request.
struct LivePictures : DrawSource {
    LivePictures() { Graphics::Add(*this); }
    ~LivePictures() { Graphics::Remove(*this); }
    int Layer() const override { return 0; }
    void Collect(const Camera& camera, DrawList&) override { Count += !camera.IsEnabled(); }
    int Count = 0;
};

TEST_F(AuthoredViewsTest, EveryWindowOpensAndClosesAndLeavesNothingBehind) {
    Window::WindowManager& windows = *KelmarGame::WindowMgr();
    const std::map<std::string, Value> contexts = Contexts();
    LivePictures pictures;
    std::size_t objects = 0;
    int livePictures = 0;
    for (int round = 0; round < 2; ++round) {
        for (const Ref<Window::WindowDefinition>& definition : Content::LoadAll<Window::WindowDefinition>()) {
            int closed = 0;
            const Value context = contexts.contains(definition->ID) ? contexts.at(definition->ID) : Value();
            const auto window = windows.OpenWindowOnRoot(definition, context, [&](const Window::WindowReturnData&) { ++closed; });
            ASSERT_TRUE(window) << definition->ID;
            EXPECT_TRUE(World.RunUntil([&] { return window->State() == Window::WindowState::Opened; })) << definition->ID << " never opens";
            World.RunFor(0.2);
            EXPECT_TRUE(windows.CloseWindow(window)) << definition->ID;
            EXPECT_TRUE(windows.IsWindowOpened(window)) << definition->ID << " is gone at once: a second tap goes through";
            EXPECT_FALSE(window->WindowController()->Get<CanvasGroup>()->IsInteractable()) << definition->ID << " takes a second tap";
            EXPECT_TRUE(World.RunUntil([&] { return !windows.IsWindowOpened(window); })) << definition->ID << " never closes";
            World.RunFrame();
            livePictures += std::exchange(pictures.Count, 0);
            World.RunFrame();
            EXPECT_EQ(pictures.Count, 0) << definition->ID << " still draws";
            EXPECT_EQ(closed, 1) << definition->ID;
            EXPECT_TRUE(KelmarGame::ScreenMgr()->ActiveSceneController()->HasFocus()) << definition->ID;
        }
        if (round == 0) objects = CountObjects(windows);  // windows that are kept were made now
    }
    EXPECT_GT(objects, 3u) << "there are no windows";
    EXPECT_GT(livePictures, 0);
    EXPECT_EQ(CountObjects(windows), objects);
    EXPECT_TRUE(Window::CachedRenderTextures::ActiveRenderTextures().empty());
    EXPECT_EQ(World.ConsumeWarnings(), std::vector<std::string>());
}

TEST_F(AuthoredViewsTest, WhoTakesALevelsBonusGoesOnWithAllHisMoney) {
    Window::WindowManager& windows = *KelmarGame::WindowMgr();
    auto& money = *KelmarGame::Service<Orvik::CurrencySystem::Global::ICurrencyManager>();
    const auto gain = money.AddCurrencySilent(Orvik::CurrencySystem::CurrencyAmountInt("Coins", 30));
    const auto window = windows.OpenWindowOnRoot(Ref<Window::WindowDefinition>(windows.GetWindowDefinitionFromID("LevelSuccess")),
                                                 Contexts({gain}).at("LevelSuccess"));
    ASSERT_TRUE(World.RunUntil([&] { return window->State() == Window::WindowState::Opened; }));
    TapBot::Find("Bonus")->Get<Kelmar::Adverts::VideoButton>()->SignalVideoWatched.Dispatch();
    World.RunFor(0.1);
    EXPECT_TRUE(TapBot::Tap("Next")) << "nothing else leads on";
    World.RunFor(4);
    EXPECT_FALSE(windows.IsWindowOpened(window));
    for (const char* name : {"Currencies/Coins", "Currencies/Gems"}) {
        const auto* pocket = money.GetCurrencyPocket<int>(Content::Load<Orvik::CurrencySystem::Definitions::ABaseCurrencyDefinition>(name));
        EXPECT_GT(pocket->Value(), 0) << name;
        EXPECT_EQ(pocket->DisplayValue(), pocket->Value()) << name;
    }
}

TEST_F(AuthoredViewsTest, FiguresOnCardsTakeTurnsButNewOnesShowAtOnce) {
    KelmarGame::ScreenMgr()->ChangeScreen("Outfits");
    ASSERT_TRUE(World.RunUntil([] { return KelmarGame::ScreenMgr()->CurrentScreenID() == "Outfits" && IsSettled(); }, 0.001));
    World.RunFrame();
    LivePictures pictures;
    const auto drawn = [&] {
        World.RunFrame();
        return std::exchange(pictures.Count, 0);
    };
    for (int i = 0; i < 6; ++i) EXPECT_EQ(drawn(), 2) << i;
    auto* gallery = Scenes::FindFirst<Kelmar::View::ItemSelect::OutfitSelect::OutfitSelectView>();
    gallery->GoToNextPage();
    gallery->GoToPreviousPage();
    EXPECT_EQ(drawn(), 6);
}

static int ExpectTheTextsFit(const SceneObject& root) {
    std::vector<ALabel*> labels;
    root.GetAllInTree(labels);
    for (const ALabel* label : labels) {
        const Rect place = label->Rectangle().LocalRect();
        const float shrunk = label->ShownFontSize() / label->FontSize();
        EXPECT_GE(shrunk, 0.7f) << Localization::Language() << " is too small to read: " << label->Text();
        const float size = label->WrapsLines() ? label->PreferredHeight() : label->PreferredWidth() * shrunk - 0.01f;
        EXPECT_LE(size, label->WrapsLines() ? place.height : place.width) << Localization::Language() << ": " << label->Text();
    }
    return static_cast<int>(std::ranges::count_if(labels, [](const ALabel* label) { return !label->Text().empty(); }));
}

// Opened with each context that the content has for it, in each language.
TEST_F(AuthoredViewsTest, EveryTextOfAWindowFitsItsPlace) {
    Window::WindowManager& windows = *KelmarGame::WindowMgr();
    const std::map<std::string, Value> own = Contexts();
    std::vector<Value> contexts = {{}};
    for (const auto& setup : Content::LoadAll<Window::Util::ConfirmationWindowSetup>()) contexts.emplace_back(setup);
    int seen = 0;
    for (const Ref<LanguageTexts>& texts : Content::LoadAll<LanguageTexts>("Texts")) {
        ASSERT_TRUE(Localization::SetLanguage(texts->Name()));
        for (const Ref<Window::WindowDefinition>& definition : Content::LoadAll<Window::WindowDefinition>())
            for (const Value& context : own.contains(definition->ID) ? std::vector{own.at(definition->ID)} : contexts) {
                const auto window = windows.OpenWindowOnRoot(definition, context);
                ASSERT_TRUE(window);
                World.RunFor(0.1);
                seen += ExpectTheTextsFit(*window->RootSceneObject());
                windows.CloseWindowImmediately(window);
            }
    }
    EXPECT_GT(seen, 10);
}

TEST_F(AuthoredViewsTest, WhatIsSaidOutsideWindowsFitsItsPlace) {
    for (const Ref<LanguageTexts>& texts : Content::LoadAll<LanguageTexts>("Texts")) {
        ASSERT_TRUE(Localization::SetLanguage(texts->Name()));
        for (const char* name : {"Consent/Terms", "Consent/PersonalAdverts", "CustomBugReport/CustomBugReportSheet", "Hud/FeatureMessage",
                                 "Adverts/Interstitial", "Adverts/Video"}) {
            SceneObject* object = Instantiate(Content::Load<SceneObject>(name));
            EXPECT_GT(ExpectTheTextsFit(*object), 0) << name;
            DestroyNow(object);
        }
        SceneObject* hint = Instantiate(Content::Load<SceneObject>("Hud/TutorialHint"));
        for (const char* term : {"Hints/InTime", "Hints/LookUp", "Hints/Barrel", "Hints/Spare"}) {
            TapBot::FindInTree(*hint, "Text")->Get<ALabel>()->SetText(Localization::Translate(term));
            ExpectTheTextsFit(*hint);
        }
    }
}

TEST_F(AuthoredViewsTest, EveryWeaponsLookIsNamedWithinItsCard) {
    using namespace Kelmar::Items::Weapons;
    const auto* card = Instantiate(Content::Load<SceneObject>("Rewards/WeaponSkinReward"));
    const auto& name = *TapBot::FindInTree(*card, "Name")->Get<ALabel>();
    for (const Ref<LanguageTexts>& texts : Content::LoadAll<LanguageTexts>("Texts")) {
        ASSERT_TRUE(Localization::SetLanguage(texts->Name()));
        for (const auto& weapon : Content::LoadAll<WeaponDefinition>())
            for (const auto& skin : Content::LoadAll<WeaponSkins::WeaponSkinDefinition>()) {
                card->Get<View::WeaponSkinDisplay>()->DisplaySkin(weapon, skin);
                EXPECT_LE(name.PreferredHeight(), name.Rectangle().LocalRect().height) << name.Text();
                EXPECT_GE(name.ShownFontSize() / name.FontSize(), 0.7f) << name.Text();
            }
    }
}

TEST_F(AuthoredViewsTest, NoWindowLetsTimeRunAboveOneThatHoldsIt) {
    Window::WindowManager& windows = *KelmarGame::WindowMgr();
    const auto open = [&](const char* name) {
        const auto window = windows.OpenWindowOnRoot(Content::Load<Window::WindowDefinition>(std::string("Windows/") + name));
        World.RunFor(0.5);
        return window;
    };
    open("Settings");
    for (const char* name : {"Rate", "Confirmation", "SingleOffer", "Claimed"}) {
        const auto window = open(name);
        EXPECT_EQ(Time::Scale(), 0) << name;
        windows.CloseWindowImmediately(window);
    }
}

TEST_F(AuthoredViewsTest, APointOfTheScreenIsFoundOnTheWindowsCanvas) {
    const Window::WindowManager& windows = *KelmarGame::WindowMgr();
    const Vec3 middle = windows.TransformScreenPositionToTopUI({Engine::Screen().Width / 2.f, Engine::Screen().Height / 2.f, 0});
    EXPECT_LT(glm::distance(middle, windows.TopUI()->Position()), 0.01f);
    EXPECT_LT(glm::distance(windows.TransformScreenPositionToWindowSpace(Vec3(0)), windows.TransformScreenPositionToTopUI(Vec3(0))), 0.01f);
}

TEST_F(AuthoredViewsTest, EveryScreenOpensAndCloses) {
    const std::string first = KelmarGame::ScreenMgr()->CurrentScreenID();
    const std::size_t scenes = Scenes::Loaded().size();
    std::vector<std::string> screens;
    for (const auto& file : std::filesystem::directory_iterator(std::filesystem::path(Content::FindFile("Scenes/Start")).parent_path()))
        if (file.is_regular_file() && file.path().stem() != "Start") screens.push_back(file.path().stem());
    screens.push_back(first);
    for (const std::string& screen : screens) {
        EXPECT_TRUE(KelmarGame::ScreenMgr()->ChangeScreen(screen));
        EXPECT_TRUE(World.RunUntil([] { return IsSettled(); })) << screen << " never opens";
        World.RunFor(0.2);
        EXPECT_EQ(KelmarGame::ScreenMgr()->CurrentScreenID(), screen);
        EXPECT_TRUE(KelmarGame::ScreenMgr()->ActiveSceneController()->HasFocus()) << screen;
        std::vector<Graphic*> graphics;
        Scenes::FindAll(graphics);
        for (const Graphic* each : graphics) EXPECT_TRUE(each->GetSceneObject().FindUpwards<Canvas>()) << each->Name() << " is never drawn";
    }
    EXPECT_EQ(Scenes::Loaded().size(), scenes);
    EXPECT_EQ(World.ConsumeWarnings(), std::vector<std::string>());
}

TEST_F(AuthoredViewsTest, WhatLeavesTheLevelsPictureIsNotSeenBesideANotchEither) {
    constexpr float NotchHeight = 85, Rounding = 30;
    SetScreen({.Width = 540, .Height = 1200, .SafeArea{0, Rounding, 540, 1200 - Rounding - NotchHeight}});
    for (const char* screen : {"Outfits", "Level"}) {  // the second one measures the new screen
        ASSERT_TRUE(KelmarGame::ScreenMgr()->ChangeScreen(screen));
        ASSERT_TRUE(World.RunUntil([] { return IsSettled(); }));
    }
    std::vector<Kelmar::UI::SlideIn*> panels;
    Scenes::FindAll(panels);
    EXPECT_GT(panels.size(), 5u);
    for (Kelmar::UI::SlideIn* panel : panels) panel->SetStateOut();
    World.RunFrame();
    for (const Kelmar::UI::SlideIn* panel : panels) {
        const RectTransform& rectangle = RectTransform::Require(*panel, "");
        const Camera& camera = *panel->GetSceneObject().FindUpwards<Canvas>()->WorldCamera();
        const Vec2 low(camera.WorldToScreen(rectangle.PointToWorld(Vec3(rectangle.LocalRect().Min(), 0))));
        const Vec2 high(camera.WorldToScreen(rectangle.PointToWorld(Vec3(rectangle.LocalRect().Max(), 0))));
        EXPECT_TRUE(low.x >= 540 || high.x <= 0 || low.y >= 1200 || high.y <= 0) << panel->Name();
    }
}

TEST_F(AuthoredViewsTest, ASecretLevelClaimedOnAnotherScreenBeginsAndCanBeGivenUp) {
    const auto flow = [] { return Orvik::Core::AGame::Service<Kelmar::Worlds::GameProgressManager>()->ActiveGameFlow()->GameFlowID(); };
    auto& gameplay = *Orvik::Core::AGame::Service<Kelmar::Gameplay::GameplayManager>();
    ASSERT_TRUE(KelmarGame::ScreenMgr()->ChangeScreen("Outfits"));
    ASSERT_TRUE(World.RunUntil([] { return IsSettled(); }));
    Kelmar::Rewards::SecretLevelReward::SecretLevelRewardClaimer claimer;
    Kelmar::Rewards::SecretLevelReward::SecretLevelRewardInstance reward;
    claimer.TryClaim(&reward);
    ASSERT_TRUE(World.RunUntil([] { return IsSettled() && KelmarGame::ScreenMgr()->CurrentScreenID() == "Level"; }));
    const auto level = gameplay.CurrentLevelInstance()->LevelIdentifier();
    EXPECT_TRUE(std::dynamic_pointer_cast<const Kelmar::Level::Identification::LevelIdentifierSecret>(level));

    Window::WindowManager& windows = *KelmarGame::WindowMgr();
    const auto window = windows.OpenWindowOnRoot(Content::Load<Window::WindowDefinition>("Windows/LevelFail"),
                                                 std::make_shared<Kelmar::Windows::Contexts::LevelFailContext>(level, nullptr, 0, false));
    World.RunFor(1.5);
    std::vector<Kelmar::Worlds::View::ButtonChangeGameFlow*> ways;
    window->RootSceneObject()->GetAllInTree(ways);
    ASSERT_EQ(ways.size(), 1u);
    ways[0]->Button->SignalClicked().Dispatch();
    EXPECT_TRUE(World.RunUntil([&] { return !windows.IsWindowOpened(window); }));
    EXPECT_EQ(flow(), Kelmar::Worlds::GameFlowID::Main);
    EXPECT_TRUE(std::dynamic_pointer_cast<const Kelmar::Level::Identification::LevelIdentifierDefault>(
        gameplay.CurrentLevelInstance()->LevelIdentifier()));
    EXPECT_EQ(World.ConsumeWarnings(), std::vector<std::string>());
}

}  // namespace
