#include "game/meta/kit/ModularWindow.h"

#include <gtest/gtest.h>

#include "engine/scene/SceneObject.h"
#include "framework/sequencing/sequencer/Sequencer.h"
#include "framework/view/window/WindowManager.h"
#include "tests/framework/view/ViewWorld.h"

using namespace Engine;
using namespace Kelmar;
using namespace Orvik::View::Window;

namespace {

struct Score : virtual AnyObject {
    explicit Score(int points) : Points(points) {}
    int Points;
};

std::string CallLog;

class ScoreWindow : public KelmarWindowController<Score> {
public:
    static void Describe(TypeBuilder<ScoreWindow>& type) { type.Base<KelmarWindowController>(); }
    using KelmarWindowController::PrepareToOpenWindow;
    void PrepareToOpenWindow(const ContextPtr& context) override { CallLog += context ? "typed " : "none "; }
};
class ScoreView : public AModularViewBehaviourOf<Score> {
public:
    static void Describe(TypeBuilder<ScoreView>& type) { type.Base<AModularViewBehaviourOf>(); }
    using AModularViewBehaviourOf::InitializeWithContext;

protected:
    void InitializeWithContext(const ContextPtr& context) override { CallLog += std::to_string(context->Points) + " "; }
    void OnParentClosed(IModularView&) override { CallLog += "closed "; }
};

}  // namespace

TEST(ModularWindow, ViewsReceiveTheContextOfTheirWindow) {
    TestWorld world;
    RegisterType<ScoreWindow>();
    RegisterType<ScoreView>();
    CallLog.clear();
    SceneObject& windowObject = SceneObject::Make("Window", {}, true);
    auto& window = windowObject.Add<ScoreWindow>();
    SceneObject::Make("Score", &windowObject.GetTransform(), true).Add<ScoreView>();
    window.PrepareToOpenWindow(Value(std::make_shared<Score>(7)));
    window.OnShowView(nullptr);
    EXPECT_EQ(std::exchange(CallLog, {}), "typed 7 ");
    window.OnHideView(nullptr);
    window.OnShowView(nullptr);
    window.PrepareToOpenWindow(Value(std::make_shared<Score>(8)));
    EXPECT_EQ(std::exchange(CallLog, {}), "7 8 typed ") << "a view that is shown again receives each context once";
    window.OnWindowClosed(false);
    window.PrepareToOpenWindow(Value(5));  // a context of another type
    EXPECT_EQ(std::exchange(CallLog, {}), "closed none ");
}

TEST(WindowSequenceAction, CompletesWhenItsWindowIsClosedEarly) {
    Views::ViewWorld world;
    for (const WindowState completion : {WindowState::Opened, WindowState::Closing, WindowState::Closed}) {
        const auto action = std::make_shared<WindowSequenceAction>(world.Definition("WindowPopDefinition"), completion);
        action->Update(0);
        EXPECT_FALSE(action->IsCompleted());
        EXPECT_TRUE(world.Windows->CloseWindowImmediately("Pop"));
        EXPECT_TRUE(action->IsCompleted()) << static_cast<int>(completion);
    }
}
