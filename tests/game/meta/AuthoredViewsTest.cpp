#include <gtest/gtest.h>

#include <filesystem>

#include "engine/content/Content.h"
#include "engine/core/Math.h"
#include "engine/platform/Device.h"
#include "engine/scene/Loop.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/Scene.h"
#include "engine/text/Label.h"
#include "engine/text/Localization.h"
#include "framework/core/game/KelmarGame.h"
#include "framework/view/screen/ScreenManager.h"
#include "framework/view/window/CachedRenderTextures.h"
#include "framework/view/window/ConfirmationWindow.h"
#include "framework/view/window/WindowManager.h"
#include "game/items/offers/LimitedOffers.h"
#include "tests/support/Consent.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Orvik::View;
using Kelmar::KelmarGame;

namespace {

// The whole game, with every window and screen that it ships.
struct AuthoredViewsTest : testing::Test {
    AuthoredViewsTest() {
        AgreeToEverything();
        Loop::Start("Scenes/Start");
        if (!World.StepUntil([] { return KelmarGame::ScreenMgr() && IsSettled(); }, 0.001))
            throw std::runtime_error("the first screen never opened");
        const auto price = std::make_shared<Orvik::CurrencySystem::CurrencyAmountInt>("Coins", 200);
        KelmarGame::Service<Kelmar::Entities::LimitedOffers::LimitedOfferManager>()->TryCreateOffer(price, false);  // its window needs one
    }
    static bool IsSettled() { return !KelmarGame::ScreenMgr()->IsChanging() && KelmarGame::ScreenMgr()->ActiveSceneController(); }

    TemporaryDataFolder Saves;
    TestWorld World{TestWorld::Content::Shipped};
};

std::size_t CountObjects(const Window::WindowManager& windows) {
    std::vector<Transform*> all;
    for (const Ref<Transform>& layer : {windows.TopUI(), windows.MainUI(), windows.BottomUI()}) layer->GetSceneObject().GetBelow(all, true);
    return all.size();
}

TEST_F(AuthoredViewsTest, EveryWindowOpensAndClosesAndLeavesNothingBehind) {
    Window::WindowManager& windows = *KelmarGame::WindowMgr();
    std::size_t objects = 0;
    for (int round = 0; round < 2; ++round) {
        for (const Ref<Window::WindowDefinition>& definition : Content::LoadAll<Window::WindowDefinition>()) {
            int closed = 0;
            const auto window = windows.OpenWindowOnRoot(definition, {}, [&](const Window::WindowReturnData&) { ++closed; });
            ASSERT_TRUE(window) << definition->ID;
            EXPECT_TRUE(World.StepUntil([&] { return window->State() == Window::WindowState::Opened; }))
                << definition->ID << " never opens";
            World.Step(0.2);
            EXPECT_TRUE(windows.CloseWindow(window)) << definition->ID;
            EXPECT_TRUE(World.StepUntil([&] { return !windows.IsWindowOpened(window); })) << definition->ID << " never closes";
            World.Frame();
            EXPECT_EQ(closed, 1) << definition->ID;
            EXPECT_TRUE(KelmarGame::ScreenMgr()->ActiveSceneController()->HasFocus()) << definition->ID;
        }
        if (round == 0) objects = CountObjects(windows);  // windows that are kept were made now
    }
    EXPECT_GT(objects, 3u) << "there are no windows";
    EXPECT_EQ(CountObjects(windows), objects);
    EXPECT_TRUE(Window::CachedRenderTextures::ActiveRenderTextures().empty());
    EXPECT_EQ(World.TakeFaults(), std::vector<std::string>());
}

// Opened with each context that the content has for it, in each language.
TEST_F(AuthoredViewsTest, EveryTextOfAWindowFitsItsPlace) {
    Window::WindowManager& windows = *KelmarGame::WindowMgr();
    std::vector<Value> contexts = {{}};
    for (const auto& setup : Content::LoadAll<Window::Util::ConfirmationWindowSetup>()) contexts.emplace_back(setup);
    int seen = 0;
    for (const Ref<LanguageTexts>& texts : Content::LoadAll<LanguageTexts>("Texts")) {
        ASSERT_TRUE(Localization::SetLanguage(texts->Name()));
        for (const Ref<Window::WindowDefinition>& definition : Content::LoadAll<Window::WindowDefinition>())
            for (const Value& context : contexts) {
                const auto window = windows.OpenWindowOnRoot(definition, context);
                ASSERT_TRUE(window);
                World.Step(0.1);
                std::vector<ALabel*> labels;
                window->RootSceneObject()->GetBelow(labels);
                for (const ALabel* label : labels) {
                    const Rect place = label->Rectangle().LocalRect();
                    const float size = label->Wrap() ? label->PreferredHeight() : label->PreferredWidth();
                    EXPECT_LE(size, label->Wrap() ? place.height : place.width) << texts->Name() << ": " << label->Text();
                    seen += !label->Text().empty();
                }
                windows.CloseWindowImmediately(window);
            }
    }
    EXPECT_GT(seen, 10);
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
        EXPECT_TRUE(World.StepUntil([] { return IsSettled(); })) << screen << " never opens";
        World.Step(0.2);
        EXPECT_EQ(KelmarGame::ScreenMgr()->CurrentScreenID(), screen);
        EXPECT_TRUE(KelmarGame::ScreenMgr()->ActiveSceneController()->HasFocus()) << screen;
    }
    EXPECT_EQ(Scenes::Loaded().size(), scenes);
    EXPECT_EQ(World.TakeFaults(), std::vector<std::string>());
}

}  // namespace
