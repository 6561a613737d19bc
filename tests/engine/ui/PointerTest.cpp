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

std::vector<std::string> Calls;

void Note(const Component& component, std::string_view what) { Calls.push_back(component.Name() + " " + std::string(what)); }

std::vector<std::string> TakeCalls() { return std::exchange(Calls, {}); }

class TapLog : public Component, public virtual PointerDownReceiver, public virtual PointerUpReceiver, public virtual PointerClickReceiver {
public:
    static void Describe(TypeBuilder<TapLog>& type) { type.Base<Component>(); }
    void OnPointerDown(PointerEvent&) override { Note(*this, "down"); }
    void OnPointerUp(PointerEvent&) override { Note(*this, "up"); }
    void OnPointerClick(PointerEvent&) override { Note(*this, "click"); }
};

class DragLog : public Component, public virtual PointerDragReceiver {
public:
    static void Describe(TypeBuilder<DragLog>& type) { type.Base<Component>(); }
    void OnBeginDrag(PointerEvent&) override { Note(*this, "begin"); }
    void OnDrag(PointerEvent& event) override { Note(*this, "drag " + std::to_string(static_cast<int>(event.Delta.x))); }
    void OnEndDrag(PointerEvent&) override { Note(*this, "end"); }
};

void Tap(Vec2 canvasPoint) {
    Pointer::Press(UiWorld::OnScreen(canvasPoint), PointerButton::Primary);
    Pointer::Release(UiWorld::OnScreen(canvasPoint), PointerButton::Primary);
}

// The level's tap area below everything, a window with a button and a label over it.
struct Screen : UiWorld {
    Screen() {
        TakeCalls();
        MakeImage("Area", *Root, {-540, -960, 1080, 1920}).GetSceneObject().Add<TapLog>();
        Window = &MakeImage("Window", *Root, {-200, -200, 400, 400});
        Click = &MakeImage("Button", *Window, {-50, -50, 100, 100}).GetSceneObject().Add<Button>();
        Click->SignalClicked().AddListener([] { Calls.push_back("clicked"); });
        MakeImage("Label", *Click, {-20, -20, 40, 40}).SetRaycastTarget(false);
    }
    Image* Window;
    Button* Click;
};

TEST(Pointer, FindsWhoTakesTheTap) {
    struct Case {
        const char* Name;
        void (*Change)(Screen&);
        Vec2 At;
        std::vector<std::string> Expected;
    };
    const std::vector<std::string> area = {"Area down", "Area up", "Area click"};
    const Case cases[] = {
        {"the area", [](Screen&) {}, {-300, 0}, area},
        {"a button under its label", [](Screen&) {}, {0, 0}, {"clicked"}},
        {"a window shields what lies below", [](Screen&) {}, {150, 150}, {}},
        {"an invisible one as well",
         [](Screen& screen) {
             screen.Window->SetColor({0, 0, 0, 0});
         },
         {150, 150},
         {}},
        {"a group lets the tap through",
         [](Screen& screen) { screen.Window->GetSceneObject().Add<CanvasGroup>().SetBlocksRaycasts(false); },
         {0, 0},
         area},
        {"an own raycaster that is off",
         [](Screen& screen) { screen.Window->GetSceneObject().Add<PointerRaycaster>().SetEnabled(false); },
         {0, 0},
         area},
        {"a button that a mask hides, on the window that has the mask",
         [](Screen& screen) {
             screen.Window->GetSceneObject().Add<RectMask>().SetInsets({0, 0, 200, 0});
         },
         {10, 0},
         {}},
        {"a button that is not interactable swallows it", [](Screen& screen) { screen.Click->SetInteractable(false); }, {0, 0}, {}},
        {"so does one in such a group",
         [](Screen& screen) { screen.Window->GetSceneObject().Add<CanvasGroup>().SetInteractable(false); },
         {0, 0},
         {}},
        {"and one that is disabled", [](Screen& screen) { screen.Click->SetEnabled(false); }, {0, 0}, {}},
        {"a canvas of a higher layer",
         [](Screen& screen) {
             screen.MakeImage("Cover", screen.MakeCanvas("Top", 10), {-9, -9, 18, 18}).GetSceneObject().Add<TapLog>();
         },
         {0, 0},
         {"Cover down", "Cover up", "Cover click"}},
        {"a disabled canvas",
         [](Screen& screen) {
             Canvas& top = screen.MakeCanvas("Top", 10);
             screen.MakeImage("Cover", top, {-9, -9, 18, 18});
             top.SetEnabled(false);
         },
         {0, 0},
         {"clicked"}},
    };
    for (const Case& each : cases) {
        SCOPED_TRACE(each.Name);
        Screen screen;
        each.Change(screen);
        Tap(each.At);
        EXPECT_EQ(TakeCalls(), each.Expected);
    }
}

TEST(Pointer, DragsReplaceTheClick) {
    UiWorld world;
    TakeCalls();
    Image& list = world.MakeImage("List", *world.Root, {-200, -200, 400, 400});
    list.GetSceneObject().Add<DragLog>();
    world.MakeImage("Row", list, {-100, -100, 200, 200}).GetSceneObject().Add<TapLog>();
    Pointer::Press(UiWorld::OnScreen({0, 0}), PointerButton::Primary);
    Pointer::Move(UiWorld::OnScreen({15, 0}));
    EXPECT_THAT(TakeCalls(), ElementsAre("Row down"));
    Pointer::Move(UiWorld::OnScreen({30, 0}));
    Pointer::Move(UiWorld::OnScreen({300, 0}));
    Pointer::Release(UiWorld::OnScreen({20, 0}), PointerButton::Primary);
    EXPECT_THAT(TakeCalls(), ElementsAre("List begin", "List drag 15", "List drag 270", "List drag -280", "Row up", "List end"));
}

TEST(Pointer, AFingerThatRestsHoldsNoTapUp) {
    Screen screen;
    Pointer::Press(UiWorld::OnScreen({0, 0}), PointerButton::Primary);
    Pointer::Press(UiWorld::OnScreen({300, 0}), PointerButton::Primary);
    Pointer::Release(UiWorld::OnScreen({300, 0}), PointerButton::Primary);
    EXPECT_THAT(TakeCalls(), ElementsAre("Area down", "Area up", "Area click"));
}

TEST(Pointer, ReleasedElsewhereIsNoClick) {
    Screen screen;
    Pointer::Press(UiWorld::OnScreen({0, 0}), PointerButton::Primary);
    Pointer::Move(UiWorld::OnScreen({40, 0}));
    Pointer::Release(UiWorld::OnScreen({45, 0}), PointerButton::Primary);
    EXPECT_THAT(TakeCalls(), ElementsAre("clicked"));  // nobody wanted the drag
    Pointer::Press(UiWorld::OnScreen({0, 0}), PointerButton::Primary);
    Pointer::Release(UiWorld::OnScreen({100, 0}), PointerButton::Primary);
    EXPECT_THAT(TakeCalls(), IsEmpty());
    Pointer::Press(UiWorld::OnScreen({0, 0}), PointerButton::Secondary);
    Pointer::Release(UiWorld::OnScreen({0, 0}), PointerButton::Secondary);
    EXPECT_THAT(TakeCalls(), IsEmpty());
}

TEST(Pointer, ListenersMayRemoveThemselvesAndDestroyTheirRow) {
    Screen screen;
    Signal<>& clicked = screen.Click->SignalClicked();
    clicked.AddListener([&] { DestroyNow(&screen.Window->GetSceneObject()); });
    clicked.AddListener([] { Calls.push_back("the last"); });
    Tap({0, 0});
    EXPECT_THAT(TakeCalls(), ElementsAre("clicked", "the last"));
    screen.RunFrame();
    Tap({0, 0});
    EXPECT_THAT(TakeCalls(), ElementsAre("Area down", "Area up", "Area click"));
}

TEST(Pointer, HitsACanvasThatStandsSlantingInTheLevel) {
    UiWorld world;
    TakeCalls();
    auto& level = SceneObject::Make("Level").Add<Camera>();
    level.GetTransform().SetPosition({0, 0, -20});
    SceneObject& hint = SceneObject::Make("Hint", {}, true);
    hint.GetTransform().SetLocalScale(Vec3(0.01f));
    hint.GetTransform().SetLocalRotation(Math::FromEuler({0, 60, 0}));
    auto& canvas = hint.Add<Canvas>();
    canvas.SetWorldCamera(&level);
    hint.Add<PointerRaycaster>();
    world.MakeImage("Sign", canvas, {-200, -100, 400, 200}).GetSceneObject().Add<TapLog>();
    for (const float x : {-180.0f, 180.0f, 220.0f}) {
        const Vec3 on = level.WorldToScreen(hint.GetTransform().PointToWorld({x, 90, 0}));
        Pointer::Press(Vec2(on), PointerButton::Primary);
        Pointer::Release(Vec2(on), PointerButton::Primary);
    }
    EXPECT_THAT(TakeCalls(), ElementsAre("Sign down", "Sign up", "Sign click", "Sign down", "Sign up", "Sign click"));
}

TEST(Pointer, WentDownHoldsForOneFrame) {
    UiWorld world;
    EXPECT_FALSE(Pointer::WentDown());
    Tap({0, 0});
    EXPECT_TRUE(Pointer::WentDown());
    world.RunFrame();
    EXPECT_FALSE(Pointer::WentDown());
}

TEST(Pointer, SendReachesExactlyOneObject) {
    Screen screen;
    PointerEvent event;
    EXPECT_TRUE(Pointer::Send(screen.Click->GetSceneObject(), Pointer::Kind::Click, event));
    EXPECT_FALSE(Pointer::Send(screen.Window->GetSceneObject(), Pointer::Kind::Click, event));
    screen.Click->SetInteractable(false);
    Pointer::Send(screen.Click->GetSceneObject(), Pointer::Kind::Click, event);
    EXPECT_THAT(TakeCalls(), ElementsAre("clicked"));
}

TEST(TextInputField, TakesWhatIsTypedWhileItIsSelected) {
    Screen screen;
    auto& field = screen.MakeImage("Field", *screen.Window, {-100, 100, 200, 50}).GetSceneObject().Add<TextInputField>();
    std::string ended;
    field.SignalEditEnded().AddListener([&](const std::string& text) { ended += "[" + text + "]"; });
    const auto type = [](std::initializer_list<const char*> pieces) {
        for (const char* piece : pieces) Application::SignalTextInput().Dispatch(piece);
    };
    type({"lost"});
    Tap({0, 125});
    type({"Zoé", "\b", "e", "\b", "\b", "\b", "\b", "Kö"});
    EXPECT_EQ(field.Text(), "Kö");
    EXPECT_EQ(ended, "");
    Tap({0, 0});  // elsewhere
    type({"lost"});
    Tap({0, 125});
    type({"ln", "\n", "lost"});
    EXPECT_EQ(ended, "[Kö][Köln]");

    field.SetInteractable(false);
    Tap({0, 125});
    field.SetInteractable(true);
    type({"lost"});
    Tap({0, 125});
    type({"!"});
    field.GetSceneObject().SetActive(false);
    EXPECT_EQ(ended, "[Kö][Köln][Köln!]");
}

}  // namespace
}  // namespace Engine
