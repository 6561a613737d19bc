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
std::string Hint() {  // of the last tap
    std::vector<UI::HintMessageController*> hints;
    Scenes::FindAll(hints);
    std::vector<Localize*> texts;
    for (const auto* hint : hints) hint->GetSceneObject().GetAllInTree(texts);
    return texts.empty() ? "none" : texts.back()->Term();
}
}  // namespace

TEST(VideoButton, SaysWhyThereIsNoVideo) {
    const TemporaryDataFolder folder;
    TestWorld world(TestWorld::Content::Shipped);
    SceneObject::Make("Game").Add<KelmarGame>();
    auto& windows = *Instantiate(Content::Load<Orvik::View::Window::WindowManager>("Managers/Windows"));
    windows.StartRoutine(windows.LoadingRoutine());
    ASSERT_TRUE(world.RunUntil([] { return KelmarGame::WindowMgr() != nullptr; }));
    auto& button = *Instantiate(Content::Load<Adverts::VideoButton>("Windows/Parts/VideoButton"), KelmarGame::WindowMgr()->TopUI());
    std::string heard;
    button.SignalVideoNotAvailable.AddListener([&] { heard += "refused "; });
    button.SignalVideoWatched.AddListener([&] { heard += "watched "; });
    const auto tap = [&] {
        world.RunFor(1.1);  // the last hint is gone
        EXPECT_EQ(Hint(), "none");
        button.Button()->SignalClicked().Dispatch();
        return Hint();
    };
    SetNetworkReachable(true);
    EXPECT_EQ(tap(), "Hints/TryAgainLater") << "nobody brings adverts";
    SetNetworkReachable(false);
    EXPECT_EQ(tap(), "Hints/Offline");
    button.SuppressWithMessage("Price/Free");
    EXPECT_EQ(tap(), "Price/Free");
    button.ResetSuppression();
    EXPECT_EQ(heard, "refused refused ");
    button.SetIsBypassed(true);
    EXPECT_EQ(tap(), "none");
    EXPECT_EQ(heard, "refused refused watched ");
}
