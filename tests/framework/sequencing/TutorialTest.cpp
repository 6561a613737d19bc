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

std::string Story;  // what happened
std::string TakeStory() { return std::exchange(Story, {}); }

struct SampleStep : ATutorialStep {
    static void Describe(TypeBuilder<SampleStep>& type) { type.Base<ATutorialStep>(); }
    SampleStep() = default;
    SampleStep(std::string name, TutorialStepType type) {
        StepName = std::move(name);
        StepType = type;
    }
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
class OtherList : public ATutorialStepListOf<OtherStep> {
public:
    static void Describe(TypeBuilder<OtherList>& type) { type.Base<ATutorialStepListOf>(); }
};

class SampleController : public ATutorialControllerOf<SampleStep> {
public:
    static void Describe(TypeBuilder<SampleController>& type) { type.Base<ATutorialControllerOf>(); }
    TutorialSpotlightController& Spotlight() const { return *TutorialSpotlight; }

protected:
    void OnWake() override {
        SignalOnStepEntered.AddListener([](ATutorialStep& step, int) { Story += "+" + step.StepName + " "; });
        SignalOnWillExitStep.AddListener([](ATutorialStep& step, int) { Story += "-" + step.StepName + " "; });
    }
    void EnterStep(ATutorialStep& step) override {
        ATutorialControllerOf::EnterStep(step);
        ShowBubble();
    }
};

class SampleManager : public ATutorialsManager {
public:
    static void Describe(TypeBuilder<SampleManager>& type) { type.Base<ATutorialsManager>(); }
    bool IsTutorialFlagCompleted(const TutorialFlag& flag) const override { return Flags.contains(flag.Identifier()); }
    void SetTutorialFlagCompleted(const TutorialFlag& flag, bool) override { Flags.insert(flag.Identifier()); }
    std::set<std::string> Flags;
};

struct Constant : Conditions::ICondition {
    static void Describe(TypeBuilder<Constant>& type) { type.Base<ICondition>(); }
    explicit Constant(bool value = false) : Value(value) {}
    bool Evaluate() const override { return Value; }
    bool Value;
};
std::shared_ptr<Conditions::ICondition> Always(bool value) { return std::make_shared<Constant>(value); }

struct ManualWait : WaitUntil::ATutorialWaitUntil {
    static void Describe(TypeBuilder<ManualWait>& type) { type.Base<ATutorialWaitUntil>(); }
    void RegisterCallback(Callback<void()> callback) override { Waiting = callback; }
    void Cancel() override { Waiting = {}; }
    Callback<void()> Waiting;
};

struct Mistake : ATutorialAction {
    static void Describe(TypeBuilder<Mistake>& type) { type.Base<ATutorialAction>(); }
    void Execute() override { throw Error("a mistake"); }
};

class TouchLog : public Component, public virtual PointerDownReceiver, public virtual PointerDragReceiver {
public:
    static void Describe(TypeBuilder<TouchLog>& type) { type.Base<Component>(); }
    void OnPointerDown(PointerEvent& event) override { Story += Name() + ":down" + (event.Hovered.size() == 1 ? " " : "? "); }
    void OnBeginDrag(PointerEvent&) override { Story += Name() + ":begin "; }
    void OnDrag(PointerEvent&) override {}
    void OnEndDrag(PointerEvent& event) override {
        Story += Name() + (event.Hovered.empty() ? ":back" : ":on" + event.Hovered[0]->Name());
        Story += event.Position == event.PressPosition ? " " : "! ";
    }
};

struct TutorialTest : testing::Test {
    TutorialTest() {
        TakeStory();
        RegisterType<SampleController>();
        SceneObject::Make("Game").Add<Core::DefaultGame>();
        auto* windows = Instantiate(Content::Load<View::Window::WindowManager>("Lessons/Windows"));
        windows->StartRoutine(windows->LoadingRoutine());
        Manager = &SceneObject::Make("Tutorials").Add<SampleManager>();
        SetField(*Manager, "TutorialTemplate", Ref<ATutorialController>(Content::Load<SampleController>("Lessons/Overlay")));
        Manager->TutorialInitialized.AddListener([] { Story += "begun "; });
        Manager->TutorialDeactivated.AddListener([] { Story += "over "; });
        World.RunFrame();
    }
    SampleStep& Step(std::string name, TutorialStepType type) { return List.Steps().emplace_back(std::move(name), type); }
    bool Start() {
        return Manager->TryStartTutorialIfReady(&List, [] { Story += "finished "; });
    }
    SampleController* Running() const { return Scenes::FindFirst<SampleController>(); }
    Ref<TutorialSceneObjectReference> Reference(const Component& component) {
        auto& reference = Content::Make<TutorialSceneObjectReference>();
        reference.SetName("The" + component.Name());
        reference.SetValue(&component.GetSceneObject());
        return &reference;
    }
    Image& Thing(std::string name, Rect place) {
        Image& image = World.MakeImage(std::move(name), *World.Root, place);
        image.GetSceneObject().Add<TouchLog>();
        return image;
    }
    static void Tap(Vec2 point) { Drag(point, point); }
    static void Drag(Vec2 from, Vec2 to) {
        Pointer::Press(UiWorld::OnScreen(from), PointerButton::Primary);
        Pointer::Move(UiWorld::OnScreen(to));
        Pointer::Release(UiWorld::OnScreen(to), PointerButton::Primary);
    }

    UiWorld World;
    SampleList& List = Content::Make<SampleList>();
    Ref<SampleManager> Manager;
};

TEST_F(TutorialTest, LeadsFromStepToStep) {
    Image &button = Thing("Button", {100, 200, 200, 100}), &chest = Thing("Chest", {-400, -500, 100, 100});
    Image& key = Thing("Key", {300, -500, 60, 60});
    World.MakeImage("Lock", chest, {-20, -20, 40, 40});
    Step("tap", TutorialStepType::TapToContinue).HideOnEnter = {Reference(key), nullptr};
    Step("click", TutorialStepType::ClickButton).ClickTarget = Reference(button);
    List.Steps().back().ShowOnExit = {Reference(key)};
    Step("wait", TutorialStepType::WaitForSeconds).SecondsToWait = 1;
    Step("pass", TutorialStepType::None);
    Step("drag", TutorialStepType::Drag).DragFrom = Reference(key);
    List.Steps().back().DragTo = Reference(chest);

    EXPECT_TRUE(Start());
    EXPECT_FALSE(Start()) << "one at a time";
    EXPECT_EQ(TakeStory(), "+tap begun ");
    EXPECT_FALSE(key.GetSceneObject().IsActive());
    Tap({200, 250});
    EXPECT_EQ(TakeStory(), "") << "the prompt is not there yet, and nothing else can be tapped";
    World.RunFor(0.3);
    EXPECT_EQ(Scenes::FindObject("Bubble")->Get<ALabel>()->Text(), "Next");
    Tap({-300, 700});
    EXPECT_EQ(TakeStory(), "-tap ");
    World.RunFor(0.1);
    Tap({200, 250});
    EXPECT_EQ(TakeStory(), "") << "between two steps all input is held back";
    World.RunFor(0.2);
    EXPECT_EQ(TakeStory(), "+click ");
    Tap({50, 250});
    Tap({290, 290});
    EXPECT_EQ(TakeStory(), "Button:down -click ") << "where the button is, and nowhere else";
    EXPECT_TRUE(key.GetSceneObject().IsActive());
    World.RunFor(1.1);
    EXPECT_EQ(TakeStory(), "+wait ");
    World.RunFor(0.7);
    EXPECT_EQ(TakeStory(), "-wait -pass +pass +drag ");
    Drag({330, -470}, {0, 0});
    EXPECT_EQ(TakeStory(), "Key:begin Key:back ");
    Drag({330, -470}, {-350, -450});
    EXPECT_EQ(TakeStory(), "Key:begin -drag finished over Key:onChest! ") << "also on what lies in the chest";
    World.RunFrame();
    EXPECT_FALSE(Manager->IsTutorialActive());
    Tap({200, 250});
    EXPECT_EQ(TakeStory(), "Button:down ");
    EXPECT_EQ(World.ConsumeWarnings(), std::vector<std::string>());
}

TEST_F(TutorialTest, WhatStillMovesTakesItsHelpersAlong) {
    Image &button = Thing("Button", {-500, 0, 100, 100}), &chest = Thing("Chest", {300, -500, 100, 100});
    Step("click", TutorialStepType::ClickButton).ClickTarget = Reference(button);
    List.Steps().back().OverlayType = TutorialOverlayType::Spotlight;
    Step("drag", TutorialStepType::Drag).DragFrom = Reference(button);
    List.Steps().back().DragTo = Reference(chest);
    Start();
    TakeStory();
    const auto moveTo = [&](float x) {
        button.Rectangle().SetAnchoredPosition({x, 50});
        World.RunFrame();
    };
    moveTo(250);
    EXPECT_NEAR(Content::Load<Material>("Looks/Hole")->Float(Shader::Property("_CenterX")), 250, 0.01);
    Tap({240, 40});
    EXPECT_EQ(TakeStory(), "Button:down -click ");
    World.RunFor(0.3);
    moveTo(-250);
    Drag({-240, 40}, {350, -450});
    EXPECT_EQ(TakeStory(), "+drag Button:begin -drag finished over Button:onChest! ");
}

TEST_F(TutorialTest, LeavesOutWhatIsDone) {
    struct Case {
        const char* Name;
        std::vector<std::pair<bool, bool>> Steps;  // done, left out only with the one before it
        std::string Expected;
    };
    const Case cases[] = {
        {"at the start whatever the second says", {{true, true}, {true, false}, {false, false}}, "+2 begun -2 finished over "},
        {"later only without it", {{false, false}, {true, false}, {true, true}, {true, false}}, "+0 begun -0 +2 -2 finished over "},
        {"all of them", {{true, false}, {true, true}}, "finished over "},
    };
    for (const Case& each : cases) {
        List.Steps().clear();
        for (std::size_t i = 0; i < each.Steps.size(); ++i) {
            SampleStep& step = Step(std::to_string(i), TutorialStepType::WaitForSeconds);
            step.SkipStepIfAnyTrue = {Always(false), Always(each.Steps[i].first)};
            step.SkipOnlyIfPreviousSkipped = each.Steps[i].second;
        }
        EXPECT_TRUE(Start());
        World.RunFor(2);
        EXPECT_EQ(TakeStory(), each.Expected) << each.Name;
        EXPECT_FALSE(Manager->IsTutorialActive()) << each.Name;
    }
    List.StartConditions = {Always(true), nullptr};
    EXPECT_FALSE(Start());
}

// Whoever comes second must not end, or press, what belongs to the next step.
TEST_F(TutorialTest, AStepEndsOnce) {
    Image &first = Thing("First", {0, 0, 100, 100}), &second = Thing("Second", {0, 200, 100, 100});
    const auto wait = std::make_shared<ManualWait>();
    for (Image* button : {&first, &second}) {
        SampleStep& step = Step(button->Name(), TutorialStepType::ClickButtonWithExpiration);
        step.ClickTarget = Reference(*button);
        step.WaitUntil = wait;
    }
    Step("end", TutorialStepType::WaitUntil);
    Start();
    const Callback<void()> late = wait->Waiting;
    wait->Waiting();
    EXPECT_FALSE(wait->Waiting);
    World.RunFor(0.3);
    Tap({50, 250});
    EXPECT_EQ(TakeStory(), "+First begun -First +Second Second:down -Second ");
    EXPECT_FALSE(wait->Waiting);
    World.RunFor(0.3);
    Running()->FinishStep();
    Running()->FinishStep();
    EXPECT_EQ(TakeStory(), "+end -end finished over ");
    World.RunFrame();

    List.Steps().clear();
    Step("pass", TutorialStepType::None);
    Start();
    EXPECT_EQ(TakeStory(), "-pass begun finished over +pass ") << "over as it begins, it has begun all the same";
}

TEST_F(TutorialTest, PassesOverWhatCannotBeDone) {
    Step("nothing to click", TutorialStepType::ClickButton);
    Step("nothing flat", TutorialStepType::ClickButton).ClickTarget = Reference(*World.Eye);
    Step("nothing to drag", TutorialStepType::Drag);
    Step("nothing to see", TutorialStepType::TapToContinue).OverlayType = TutorialOverlayType::Spotlight;
    List.Steps().back().AdditionalSpotlightTargets = {&Content::Make<TutorialSceneObjectReference>()};
    EXPECT_TRUE(Start());
    World.RunFor(1);
    EXPECT_EQ(TakeStory(), "-nothing to click begun -nothing flat -nothing to drag -nothing to see finished over ");
    EXPECT_EQ(World.ConsumeWarnings().size(), 4u);

    auto& others = Content::Make<OtherList>();
    EXPECT_THROW(Manager->TryStartTutorialIfReady(&others), InvalidCastError);
    World.RunFrame();
    EXPECT_FALSE(Manager->IsTutorialActive()) << "nothing stays that holds the input";
}

TEST_F(TutorialTest, AnErrorEndsARunningLessonForThoseWhoWait) {
    const auto mistake = std::make_shared<Mistake>();
    const std::pair<const char*, Callback<void(SampleStep&, SampleStep&)>> mistakes[] = {
        {"an empty place", [](SampleStep&, SampleStep& second) { second.SkipStepIfAnyTrue = {nullptr}; }},
        {"on the way in", [&](SampleStep&, SampleStep& second) { second.ExecuteOnEnter = {mistake}; }},
        {"on the way out", [&](SampleStep& first, SampleStep&) { first.ExecuteOnExit = {mistake}; }},
    };
    for (const auto& [name, make] : mistakes) {
        List.Steps().clear();
        Step("first", TutorialStepType::WaitForSeconds);
        Step("second", TutorialStepType::TapToContinue);
        make(List.Steps()[0], List.Steps()[1]);
        EXPECT_TRUE(Start());
        World.RunFor(3);
        EXPECT_EQ(TakeStory(), "+first begun -first finished over ") << name;
        EXPECT_FALSE(Running()) << name << ": nothing stays that holds the input";
        EXPECT_EQ(World.ConsumeWarnings().size(), 1u) << name;
    }
    List.Steps().pop_back();
    List.Steps().back().ExecuteOnExit.clear();
    EXPECT_TRUE(Manager->TryStartTutorialIfReady(&List, [] { throw Error("a mistake"); }));
    World.RunFor(3);
    EXPECT_EQ(TakeStory(), "+first begun -first over ");
    EXPECT_FALSE(Running());
    EXPECT_EQ(World.ConsumeWarnings().size(), 1u);
}

TEST_F(TutorialTest, AButtonThatFailsEndsItsStepAllTheSame) {
    struct Broken : Component, virtual PointerClickReceiver {
        static void Describe(TypeBuilder<Broken>& type) { type.Base<Component>(); }
        void OnPointerClick(PointerEvent&) override { throw Error("a mistake"); }
    };
    Image& button = Thing("Button", {100, 200, 200, 100});
    button.GetSceneObject().Add<Broken>();
    Step("click", TutorialStepType::ClickButton).ClickTarget = Reference(button);
    Start();
    Tap({200, 250});
    EXPECT_EQ(TakeStory(), "+click begun Button:down -click finished over ");
    EXPECT_EQ(World.ConsumeWarnings().size(), 1u);
}

TEST_F(TutorialTest, TheNextLessonMayBeginOnceOneIsOver) {
    Step("only", TutorialStepType::WaitForSeconds);
    auto& next = Content::Make<SampleList>();
    next.Steps().emplace_back("next", TutorialStepType::WaitUntil);
    Manager->TutorialDeactivated.AddOnce([&] { EXPECT_TRUE(Manager->TryStartTutorialIfReady(&next)); });
    Manager->TryStartTutorialIfReady(&List, [&] { EXPECT_FALSE(Manager->TryStartTutorialIfReady(&next)) << "not yet"; });
    World.RunFor(1);
    EXPECT_EQ(TakeStory(), "+only begun -only over +next begun ");
    EXPECT_TRUE(Manager->IsTutorialActive());
}

TEST_F(TutorialTest, TheSpotlightOpensAroundItsTargets) {
    const auto hole = Content::Load<Material>("Looks/Hole");
    const auto value = [&](const char* property) { return hole->Float(Shader::Property(property)); };
    Image &wide = Thing("Wide", {100, 300, 200, 100}), &other = Thing("Other", {-100, 300, 20, 20});
    wide.Rectangle().SetPivot({0, 1});
    wide.Rectangle().SetAnchoredPosition({100, 400});
    Step("look", TutorialStepType::TapToContinue).OverlayType = TutorialOverlayType::Spotlight;
    List.Steps().back().AdditionalSpotlightTargets = {Reference(wide)};
    List.Steps().back().SpotlightMaxCornerRadius = 20;
    Start();
    World.RunFrame();
    EXPECT_NEAR(value("_CenterX"), 200, 0.01);
    EXPECT_NEAR(value("_CenterY"), 350, 0.01);
    EXPECT_EQ(value("_Radius"), 20);
    EXPECT_NEAR(value("_ElongationX"), 80, 0.01);
    EXPECT_NEAR(value("_ElongationY"), 30, 0.01);
    EXPECT_LT(value("_Focus"), 0.2);
    Time::SetScale(0);
    World.RunFor(1.6);
    EXPECT_EQ(value("_Focus"), 1) << "it opens also while the game stands still";

    namespace Pictures = View::Window::CachedRenderTextures;
    Pictures::SignalWillRenderBlurredBackground().Dispatch();
    EXPECT_EQ(value("_Focus"), 0) << "not behind a window";
    Pictures::SignalBlurredBackgroundRenderingFinished().Dispatch();

    TutorialSpotlightController& spotlight = Running()->Spotlight();
    spotlight.MaxCornerRadius = -1;
    spotlight.FocusAt({});
    spotlight.FocusAt({&wide.Rectangle(), &other.Rectangle()});
    World.RunFor(0.15);
    EXPECT_TRUE(value("_CenterX") < 190 && value("_CenterX") > 110) << "it slides";
    World.RunFor(0.2);
    EXPECT_NEAR(value("_CenterX"), 100, 0.01);
    EXPECT_NEAR(value("_Radius"), std::hypot(200, 50), 0.01) << "a circle around the whole rectangle";
    EXPECT_EQ(value("_ElongationX"), 0);
    spotlight.Unfocus();
    World.RunFor(0.1);
    EXPECT_FALSE(spotlight.GetSceneObject().IsActive());
    spotlight.SetFocused(true);
    EXPECT_TRUE(spotlight.GetSceneObject().IsActive());
}

TEST_F(TutorialTest, ConditionsCompareNumbersAndKnowWhatWasLearned) {
    struct Case {
        ComparisonActivationRule Rule;
        int ActivationValue;
        bool Holds;                       // for 0
        std::optional<bool> PassingBool;  // none: an error
    };
    for (const Case& each :
         {Case{ComparisonActivationRule::GreaterOrEqualsTo, 0, true, {}}, Case{ComparisonActivationRule::GreaterThan, 0, false, false},
          Case{ComparisonActivationRule::EqualsTo, 1, false, false}, Case{ComparisonActivationRule::LessThan, 1, true, true}}) {
        TutorialCondition condition;
        SetField(condition, "ActivationRule", each.Rule);
        SetField(condition, "ActivationVal", each.ActivationValue);
        EXPECT_EQ(condition.Evaluate(), each.Holds);
        if (each.PassingBool)
            EXPECT_EQ(condition.GetPassingBool(), *each.PassingBool);
        else
            EXPECT_THROW(condition.GetPassingBool(), ArgumentError);
    }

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

TEST_F(TutorialTest, AViewStartsItAndViewsAndWindowsEndItsSteps) {
    auto& identifier = Content::Make<View::ViewIdentifier>();
    const Ref<View::Window::WindowDefinition> window = Content::Load<View::Window::WindowDefinition>("View/Confirm");
    const auto show = std::make_shared<WaitUntil::TutorialWaitUntilShow>();
    const auto hide = std::make_shared<WaitUntil::TutorialWaitUntilHide>();
    const auto closed = std::make_shared<WaitUntil::WaitUntilWindow>();
    SetField(*show, "viewIdentifier", Ref<View::ViewIdentifier>(&identifier));
    SetField(*hide, "viewIdentifier", Ref<View::ViewIdentifier>(&identifier));
    SetField(*closed, "windowDefinition", window);
    SetField(*closed, "awaitingEvent", View::Window::WindowEventType::Closed);
    Step("show", TutorialStepType::WaitUntil).WaitUntil = show;
    Step("hide", TutorialStepType::WaitUntil).WaitUntil = hide;
    Step("closed", TutorialStepType::WaitUntil).WaitUntil = closed;
    Step("click", TutorialStepType::ClickButton).ClickTarget = &Content::Make<TutorialSceneObjectReference>();

    auto& view = SceneObject::Make("View").Add<TriggerTutorialOnShow>();
    const References::TutorialReferencedObject known{Cast<TutorialSceneObjectReference>(List.Steps().back().ClickTarget.Get()),
                                                     &Thing("Door", {0, 0, 50, 50}).GetSceneObject()};
    SetField(view, "TutorialPreset", Ref<ATutorialStepList>(&List));
    SetField(view, "ReferencedObjects", std::vector{known});
    view.OnShowView(nullptr);
    EXPECT_EQ(TakeStory(), "");
    World.RunFrame();
    EXPECT_EQ(TakeStory(), "+show begun ");
    identifier.OnHide();
    identifier.OnShow();
    World.RunFor(0.3);
    identifier.OnShow();
    identifier.OnHide();
    World.RunFor(0.3);
    EXPECT_EQ(TakeStory(), "-show +hide -hide +closed ");
    auto& windows = *Core::AGame::Service<View::Window::WindowManager>();
    windows.OpenWindowOnRoot(window);
    EXPECT_EQ(TakeStory(), "");
    windows.CloseWindow(window);
    World.RunFor(0.3);
    Tap({25, 25});
    EXPECT_EQ(TakeStory(), "-closed +click Door:down -click over ");
}

TEST_F(TutorialTest, TellsAuthorsWhatAStepIsAndWhatIsWrong) {
    Image& door = Thing("Door", {0, 0, 50, 50});
    SampleStep click("", TutorialStepType::ClickButton), drag("Key", TutorialStepType::Drag), wait("", TutorialStepType::WaitUntil);
    click.ClickTarget = Reference(door);
    click.Message = "Open it!";
    drag.ShowBubble = wait.ShowBubble = false;
    EXPECT_EQ(click.GetStepSummary(), "\"Open it!\" (Click on TheDoor)");
    EXPECT_EQ(drag.GetStepSummary(), "Key (Drag from NULL to NULL)");
    EXPECT_EQ(wait.GetStepSummary(), "Wait until NULL");
    wait.StepType = TutorialStepType::WaitForSeconds;
    EXPECT_EQ(wait.GetStepSummary(), "Wait for 0.30s");
    wait.StepType = TutorialStepType::None;
    EXPECT_EQ(wait.GetStepSummary(), "Empty step");

    EXPECT_FALSE(click.IsSpotlightTargetsWarning());
    EXPECT_TRUE(wait.IsSpotlightTargetsWarning());
    click.AdditionalSpotlightTargets = {click.ClickTarget};
    EXPECT_TRUE(click.IsSpotlightTargetsWarning());
}

}  // namespace
