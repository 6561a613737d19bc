#include "game/items/rewards/VideoButton.h"

#include <gtest/gtest.h>

#include "engine/content/Content.h"
#include "engine/platform/Device.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/Scene.h"
#include "engine/text/Localization.h"
#include "engine/ui/Controls.h"
#include "framework/core/game/KelmarGame.h"
#include "framework/view/window/WindowManager.h"
#include "game/meta/kit/messages/Messages.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Kelmar;

namespace {
std::string FindLatestHintTerm() {
    std::vector<UI::HintMessageController*> hints;
    Scenes::FindAll(hints);
    std::vector<Localize*> labels;
    for (const auto* hint : hints) hint->GetSceneObject().GetAllInTree(labels);
    return labels.empty() ? "none" : labels.back()->Term();
}
}  // namespace

TEST(VideoButton, ShowsWhyNoVideoIsAvailable) {
    const TemporaryDataFolder folder;
    TestWorld world(TestWorld::Content::Shipped);
    SceneObject::Make("Game").Add<KelmarGame>();
    auto& windows = *Instantiate(Content::Load<Orvik::View::Window::WindowManager>("Managers/Windows"));
    windows.StartRoutine(windows.LoadingRoutine());
    ASSERT_TRUE(world.RunUntil([] { return KelmarGame::WindowMgr() != nullptr; }));
    auto& button = *Instantiate(Content::Load<Adverts::VideoButton>("Windows/Parts/VideoButton"), KelmarGame::WindowMgr()->TopUI());
    std::string events;
    button.SignalVideoNotAvailable.AddListener([&] { events += "refused "; });
    button.SignalVideoWatched.AddListener([&] { events += "watched "; });
    const auto tapAndGetHint = [&] {
        world.RunFor(1.1);  // until the previous hint has disappeared
        EXPECT_EQ(FindLatestHintTerm(), "none");
        button.Button()->SignalClicked().Dispatch();
        return FindLatestHintTerm();
    };
    SetNetworkReachable(true);
    EXPECT_EQ(tapAndGetHint(), "Hints/TryAgainLater") << "there is no advertising service";
    SetNetworkReachable(false);
    EXPECT_EQ(tapAndGetHint(), "Hints/Offline");
    button.SuppressWithMessage("Price/Free");
    EXPECT_EQ(tapAndGetHint(), "Price/Free");
    button.ResetSuppression();
    EXPECT_EQ(events, "refused refused ");
    button.SetIsBypassed(true);
    EXPECT_EQ(tapAndGetHint(), "none");
    EXPECT_EQ(events, "refused refused watched ");
}
