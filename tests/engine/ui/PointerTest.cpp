#include <gtest/gtest.h>

#include "engine/ui/Pointer.h"

#include <gmock/gmock.h>

#include "engine/core/Math.h"
#include "engine/core/TypeBuilder.h"
#include "engine/platform/Application.h"
#include "engine/ui/Controls.h"
#include "engine/ui/RectMask.h"
#include "engine/ui/TextInputField.h"
#include "tests/engine/ui/UiWorld.h"

namespace Engine {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

std::vector<std::string> EventLog;

void LogEvent(const Component& component, std::string_view event) { EventLog.push_back(component.Name() + " " + std::string(event)); }

std::vector<std::string> ConsumeLog() { return std::exchange(EventLog, {}); }

class TapLog : public Component, public virtual PointerDownReceiver, public virtual PointerUpReceiver, public virtual PointerClickReceiver {
public:
    static void Describe(TypeBuilder<TapLog>& type) { type.Base<Component>(); }
    void OnPointerDown(PointerEvent&) override { LogEvent(*this, "down"); }
    void OnPointerUp(PointerEvent&) override { LogEvent(*this, "up"); }
    void OnPointerClick(PointerEvent&) override { LogEvent(*this, "click"); }
};

class DragLog : public Component, public virtual PointerDragReceiver {
public:
    static void Describe(TypeBuilder<DragLog>& type) { type.Base<Component>(); }
    void OnBeginDrag(PointerEvent&) override { LogEvent(*this, "begin"); }
    void OnDrag(PointerEvent& event) override { LogEvent(*this, "drag " + std::to_string(static_cast<int>(event.Delta.x))); }
    void OnEndDrag(PointerEvent&) override { LogEvent(*this, "end"); }
};

void Tap(Vec2 canvasPoint) {
    Pointer::Press(UiWorld::CanvasToScreen(canvasPoint), PointerButton::Primary);
    Pointer::Release(UiWorld::CanvasToScreen(canvasPoint), PointerButton::Primary);
}

// From back to front: an area that covers the whole screen, a window, a button in the window, and a label on the button.
struct Screen : UiWorld {
    Screen() {
        ConsumeLog();
        MakeImage("Area", *RootCanvas, {-540, -960, 1080, 1920}).GetSceneObject().Add<TapLog>();
        Window = &MakeImage("Window", *RootCanvas, {-200, -200, 400, 400});
        CenterButton = &MakeImage("Button", *Window, {-50, -50, 100, 100}).GetSceneObject().Add<Button>();
        CenterButton->SignalClicked().AddListener([] { EventLog.push_back("clicked"); });
        MakeImage("Label", *CenterButton, {-20, -20, 40, 40}).SetRaycastTarget(false);
    }
    Image* Window;
    Button* CenterButton;
};

TEST(Pointer, SendsATapToTheTopmostReceiver) {
    struct Case {
        const char* Name;
        void (*Change)(Screen&);
        Vec2 TapPosition;
        std::vector<std::string> ExpectedLog;
    };
    const std::vector<std::string> area = {"Area down", "Area up", "Area click"};
    const Case cases[] = {
        {"beside the window", [](Screen&) {}, {-300, 0}, area},
        {"on a label that is no raycast target, above the button", [](Screen&) {}, {0, 0}, {"clicked"}},
        {"on the window, beside the button", [](Screen&) {}, {150, 150}, {}},
        {"on a transparent window",
         [](Screen& screen) {
             screen.Window->SetColor({0, 0, 0, 0});
         },
         {150, 150},
         {}},
        {"on a CanvasGroup that does not block raycasts",
         [](Screen& screen) { screen.Window->GetSceneObject().Add<CanvasGroup>().SetBlocksRaycasts(false); },
         {0, 0},
         area},
        {"on a window whose own raycaster is disabled",
         [](Screen& screen) { screen.Window->GetSceneObject().Add<PointerRaycaster>().SetEnabled(false); },
         {0, 0},
         area},
        {"on a part of the button that a mask of the window hides",
         [](Screen& screen) {
             screen.Window->GetSceneObject().Add<RectMask>().SetInsets({0, 0, 200, 0});
         },
         {10, 0},
         {}},
        {"on a button that is not interactable", [](Screen& screen) { screen.CenterButton->SetInteractable(false); }, {0, 0}, {}},
        {"on a button in a group that is not interactable",
         [](Screen& screen) { screen.Window->GetSceneObject().Add<CanvasGroup>().SetInteractable(false); },
         {0, 0},
         {}},
        {"on a disabled button", [](Screen& screen) { screen.CenterButton->SetEnabled(false); }, {0, 0}, {}},
        {"on a canvas with a higher sorting layer",
         [](Screen& screen) {
             screen.MakeImage("Cover", screen.MakeCanvas("Top", 10), {-9, -9, 18, 18}).GetSceneObject().Add<TapLog>();
         },
         {0, 0},
         {"Cover down", "Cover up", "Cover click"}},
        {"on a disabled canvas above the button",
         [](Screen& screen) {
             Canvas& top = screen.MakeCanvas("Top", 10);
             screen.MakeImage("Cover", top, {-9, -9, 18, 18});
             top.SetEnabled(false);
         },
         {0, 0},
         {"clicked"}},
    };
    for (const Case& testCase : cases) {
        SCOPED_TRACE(testCase.Name);
        Screen screen;
        testCase.Change(screen);
        Tap(testCase.TapPosition);
        EXPECT_EQ(ConsumeLog(), testCase.ExpectedLog);
    }
}

TEST(Pointer, ADragPreventsTheClick) {
    UiWorld world;
    ConsumeLog();
    Image& list = world.MakeImage("List", *world.RootCanvas, {-200, -200, 400, 400});
    list.GetSceneObject().Add<DragLog>();
    world.MakeImage("Row", list, {-100, -100, 200, 200}).GetSceneObject().Add<TapLog>();
    Pointer::Press(UiWorld::CanvasToScreen({0, 0}), PointerButton::Primary);
    Pointer::Move(UiWorld::CanvasToScreen({15, 0}));
    EXPECT_THAT(ConsumeLog(), ElementsAre("Row down"));
    Pointer::Move(UiWorld::CanvasToScreen({30, 0}));
    Pointer::Move(UiWorld::CanvasToScreen({300, 0}));
    Pointer::Release(UiWorld::CanvasToScreen({20, 0}), PointerButton::Primary);
    EXPECT_THAT(ConsumeLog(), ElementsAre("List begin", "List drag 15", "List drag 270", "List drag -280", "Row up", "List end"));
}

TEST(Pointer, ASecondFingerCanTapWhileTheFirstOneRests) {
    Screen screen;
    Pointer::Press(UiWorld::CanvasToScreen({0, 0}), PointerButton::Primary);
    Pointer::Press(UiWorld::CanvasToScreen({300, 0}), PointerButton::Primary);
    Pointer::Release(UiWorld::CanvasToScreen({300, 0}), PointerButton::Primary);
    EXPECT_THAT(ConsumeLog(), ElementsAre("Area down", "Area up", "Area click"));
}

TEST(Pointer, AClickNeedsPressAndReleaseOnTheSameObject) {
    Screen screen;
    Pointer::Press(UiWorld::CanvasToScreen({0, 0}), PointerButton::Primary);
    Pointer::Move(UiWorld::CanvasToScreen({40, 0}));
    Pointer::Release(UiWorld::CanvasToScreen({45, 0}), PointerButton::Primary);
    // This is still a click, because the pointer is on the same button and nothing here can be dragged.
    EXPECT_THAT(ConsumeLog(), ElementsAre("clicked"));
    Pointer::Press(UiWorld::CanvasToScreen({0, 0}), PointerButton::Primary);
    Pointer::Release(UiWorld::CanvasToScreen({100, 0}), PointerButton::Primary);
    EXPECT_THAT(ConsumeLog(), IsEmpty());
    Pointer::Press(UiWorld::CanvasToScreen({0, 0}), PointerButton::Secondary);
    Pointer::Release(UiWorld::CanvasToScreen({0, 0}), PointerButton::Secondary);
    EXPECT_THAT(ConsumeLog(), IsEmpty());
}

TEST(Pointer, AListenerMayDestroyTheButtonThatWasClicked) {
    Screen screen;
    Signal<>& clicked = screen.CenterButton->SignalClicked();
    clicked.AddListener([&] { DestroyNow(&screen.Window->GetSceneObject()); });
    clicked.AddListener([] { EventLog.push_back("second listener"); });
    Tap({0, 0});
    EXPECT_THAT(ConsumeLog(), ElementsAre("clicked", "second listener"));
    screen.RunFrame();
    Tap({0, 0});
    EXPECT_THAT(ConsumeLog(), ElementsAre("Area down", "Area up", "Area click"));
}

TEST(Pointer, HitsARotatedCanvasInTheLevel) {
    UiWorld world;
    ConsumeLog();
    auto& levelCamera = SceneObject::Make("Level").Add<Camera>();
    levelCamera.GetTransform().SetPosition({0, 0, -20});
    SceneObject& hint = SceneObject::Make("Hint", {}, true);
    hint.GetTransform().SetLocalScale(Vec3(0.01f));
    hint.GetTransform().SetLocalRotation(Math::FromEuler({0, 60, 0}));
    auto& canvas = hint.Add<Canvas>();
    canvas.SetWorldCamera(&levelCamera);
    hint.Add<PointerRaycaster>();
    world.MakeImage("Sign", canvas, {-200, -100, 400, 200}).GetSceneObject().Add<TapLog>();
    for (const float x : {-180.0f, 180.0f, 220.0f}) {  // the last position is beside the image
        const Vec2 screenPosition(levelCamera.WorldToScreen(hint.GetTransform().PointToWorld({x, 90, 0})));
        Pointer::Press(screenPosition, PointerButton::Primary);
        Pointer::Release(screenPosition, PointerButton::Primary);
    }
    EXPECT_THAT(ConsumeLog(), ElementsAre("Sign down", "Sign up", "Sign click", "Sign down", "Sign up", "Sign click"));
}

TEST(Pointer, WentDownIsTrueForOneFrame) {
    UiWorld world;
    EXPECT_FALSE(Pointer::WasPressedThisFrame());
    Tap({0, 0});
    EXPECT_TRUE(Pointer::WasPressedThisFrame());
    world.RunFrame();
    EXPECT_FALSE(Pointer::WasPressedThisFrame());
}

TEST(Pointer, SendCallsOnlyTheReceiversOfTheObject) {
    Screen screen;
    PointerEvent event;
    EXPECT_TRUE(Pointer::Send(screen.CenterButton->GetSceneObject(), Pointer::Kind::Click, event));
    EXPECT_FALSE(Pointer::Send(screen.Window->GetSceneObject(), Pointer::Kind::Click, event));
    screen.CenterButton->SetInteractable(false);
    Pointer::Send(screen.CenterButton->GetSceneObject(), Pointer::Kind::Click, event);
    EXPECT_THAT(ConsumeLog(), ElementsAre("clicked"));
}

TEST(TextInputField, ReceivesTypedTextWhileItIsSelected) {
    Screen screen;
    auto& field = screen.MakeImage("Field", *screen.Window, {-100, 100, 200, 50}).GetSceneObject().Add<TextInputField>();
    std::string reportedTexts;
    field.SignalEditEnded().AddListener([&](const std::string& text) { reportedTexts += "[" + text + "]"; });
    const auto type = [](std::initializer_list<const char*> pieces) {
        for (const char* piece : pieces) Application::SignalTextInput().Dispatch(piece);
    };
    type({"lost"});
    Tap({0, 125});
    type({"Zoé", "\b", "e", "\b", "\b", "\b", "\b", "Kö"});
    EXPECT_EQ(field.Text(), "Kö");
    EXPECT_EQ(reportedTexts, "");
    Tap({0, 0});  // outside of the field, which is then no longer selected
    type({"lost"});
    Tap({0, 125});
    type({"ln", "\n", "lost"});
    EXPECT_EQ(reportedTexts, "[Kö][Köln]");

    field.SetInteractable(false);
    Tap({0, 125});
    field.SetInteractable(true);
    type({"lost"});
    Tap({0, 125});
    type({"!"});
    field.GetSceneObject().SetActive(false);
    EXPECT_EQ(reportedTexts, "[Kö][Köln][Köln!]");
}

}  // namespace
}  // namespace Engine
