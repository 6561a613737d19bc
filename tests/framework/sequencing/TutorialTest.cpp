/*
 * Plays whole tutorials in a small UI world and compares what happened, in order, with an expected
 * string. A test fills a list with steps, starts it through the manager and then taps, drags or
 * lets time pass. The controller, the manager's signals, the finish callback and the images append
 * to the same global string, so it also proves the order between them. The manager creates the
 * controller from a template that the fixture assigns. Many tests run the world for 0.3 s between
 * two steps, because the next step is not entered at once and input is blocked until then.
 */
#include <gtest/gtest.h>

#include <set>

#include "engine/content/Content.h"
#include "engine/core/Time.h"
#include "engine/render/Material.h"
#include "engine/render/Shader.h"
#include "engine/scene/Instantiate.h"
#include "engine/text/Label.h"
#include "engine/ui/Controls.h"
#include "framework/saving/remote/RemoteConfigFetcher.h"
#include "framework/saving/remote/RemoteConfigGlobalData.h"
#include "framework/sequencing/tutorials/TutorialConditions.h"
#include "framework/sequencing/tutorials/TutorialController.h"
#include "framework/sequencing/tutorials/TutorialHelpers.h"
#include "framework/sequencing/tutorials/TutorialReferences.h"
#include "framework/sequencing/tutorials/TutorialSpotlight.h"
#include "framework/sequencing/tutorials/TutorialsManager.h"
#include "framework/view/ParentViewBehaviour.h"
#include "framework/view/ViewIdentifier.h"
#include "framework/view/window/CachedRenderTextures.h"
#include "framework/view/window/WindowManager.h"
#include "tests/engine/ui/UiWorld.h"
#include "tests/support/AuthoredField.h"

using namespace Engine;
using namespace Orvik;
using namespace Orvik::Tutorials;
using namespace Orvik::Tutorials::CompletionFlags;
using namespace Orvik::Tutorials::SceneObjectReferences;
using Conditions::ComparisonActivationRule;

namespace {

std::string Events;  // e.g. "+tap ": the step "tap" was entered, "-tap ": it ends, "Key:down ": the object "Key" was pressed
// Taking the events also empties the string. The fixture does this first, because the string is
// global and could still hold events of the test before.
std::string TakeEvents() { return std::exchange(Events, {}); }

struct SampleStep : ATutorialStep {
    static void Describe(TypeBuilder<SampleStep>& type) { type.Base<ATutorialStep>(); }
    SampleStep() = default;
    SampleStep(std::string name, TutorialStepType type) {
        StepName = std::move(name);
        StepType = type;
    }
    // The term is the same for all steps. While Message is empty, the bubble shows the text
    // "Next", as the first test expects.
    std::string GetBubbleTerm() const override { return "Window/Next"; }
    std::string GetBubbleMessage() const override { return Message; }
    std::string Message;
};
struct OtherStep : SampleStep {
    static void Describe(TypeBuilder<OtherStep>& type) { type.Base<SampleStep>(); }
};
class SampleList : public ATutorialStepListOf<SampleStep> {
public:
    static void Describe(TypeBuilder<SampleList>& type) { type.Base<ATutorialStepListOf>(); }
};
// OtherStep derives from SampleStep, but the list templates for the two are unrelated types. A
// SampleController therefore cannot take this list, and starting it throws InvalidCastError.
class OtherList : public ATutorialStepListOf<OtherStep> {
public:
    static void Describe(TypeBuilder<OtherList>& type) { type.Base<ATutorialStepListOf>(); }
};

class SampleController : public ATutorialControllerOf<SampleStep> {
public:
    static void Describe(TypeBuilder<SampleController>& type) { type.Base<ATutorialControllerOf>(); }
    TutorialSpotlightController& Spotlight() const { return *TutorialSpotlight; }

protected:
    // The listeners are added when the controller wakes, before its first step, so the events of
    // that step are logged as well.
    void OnWake() override {
        SignalOnStepEntered.AddListener([](ATutorialStep& step, int) { Events += "+" + step.StepName + " "; });
        SignalOnWillExitStep.AddListener([](ATutorialStep& step, int) { Events += "-" + step.StepName + " "; });
    }
    // The base class enters the step first, then the bubble is shown for it.
    void EnterStep(ATutorialStep& step) override {
        ATutorialControllerOf::EnterStep(step);
        ShowBubble();
    }
};

class SampleManager : public ATutorialsManager {
public:
    static void Describe(TypeBuilder<SampleManager>& type) { type.Base<ATutorialsManager>(); }
    bool IsTutorialFlagCompleted(const TutorialFlag& flag) const override { return Flags.contains(flag.Identifier()); }
    // Flags are kept in memory for the length of a test. The bool is ignored, so a flag can be set
    // but not cleared.
    void SetTutorialFlagCompleted(const TutorialFlag& flag, bool) override { Flags.insert(flag.Identifier()); }
    std::set<std::string> Flags;
};

struct ConstantCondition : Conditions::ICondition {
    static void Describe(TypeBuilder<ConstantCondition>& type) { type.Base<ICondition>(); }
    explicit ConstantCondition(bool value = false) : Value(value) {}
    bool Evaluate() const override { return Value; }
    bool Value;
};
std::shared_ptr<Conditions::ICondition> MakeCondition(bool value) { return std::make_shared<ConstantCondition>(value); }

// Lets a test decide when a step ends: the test calls the stored callback by hand. An empty
// PendingCallback shows that no step is waiting, since Cancel resets it.
struct ManualWait : WaitUntil::ATutorialWaitUntil {
    static void Describe(TypeBuilder<ManualWait>& type) { type.Base<ATutorialWaitUntil>(); }
    void RegisterCallback(Callback<void()> callback) override { PendingCallback = callback; }
    void Cancel() override { PendingCallback = {}; }
    Callback<void()> PendingCallback;
};

struct ThrowingAction : ATutorialAction {
    static void Describe(TypeBuilder<ThrowingAction>& type) { type.Base<ATutorialAction>(); }
    void Execute() override { throw Error("error in an action"); }
};

// Shows which pointer events get past the tutorial to an ordinary object, and with which data,
// since the tutorial can block or change them.
class PointerLogger : public Component, public virtual PointerDownReceiver, public virtual PointerDragReceiver {
public:
    static void Describe(TypeBuilder<PointerLogger>& type) { type.Base<Component>(); }
    void OnPointerDown(PointerEvent& event) override {
        // ":down?" marks a press that hit several objects at once. No test expects it, so a
        // blocker that stays in the list of hovered objects makes the comparison fail.
        const bool isOnlyTarget = event.Hovered.size() == 1;
        Events += Name() + (isOnlyTarget ? ":down " : ":down? ");
    }
    void OnBeginDrag(PointerEvent&) override { Events += Name() + ":begin "; }
    void OnDrag(PointerEvent&) override {}
    void OnEndDrag(PointerEvent& event) override {
        // ":back" means that the drag ended over nothing, and "!" that it ended at another
        // position than it began. "Key:back " without "!" thus stands for a drag that was turned
        // into a return to its start, although the pointer itself had moved.
        const std::string target = event.Hovered.empty() ? ":back" : ":on" + event.Hovered[0]->Name();
        const bool hasMoved = event.Position != event.PressPosition;
        Events += Name() + target + (hasMoved ? "! " : " ");
    }
};

struct TutorialTest : testing::Test {
    // The order counts: the controller type is registered before the template that needs it is
    // loaded, and the template is assigned before a tutorial can start. The frame at the end lets
    // the new objects begin their work.
    TutorialTest() {
        TakeEvents();
        RegisterType<SampleController>();
        SceneObject::Make("Game").Add<Core::DefaultGame>();
        auto* windows = Instantiate(Content::Load<View::Window::WindowManager>("Lessons/Windows"));
        windows->StartRoutine(windows->LoadingRoutine());
        Manager = &SceneObject::Make("Tutorials").Add<SampleManager>();
        SetField(*Manager, "TutorialTemplate", Ref<ATutorialController>(Content::Load<SampleController>("Lessons/Overlay")));
        Manager->TutorialInitialized.AddListener([] { Events += "begun "; });
        Manager->TutorialDeactivated.AddListener([] { Events += "over "; });
        World.RunFrame();
    }
    SampleStep& AddStep(std::string name, TutorialStepType type) { return List.Steps().emplace_back(std::move(name), type); }
    // The callback writes "finished ", and the "over " of the manager's signal comes after it.
    bool StartTutorial() {
        return Manager->TryStartTutorialIfReady(&List, [] { Events += "finished "; });
    }
    // Returns null if no tutorial is running.
    SampleController* RunningController() const { return Scenes::FindFirst<SampleController>(); }
    // The name with "The" appears in step summaries, as in "Click on TheDoor". The value is set
    // directly, so the scene needs no component that provides it.
    Ref<TutorialSceneObjectReference> MakeReference(const Component& component) {
        auto& reference = Content::Make<TutorialSceneObjectReference>();
        reference.SetName("The" + component.Name());
        reference.SetValue(&component.GetSceneObject());
        return &reference;
    }
    Image& MakeImage(std::string name, Rect rectangle) {  // logs how the pointer is used on it
        Image& image = World.MakeImage(std::move(name), *World.RootCanvas, rectangle);
        image.GetSceneObject().Add<PointerLogger>();
        return image;
    }
    static void Tap(Vec2 point) { Drag(point, point); }
    // The three events are sent with no frame in between, so the tutorial has to react within the
    // events themselves. A tap is a drag of no length.
    static void Drag(Vec2 from, Vec2 to) {
        Pointer::Press(UiWorld::CanvasToScreen(from), PointerButton::Primary);
        Pointer::Move(UiWorld::CanvasToScreen(to));
        Pointer::Release(UiWorld::CanvasToScreen(to), PointerButton::Primary);
    }

    // Members are initialized in this order, so the world exists before List is made, and it is
    // destroyed last.
    UiWorld World;
    SampleList& List = Content::Make<SampleList>();
    Ref<SampleManager> Manager;
};

TEST_F(TutorialTest, EachStepWaitsForItsAction) {
    Image &button = MakeImage("Button", {100, 200, 200, 100}), &chest = MakeImage("Chest", {-400, -500, 100, 100});
    Image& key = MakeImage("Key", {300, -500, 60, 60});
    World.MakeImage("Lock", chest, {-20, -20, 40, 40});
    // The null entry must be ignored. The key is hidden by this step and shown again when the next
    // one ends, which makes it available for the drag.
    AddStep("tap", TutorialStepType::TapToContinue).HideOnEnter = {MakeReference(key), nullptr};
    AddStep("click", TutorialStepType::ClickButton).ClickTarget = MakeReference(button);
    List.Steps().back().ShowOnExit = {MakeReference(key)};
    AddStep("wait", TutorialStepType::WaitForSeconds).SecondsToWait = 1;
    AddStep("pass", TutorialStepType::None);
    AddStep("drag", TutorialStepType::Drag).DragFrom = MakeReference(key);
    List.Steps().back().DragTo = MakeReference(chest);

    EXPECT_TRUE(StartTutorial());
    EXPECT_FALSE(StartTutorial()) << "only one tutorial can run at a time";
    // The first step is entered before the manager reports the start.
    EXPECT_EQ(TakeEvents(), "+tap begun ");
    EXPECT_FALSE(key.GetSceneObject().IsActive());
    Tap({200, 250});
    EXPECT_EQ(TakeEvents(), "") << "the tutorial does not accept a tap yet, and all other objects are blocked";
    World.RunFor(0.3);
    EXPECT_EQ(Scenes::FindObject("Bubble")->Get<ALabel>()->Text(), "Next");
    Tap({-300, 700});
    EXPECT_EQ(TakeEvents(), "-tap ");
    // The pause between two steps lasts longer than 0.1 s but is over after 0.3 s. A tap on the
    // button during the pause must neither reach it nor count for the click step.
    World.RunFor(0.1);
    Tap({200, 250});
    EXPECT_EQ(TakeEvents(), "") << "all input must be blocked between two steps";
    World.RunFor(0.2);
    EXPECT_EQ(TakeEvents(), "+click ");
    // The button covers x from 100 to 300 and y from 200 to 300. This tap lies left of it and the
    // next one just inside its corner, so the log has one press.
    Tap({50, 250});
    Tap({290, 290});
    EXPECT_EQ(TakeEvents(), "Button:down -click ") << "only a tap on the button may end the step";
    EXPECT_TRUE(key.GetSceneObject().IsActive());
    World.RunFor(1.1);
    EXPECT_EQ(TakeEvents(), "+wait ");
    World.RunFor(0.7);
    // A step of type None ends while it is still being entered, so its exit is logged before its
    // entry.
    EXPECT_EQ(TakeEvents(), "-wait -pass +pass +drag ");
    // The key is dropped where there is no target. It gets the end of the drag as a return to its
    // start, and the step goes on, so that the drag can be tried again.
    Drag({330, -470}, {0, 0});
    EXPECT_EQ(TakeEvents(), "Key:begin Key:back ");
    // The step and the whole tutorial end before the key itself gets the end of the drag, so "over
    // " comes before "Key:onChest! ".
    Drag({330, -470}, {-350, -450});
    EXPECT_EQ(TakeEvents(), "Key:begin -drag finished over Key:onChest! ")
        << "the key was dropped on the lock, which is a child of the chest";
    World.RunFrame();
    EXPECT_FALSE(Manager->IsTutorialActive());
    Tap({200, 250});
    EXPECT_EQ(TakeEvents(), "Button:down ");
    EXPECT_EQ(World.ConsumeWarnings(), std::vector<std::string>());
}

TEST_F(TutorialTest, SpotlightAndTouchAreasFollowMovingTargets) {
    Image &button = MakeImage("Button", {-500, 0, 100, 100}), &chest = MakeImage("Chest", {300, -500, 100, 100});
    AddStep("click", TutorialStepType::ClickButton).ClickTarget = MakeReference(button);
    List.Steps().back().OverlayType = TutorialOverlayType::Spotlight;
    AddStep("drag", TutorialStepType::Drag).DragFrom = MakeReference(button);
    List.Steps().back().DragTo = MakeReference(chest);
    StartTutorial();
    TakeEvents();
    // One frame must be enough for the hole and the touch area to follow the button. The position
    // is the centre of the 100 by 100 image: with x = 250 it covers 200 to 300, so the tap at 240,
    // 40 hits it, while the place where it was made, x from -500 to -400, is far away.
    const auto moveTo = [&](float x) {
        button.Rectangle().SetAnchoredPosition({x, 50});
        World.RunFrame();
    };
    moveTo(250);
    EXPECT_NEAR(Content::Load<Material>("Looks/Hole")->Float(Shader::Property("_CenterX")), 250, 0.01);
    Tap({240, 40});
    EXPECT_EQ(TakeEvents(), "Button:down -click ");
    World.RunFor(0.3);
    moveTo(-250);
    Drag({-240, 40}, {350, -450});
    EXPECT_EQ(TakeEvents(), "+drag Button:begin -drag finished over Button:onChest! ");
}

TEST_F(TutorialTest, CompletedStepsAreSkipped) {
    struct Case {
        const char* Name;
        std::vector<std::pair<bool, bool>> Steps;  // whether the step is completed, and its SkipOnlyIfPreviousSkipped
        std::string ExpectedEvents;
    };
    // In these cases, a completed step with SkipOnlyIfPreviousSkipped is skipped while no step has
    // been shown yet. Steps 0 and 1 of the first case are skipped for this reason. In the second
    // case step 0 was shown, so step 2 is shown too, although step 1 directly before it was
    // skipped; steps 1 and 3 do not have the flag. The third case enters no step and has no "begun
    // ", but its callback still runs.
    const Case cases[] = {
        {"completed steps at the start", {{true, true}, {true, false}, {false, false}}, "+2 begun -2 finished over "},
        {"completed steps after an uncompleted one",
         {{false, false}, {true, false}, {true, true}, {true, false}},
         "+0 begun -0 +2 -2 finished over "},
        {"only completed steps", {{true, false}, {true, true}}, "finished over "},
    };
    for (const Case& test : cases) {
        List.Steps().clear();
        for (std::size_t i = 0; i < test.Steps.size(); ++i) {
            const auto& [isCompleted, skipsOnlyWithPrevious] = test.Steps[i];
            SampleStep& step = AddStep(std::to_string(i), TutorialStepType::WaitForSeconds);
            // One true condition is enough to skip a step, even if another one is false.
            step.SkipStepIfAnyTrue = {MakeCondition(false), MakeCondition(isCompleted)};
            step.SkipOnlyIfPreviousSkipped = skipsOnlyWithPrevious;
        }
        EXPECT_TRUE(StartTutorial());
        World.RunFor(2);
        EXPECT_EQ(TakeEvents(), test.ExpectedEvents) << test.Name;
        EXPECT_FALSE(Manager->IsTutorialActive()) << test.Name;
    }
    // A null start condition refuses the start without an exception, even beside a true one. A
    // null skip condition, in contrast, is an error that ends the tutorial.
    List.StartConditions = {MakeCondition(true), nullptr};
    EXPECT_FALSE(StartTutorial());
}

// A step can end by a click or by its WaitUntil. The later of the two must not affect the next step.
TEST_F(TutorialTest, AStepEndsOnlyOnce) {
    Image &first = MakeImage("First", {0, 0, 100, 100}), &second = MakeImage("Second", {0, 200, 100, 100});
    // Both steps share this object, so the second one registers its callback here after the first
    // one has ended.
    const auto wait = std::make_shared<ManualWait>();
    for (Image* button : {&first, &second}) {
        SampleStep& step = AddStep(button->Name(), TutorialStepType::ClickButtonWithExpiration);
        step.ClickTarget = MakeReference(*button);
        step.WaitUntil = wait;
    }
    // No wait object is set, so this step lasts until FinishStep() is called.
    AddStep("end", TutorialStepType::WaitUntil);
    StartTutorial();
    const Callback<void()> endStep = wait->PendingCallback;  // a copy, because the call resets PendingCallback
    endStep();
    EXPECT_FALSE(wait->PendingCallback);
    World.RunFor(0.3);
    // Here the button ends the step and not the callback. The wait must then be cancelled, or its
    // callback could end the step that follows.
    Tap({50, 250});
    EXPECT_EQ(TakeEvents(), "+First begun -First +Second Second:down -Second ");
    EXPECT_FALSE(wait->PendingCallback);
    World.RunFor(0.3);
    RunningController()->FinishStep();
    // The controller exists until the next frame, so this call still reaches it after the tutorial
    // is over and must have no effect.
    RunningController()->FinishStep();
    EXPECT_EQ(TakeEvents(), "+end -end finished over ");
    World.RunFrame();

    List.Steps().clear();
    AddStep("pass", TutorialStepType::None);
    StartTutorial();
    EXPECT_EQ(TakeEvents(), "-pass begun finished over +pass ") << "even a tutorial that ends immediately must report its start";
}

TEST_F(TutorialTest, ImpossibleStepsAreSkipped) {
    // Each of these four steps lacks something it needs: a target, a rectangle on its target, both
    // ends of the drag, or an object behind its spotlight reference. Each is left with one warning
    // and without an entry in the log, where just the "-" events appear.
    AddStep("nothing to click", TutorialStepType::ClickButton);
    AddStep("no rectangle to click", TutorialStepType::ClickButton).ClickTarget = MakeReference(*World.UiCamera);
    AddStep("nothing to drag", TutorialStepType::Drag);
    AddStep("nothing to see", TutorialStepType::TapToContinue).OverlayType = TutorialOverlayType::Spotlight;
    List.Steps().back().AdditionalSpotlightTargets = {&Content::Make<TutorialSceneObjectReference>()};
    EXPECT_TRUE(StartTutorial());
    World.RunFor(1);
    EXPECT_EQ(TakeEvents(), "-nothing to click begun -no rectangle to click -nothing to drag -nothing to see finished over ");
    EXPECT_EQ(World.ConsumeWarnings().size(), 4u);

    auto& incompatibleSteps = Content::Make<OtherList>();
    EXPECT_THROW(Manager->TryStartTutorialIfReady(&incompatibleSteps), InvalidCastError);
    World.RunFrame();
    EXPECT_FALSE(Manager->IsTutorialActive()) << "a tutorial that could not start must not block the input";
}

TEST_F(TutorialTest, AnExceptionEndsTheTutorialAndItsCallbackIsCalled) {
    const auto throwingAction = std::make_shared<ThrowingAction>();
    // All three errors strike between the two steps, so they share one expected log. The null
    // condition fails when the second step is checked, the action on enter before that entry is
    // logged, and the action on exit after "-first ". Each time the callback must still run, the
    // tutorial must end, and one warning must remain.
    const std::pair<const char*, Callback<void(SampleStep&, SampleStep&)>> errorSources[] = {
        {"a null condition", [](SampleStep&, SampleStep& second) { second.SkipStepIfAnyTrue = {nullptr}; }},
        {"an action on enter", [&](SampleStep&, SampleStep& second) { second.ExecuteOnEnter = {throwingAction}; }},
        {"an action on exit", [&](SampleStep& first, SampleStep&) { first.ExecuteOnExit = {throwingAction}; }},
    };
    for (const auto& [name, addError] : errorSources) {
        List.Steps().clear();
        AddStep("first", TutorialStepType::WaitForSeconds);
        AddStep("second", TutorialStepType::TapToContinue);
        addError(List.Steps()[0], List.Steps()[1]);
        EXPECT_TRUE(StartTutorial());
        World.RunFor(3);
        EXPECT_EQ(TakeEvents(), "+first begun -first finished over ") << name;
        EXPECT_FALSE(RunningController()) << name << ": the ended tutorial must not block the input";
        EXPECT_EQ(World.ConsumeWarnings().size(), 1u) << name;
    }
    // One valid step is left: the second is removed, and the throwing action from the last round
    // is cleared. Now the callback itself throws, and "over " must come all the same.
    List.Steps().pop_back();
    List.Steps().back().ExecuteOnExit.clear();
    EXPECT_TRUE(Manager->TryStartTutorialIfReady(&List, [] { throw Error("error in the callback"); }));
    World.RunFor(3);
    EXPECT_EQ(TakeEvents(), "+first begun -first over ");
    EXPECT_FALSE(RunningController());
    EXPECT_EQ(World.ConsumeWarnings().size(), 1u);
}

TEST_F(TutorialTest, AStepEndsEvenIfItsButtonThrows) {
    struct ThrowingButton : Component, virtual PointerClickReceiver {
        static void Describe(TypeBuilder<ThrowingButton>& type) { type.Base<Component>(); }
        void OnPointerClick(PointerEvent&) override { throw Error("error in a button"); }
    };
    Image& button = MakeImage("Button", {100, 200, 200, 100});
    button.GetSceneObject().Add<ThrowingButton>();
    AddStep("click", TutorialStepType::ClickButton).ClickTarget = MakeReference(button);
    StartTutorial();
    // A click step accepts input right after the start, unlike a TapToContinue step. The exception
    // from the button's own handler becomes a warning, and the step ends regardless.
    Tap({200, 250});
    EXPECT_EQ(TakeEvents(), "+click begun Button:down -click finished over ");
    EXPECT_EQ(World.ConsumeWarnings().size(), 1u);
}

TEST_F(TutorialTest, AnotherTutorialCanStartWhenTheFirstOneHasEnded) {
    AddStep("only", TutorialStepType::WaitForSeconds);
    auto& next = Content::Make<SampleList>();
    next.Steps().emplace_back("next", TutorialStepType::WaitUntil);
    // Inside the finish callback the first tutorial still counts as active, so a start is refused
    // there. It succeeds once this signal is sent. "over " precedes "+next " because the fixture's
    // listener was added before this one.
    Manager->TutorialDeactivated.AddOnce([&] { EXPECT_TRUE(Manager->TryStartTutorialIfReady(&next)); });
    Manager->TryStartTutorialIfReady(
        &List, [&] { EXPECT_FALSE(Manager->TryStartTutorialIfReady(&next)) << "the first tutorial has not been deactivated yet"; });
    World.RunFor(1);
    EXPECT_EQ(TakeEvents(), "+only begun -only over +next begun ");
    EXPECT_TRUE(Manager->IsTutorialActive());
}

TEST_F(TutorialTest, TheSpotlightOpensAroundItsTargets) {
    const auto hole = Content::Load<Material>("Looks/Hole");
    const auto value = [&](const char* property) { return hole->Float(Shader::Property(property)); };
    Image &target = MakeImage("Wide", {100, 300, 200, 100}), &other = MakeImage("Other", {-100, 300, 20, 20});
    // With the pivot in the top left corner, the position 100, 400 gives the same rectangle as
    // before. The hole has to be centred on the rectangle, at 200, 350, and not on the pivot.
    target.Rectangle().SetPivot({0, 1});
    target.Rectangle().SetAnchoredPosition({100, 400});
    AddStep("look", TutorialStepType::TapToContinue).OverlayType = TutorialOverlayType::Spotlight;
    List.Steps().back().AdditionalSpotlightTargets = {MakeReference(target)};
    List.Steps().back().SpotlightMaxCornerRadius = 20;
    StartTutorial();
    World.RunFrame();
    EXPECT_NEAR(value("_CenterX"), 200, 0.01);
    EXPECT_NEAR(value("_CenterY"), 350, 0.01);
    // The hole is a rectangle with round corners. Half of 200 by 100 is 100 by 50, and taking off
    // the radius of 20 leaves elongations of 80 and 30.
    EXPECT_EQ(value("_Radius"), 20);
    EXPECT_NEAR(value("_ElongationX"), 80, 0.01);
    EXPECT_NEAR(value("_ElongationY"), 30, 0.01);
    EXPECT_LT(value("_Focus"), 0.2);
    Time::SetScale(0);
    World.RunFor(1.6);
    EXPECT_EQ(value("_Focus"), 1) << "the spotlight must open even while the time scale is zero";

    namespace BlurredBackgrounds = View::Window::CachedRenderTextures;
    BlurredBackgrounds::SignalWillRenderBlurredBackground().Dispatch();
    EXPECT_EQ(value("_Focus"), 0) << "the spotlight must not appear in the blurred background of a window";
    BlurredBackgrounds::SignalBlurredBackgroundRenderingFinished().Dispatch();

    TutorialSpotlightController& spotlight = RunningController()->Spotlight();
    // A negative limit gives a circle around the targets. Together they reach from -100 to 300 in
    // x and from 300 to 400 in y, so the centre is at 100, 350 and the radius is the distance to a
    // corner, about 206.
    spotlight.MaxCornerRadius = -1;
    // A call without targets must not disturb the move that the next call starts.
    spotlight.FocusAt({});
    spotlight.FocusAt({&target.Rectangle(), &other.Rectangle()});
    // The centre is on its way from 200 to 100 at this point, and must have arrived 0.2 s later.
    World.RunFor(0.15);
    EXPECT_TRUE(value("_CenterX") < 190 && value("_CenterX") > 110) << "the spotlight must move gradually to its new targets";
    World.RunFor(0.2);
    EXPECT_NEAR(value("_CenterX"), 100, 0.01);
    EXPECT_NEAR(value("_Radius"), std::hypot(200, 50), 0.01) << "the circle must enclose the rectangle of both targets";
    EXPECT_EQ(value("_ElongationX"), 0);
    spotlight.Unfocus();
    World.RunFor(0.1);
    EXPECT_FALSE(spotlight.GetSceneObject().IsActive());
    // Unfocusing has switched the object off, so focusing must switch it on again at once, without
    // waiting for a frame.
    spotlight.SetFocused(true);
    EXPECT_TRUE(spotlight.GetSceneObject().IsActive());
}

TEST_F(TutorialTest, ConditionsCompareNumbersAndCheckCompletionFlags) {
    struct Case {
        ComparisonActivationRule Rule;
        int ActivationValue;
        bool ExpectedResult;              // whether the value 0 fulfils the rule
        std::optional<bool> PassingBool;  // nullopt if GetPassingBool() must throw
    };
    // Both 0 and 1 are at least 0, so no single bool passes the first rule and GetPassingBool()
    // has to throw. The other rules accept just one of the two numbers, and the expected bool is
    // true where that number is 0, as for "less than 1".
    for (const Case& test :
         {Case{ComparisonActivationRule::GreaterOrEqualsTo, 0, true, {}}, Case{ComparisonActivationRule::GreaterThan, 0, false, false},
          Case{ComparisonActivationRule::EqualsTo, 1, false, false}, Case{ComparisonActivationRule::LessThan, 1, true, true}}) {
        TutorialCondition condition;
        SetField(condition, "ActivationRule", test.Rule);
        SetField(condition, "ActivationVal", test.ActivationValue);
        EXPECT_EQ(condition.Evaluate(), test.ExpectedResult);
        if (test.PassingBool)
            EXPECT_EQ(condition.GetPassingBool(), *test.PassingBool);
        else
            EXPECT_THROW(condition.GetPassingBool(), ArgumentError);
    }

    // The identifier is the asset's name without "TutorialFlag" in front, so the first flag is
    // "Intro" and the second has an empty one. Marking a flag without an identifier must store
    // nothing, which is why the set holds "Intro" alone at the end.
    for (const char* name : {"TutorialFlagIntro", "TutorialFlag"}) {
        auto& flag = Content::Make<TutorialFlag>();
        flag.SetName(name);
        IsTutorialFlagCompleted isCompleted;
        MarkTutorialFlagCompleted mark;
        SetField(isCompleted, "Flag", Ref<TutorialFlag>(&flag));
        SetField(mark, "Flag", Ref<TutorialFlag>(&flag));
        EXPECT_FALSE(isCompleted.Evaluate());
        mark.Execute();
        EXPECT_EQ(isCompleted.Evaluate(), !flag.Identifier().empty());
    }
    EXPECT_EQ(Manager->Flags, std::set<std::string>{"Intro"});
}

TEST_F(TutorialTest, AViewCanStartATutorialAndViewsAndWindowsCanEndItsSteps) {
    auto& identifier = Content::Make<View::ViewIdentifier>();
    const Ref<View::Window::WindowDefinition> window = Content::Load<View::Window::WindowDefinition>("View/Confirm");
    const auto show = std::make_shared<WaitUntil::TutorialWaitUntilShow>();
    const auto hide = std::make_shared<WaitUntil::TutorialWaitUntilHide>();
    const auto closed = std::make_shared<WaitUntil::WaitUntilWindow>();
    SetField(*show, "viewIdentifier", Ref<View::ViewIdentifier>(&identifier));
    SetField(*hide, "viewIdentifier", Ref<View::ViewIdentifier>(&identifier));
    SetField(*closed, "windowDefinition", window);
    SetField(*closed, "awaitingEvent", View::Window::WindowEventType::Closed);
    AddStep("show", TutorialStepType::WaitUntil).WaitUntil = show;
    AddStep("hide", TutorialStepType::WaitUntil).WaitUntil = hide;
    AddStep("closed", TutorialStepType::WaitUntil).WaitUntil = closed;
    AddStep("click", TutorialStepType::ClickButton).ClickTarget = &Content::Make<TutorialSceneObjectReference>();

    auto& view = SceneObject::Make("View").Add<TriggerTutorialOnShow>();
    // The reference of the click step has no object yet. The view gets the pair of reference and
    // door, and has to connect them, or the last step would find nothing to click.
    const References::TutorialReferencedObject referencedObject{Cast<TutorialSceneObjectReference>(List.Steps().back().ClickTarget.Get()),
                                                                &MakeImage("Door", {0, 0, 50, 50}).GetSceneObject()};
    SetField(view, "TutorialPreset", Ref<ATutorialStepList>(&List));
    SetField(view, "ReferencedObjects", std::vector{referencedObject});
    // The view starts the tutorial in the next frame, not within this call.
    view.OnShowView(nullptr);
    EXPECT_EQ(TakeEvents(), "");
    World.RunFrame();
    EXPECT_EQ(TakeEvents(), "+show begun ");
    // The event that does not fit comes first in both pairs: a hide during "show" and a show
    // during "hide". Neither may end its step, although both steps watch the same identifier.
    identifier.OnHide();
    identifier.OnShow();
    World.RunFor(0.3);
    identifier.OnShow();
    identifier.OnHide();
    World.RunFor(0.3);
    EXPECT_EQ(TakeEvents(), "-show +hide -hide +closed ");
    auto& windows = *Core::AGame::Service<View::Window::WindowManager>();
    // The step waits for Closed, so opening the window must not end it.
    windows.OpenWindowOnRoot(window);
    EXPECT_EQ(TakeEvents(), "");
    windows.CloseWindow(window);
    World.RunFor(0.3);
    Tap({25, 25});
    // "finished " is missing because the view started this tutorial, not StartTutorial() with its
    // callback.
    EXPECT_EQ(TakeEvents(), "-closed +click Door:down -click over ");
}

TEST_F(TutorialTest, StepsHaveSummariesAndWarningsForAuthors) {
    Image& door = MakeImage("Door", {0, 0, 50, 50});
    SampleStep click("", TutorialStepType::ClickButton), drag("Key", TutorialStepType::Drag), wait("", TutorialStepType::WaitUntil);
    click.ClickTarget = MakeReference(door);
    click.Message = "Open it!";
    // Without a bubble, the summary uses the step's name in place of the quoted message. The
    // action follows in brackets, or stands alone if the name is empty too. Targets that are not
    // set appear as NULL.
    drag.ShowBubble = wait.ShowBubble = false;
    EXPECT_EQ(click.GetStepSummary(), "\"Open it!\" (Click on TheDoor)");
    EXPECT_EQ(drag.GetStepSummary(), "Key (Drag from NULL to NULL)");
    EXPECT_EQ(wait.GetStepSummary(), "Wait until NULL");
    wait.StepType = TutorialStepType::WaitForSeconds;
    // SecondsToWait was not set, so 0.30 is its default. Other tests rely on this short time when
    // they run the world for a few seconds.
    EXPECT_EQ(wait.GetStepSummary(), "Wait for 0.30s");
    wait.StepType = TutorialStepType::None;
    EXPECT_EQ(wait.GetStepSummary(), "Empty step");

    // The click target alone is enough, so there is no warning. The second step has no target at
    // all, and further below the click target is listed a second time as an additional one; both
    // cases must warn.
    EXPECT_FALSE(click.IsSpotlightTargetsWarning());
    EXPECT_TRUE(wait.IsSpotlightTargetsWarning());
    click.AdditionalSpotlightTargets = {click.ClickTarget};
    EXPECT_TRUE(click.IsSpotlightTargetsWarning());
}

}  // namespace
