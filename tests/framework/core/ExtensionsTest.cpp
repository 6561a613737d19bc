/*
 * Checks the helper functions of the framework: vector math, readable names, rich text, debug
 * output, the developer console, and helpers for scene objects, delayed calls and rectangles. The
 * tests for vectors, names and rich text compare plain return values. The others create a
 * TestWorld first, because they make scene objects or read the log, and some of them let frames
 * pass before they look at the result.
 */
#include <gtest/gtest.h>

#include <map>

#include "engine/core/Error.h"
#include "engine/core/Time.h"
#include "engine/platform/Debugger.h"
#include "engine/render/Camera.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/Scene.h"
#include "engine/text/Label.h"
#include "framework/core/RectExtensions.h"
#include "framework/core/RichText.h"
#include "framework/core/SceneExtensions.h"
#include "framework/core/ServiceBases.h"
#include "framework/core/TextExtensions.h"
#include "framework/core/VectorExtensions.h"
#include "framework/data/Variables.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Orvik::Core::ExtensionMethods;
using namespace Orvik::Core::Debugging::HtmlBuilder;

namespace {

TEST(VectorExtensions, ChangeSomeComponents) {
    EXPECT_EQ(WithAddXZ(Vec3(0), 1, 2), Vec3(1, 0, 2));
    EXPECT_EQ(ClampAll(Vec3(-1, 0.5f, 2), Vec2(0, 1)), Vec3(0, 0.5f, 1));
    // The lower bound 5 is above the upper bound 3, and the two are not swapped: 4 is below 5 and
    // becomes 5, while 6 passes the lower bound and is cut to 3.
    EXPECT_EQ(ClampX(Vec3(4, 0, 0), 5, 3).x, 5);
    EXPECT_EQ(ClampX(Vec3(6, 0, 0), 5, 3).x, 3);
    EXPECT_EQ(MultiplyElementWise(Vec2(2, 3), Vec2(4, 5)), Vec3(8, 15, 0));
    EXPECT_EQ(zx(Vec3(1, 2, 3)), Vec2(3, 1));
    EXPECT_EQ(NearestPointOnAxis({0, 2, 0}, {3, 4, 5}), Vec3(0, 4, 0));
    // With true the axis is used as it is, without being scaled to length 1: the dot product 2 * 4
    // = 8 times the axis gives 16. In the call above, the axis counts as (0, 1, 0), which gives 4.
    EXPECT_EQ(NearestPointOnAxis({0, 2, 0}, {3, 4, 5}, true), Vec3(0, 16, 0));
    EXPECT_EQ(MinAbsComponent({-3, 2, -1}), 1);
    EXPECT_EQ(WithA(Color(1, 2, 3), 0.5f), Color(1, 2, 3, 0.5f));
    const Vec2 a(0, 0), b(4, 0), c(0, 4);
    for (const auto& [second, third] : {std::pair(b, c), std::pair(c, b)}) {  // counterclockwise and clockwise
        // Corners and edges count as inside. The point (2, 2) lies on the edge from b to c, where
        // x + y = 4, and (2.1, 2) lies just beyond it.
        for (const Vec2& inside : {a, b, c, Vec2(2, 0), Vec2(2, 2), Vec2(1, 1)})
            EXPECT_TRUE(PointInTriangle2D(inside, a, second, third)) << inside.x << " " << inside.y;
        for (const Vec2& outside : {Vec2(-0.1f, 1), Vec2(2.1f, 2), Vec2(1, -1), Vec2(-1, -1), Vec2(5, 0)})
            EXPECT_FALSE(PointInTriangle2D(outside, a, second, third)) << outside.x << " " << outside.y;
    }
}

TEST(TextExtensions, ReadableNames) {
    EXPECT_EQ(StringExtensions::Nicify("maxHealth"), "Max Health");
    EXPECT_EQ(StringExtensions::Nicify("move_speed"), "Move Speed");
    // The underscore becomes one space and the capital letter adds another.
    EXPECT_EQ(StringExtensions::Nicify("a_B"), "A  B");
    EXPECT_FALSE(StringExtensions::Contains(nullptr, "a", true));
    const std::string text = "Hero";
    EXPECT_TRUE(StringExtensions::Contains(&text, "her", true));
    const Error inner("inner"), outer("outer", std::make_exception_ptr(Error("middle", std::make_exception_ptr(inner))));
    EXPECT_EQ(ExceptionExtensions::InnerExceptionsAndSelf(std::make_exception_ptr(outer)).size(), 3u);
    EXPECT_EQ(Orvik::Core::Utils::TypeExtensions::GetFriendlyName(TypeOf<Orvik::Core::ABaseServiceOf<Transform>>()),
              "ABaseService<Transform>");
    using Orvik::Core::Utils::TypeExtensions;
    // Types appear under their C# names, and the comparator and allocator of std::map are left
    // out.
    EXPECT_EQ(TypeExtensions::GetFriendlyName(DottedName(RawTypeName<std::map<std::string, std::vector<std::vector<int>>>>())),
              "Dictionary<String,List<List<Int32>>>");
    // The argument of Bag moves to its nested type Entry. Namespaces, the outer class and the
    // asterisk of the pointer are dropped.
    EXPECT_EQ(TypeExtensions::GetFriendlyName("std.map<Kelmar.Bag<int>.Entry, std.vector<float>*>"),
              "Dictionary<Entry<Int32>,List<Single>>");
    EXPECT_EQ(TypeExtensions::GetFriendlyName(TypeOf<Orvik::DataStructures::Variables::IntVariable>()), "IntVariable");
    const auto subtypes = Orvik::Core::Utils::ReflectionHelper::GetAssignableSubtypes(TypeOf<Transform>());
    EXPECT_NE(std::find(subtypes.begin(), subtypes.end(), &TypeOf<RectTransform>()), subtypes.end());
}

TEST(RichText, NestsTagsWithTheLastOneOutermost) {
    EXPECT_EQ(HT::Bold("").ToText(), "<b></b>");
    EXPECT_EQ(HT::Italic(HT::Bold("x")).ToText(), "<i><b>x</b></i>");
    EXPECT_EQ(("a" + HT::Bold("b") + "c").ToText(), "a<b>b</b>c");
    // The green value 0.5 * 255 = 127.5 is rounded up to 128, which is 80 in hexadecimal. The
    // final FF is the default alpha of 1.
    EXPECT_EQ(HT::Color("x", Color(1, 0.5f, 0)).ToText(), "<color=#FF8000FF>x</color>");
    EXPECT_EQ(HT::Space(HT::Size("a")).ToText(), "<size=12>a</size> ");
    EXPECT_EQ((Orvik::Core::Debugging::HtmlBuilder::Log::I("Utils", "Load") + "done").ToText(), "[Utils] Load done");
    EXPECT_EQ((RichText::Color("red") + "stop").ToText(), "<color=red>stop</color>");
    EXPECT_EQ(HT::Bold(RichText("head")).ToText(), "<b>head</b>");
    // A tag that was never given a text yields nothing, whereas Bold("") above has a text that is
    // empty and yields both tags.
    EXPECT_EQ(RichText().Add(RichText::BOLD).ToText(), "");
    EXPECT_EQ(HT::Bold("y").ToText(), "<b>y</b>") << "a preset must not keep the text of its earlier uses";
}

TEST(DebugLite, ConvertsValuesOfAnyTypeToText) {
    TestWorld world;
    using Orvik::DebugLite;
    EXPECT_EQ(DebugLite::GetString({}), "Null");
    EXPECT_EQ(DebugLite::GetString(HT::Bold("x")), "<b>x</b>");
    EXPECT_EQ(DebugLite::GetString(1.5f), "1.5");
    EXPECT_EQ(DebugLite::GetString(&SceneObject::Make("Hero")), "Hero (SceneObject)");
    DebugLite::Log("{0} stays");
    EXPECT_TRUE(world.HasLogged("{0} stays"));
}

TEST(DeveloperConsole, ShowsWhatIsLogged) {
    TestWorld world;
    using Orvik::Debug;
    SceneObject::Make("Camera").Add<Camera>();
    if (!IsDebuggerAttached()) Debug::Break();  // must have no effect without a debugger
    EXPECT_FALSE(Debug::developerConsoleVisible());
    Debug::SetDeveloperConsoleVisible(true);
    // Takes the first RichTextLabel that the search finds after a frame has run, so this test must
    // not create a label of its own.
    const auto nextFrameText = [&] {
        world.RunFrame();
        return Scenes::FindFirst<RichTextLabel>()->Text();
    };
    // The messages have two lines each and are too many for the console: the text starts with
    // message 6, so 0 to 5 are gone.
    for (int i = 0; i < 20; ++i) Debug::Log("line " + std::to_string(i) + "\nand more");
    EXPECT_EQ(nextFrameText().substr(0, 10), "  line 6\n ") << "the oldest lines must be removed";
    Debug::ClearDeveloperConsole();
    Debug::LogError("broken");
    EXPECT_EQ(nextFrameText(), "! broken\n");
    Debug::ClearDeveloperConsole();
    // The 73 letters stay whole, and the words after the bold part are replaced by dots that are
    // placed before the closing tag.
    Debug::Log("<b>" + std::string(73, 'x') + "</b> and more");
    EXPECT_EQ(nextFrameText(), "  <b>" + std::string(73, 'x') + "...</b></color>\n")
        << "shortening a line must neither cut its tags nor leave them open";
    Debug::SetDeveloperConsoleVisible(false);
    EXPECT_FALSE(Debug::developerConsoleVisible());
    Debug::Log("nobody listens");
    world.ConsumeWarnings();
}

TEST(SceneExtensions, FindAndMoveObjects) {
    TestWorld world;
    Transform& root = SceneObject::Make("Root").GetTransform();
    Transform& child = SceneObject::Make("A", &root).GetTransform();
    Transform& grandchild = SceneObject::Make("B", &child).GetTransform();
    child.GetSceneObject().SetActive(false);
    // A is inactive, so the search has to pass through inactive objects. The leading slash is
    // optional, and backslashes work like slashes.
    for (const char* path : {"Root/A/B", "/Root/A/B", "\\Root\\A\\B"})
        EXPECT_EQ(SceneObjectExtensions::FindIncludingInactiveInAnyOpenedScene(path), &grandchild) << path;
    EXPECT_FALSE(SceneObjectExtensions::FindIncludingInactiveInAnyOpenedScene("Root/A/C"));
    EXPECT_FALSE(SceneObjectExtensions::FindIncludingInactiveInAnyOpenedScene("Root//B"));
    EXPECT_EQ(TransformExtensions::GetFullPath(static_cast<const Transform&>(grandchild)), "/Root/A/B");
    SceneObjectExtensions::SetLayer(root.GetSceneObject(), 3, true);
    EXPECT_EQ(grandchild.GetSceneObject().Layer(), 3);
    // The grandchild is below the child that would be moved, so the move would make a loop in the
    // hierarchy.
    EXPECT_THROW(TransformExtensions::ReParentChildren(root, grandchild, true), ArgumentError);
    TransformExtensions::ReParentChildren(child, root, true);
    EXPECT_EQ(grandchild.Parent(), &root);
    // The list names the children to spare: A is destroyed and B stays. The variable child must
    // not be used after this.
    TransformExtensions::DestroyChildrenImmediate(root, {&grandchild.GetSceneObject()});
    EXPECT_EQ(root.ChildCount(), 1);
    std::string names;
    for (Transform& rootChild : TransformExtensions::GetChildren(root)) {
        names += rootChild.GetSceneObject().Name();
        // Visiting B adds the first C, and visiting that one adds the second. Then names has three
        // letters, so nothing more is added and the loop ends.
        if (names.size() < 3) SceneObject::Make("C", &root);
    }
    EXPECT_EQ(names, "BCC") << "the loop must also visit children that are added during it";
}

TEST(ComponentExtensions, CallbacksCanBeDelayed) {
    TestWorld world;
    Transform& transform = SceneObject::Make("Me").GetTransform();
    std::string calls;
    const auto makeCallback = [&](char name) { return Callback<void()>([&calls, name] { calls += name; }); };
    ComponentExtensions::InvokeInFrames(transform, makeCallback('0'), 0);
    EXPECT_EQ(calls, "0");
    ComponentExtensions::InvokeNextFrame(transform, makeCallback('1'));
    ComponentExtensions::InvokeInFrames(transform, makeCallback('2'), 2);
    // From here on scaled time stands still, so the call for 't' does not come due, while 'r'
    // waits in real time and is not held up.
    Time::SetScale(0);
    ComponentExtensions::InvokeAfterTime(transform, makeCallback('t'), 0.1f);
    ComponentExtensions::InvokeAfterTimeRealtime(transform, makeCallback('r'), 0.1f);
    world.RunFrame();
    EXPECT_EQ(calls, "01");
    world.RunFor(0.5);
    EXPECT_EQ(calls, "012r");
    transform.GetSceneObject().SetActive(false);
    // Scaled time runs again and would reach the 0.1 seconds of 't' in the next run, so only the
    // deactivation can keep it from being called.
    Time::SetScale(1);
    world.RunFor(0.5);
    EXPECT_EQ(calls, "012r") << "deactivating the object must cancel its pending calls";
    EXPECT_THROW(ComponentExtensions::InvokeNextFrame(transform, {}), ArgumentNullError);
}

TEST(RectExtensions, PlaceRectangles) {
    TestWorld world;
    RectTransform& rectangle = *RectTransform::From(&SceneObject::Make("Box", {}, true).GetTransform());
    RectTransformExtensions::SetAnchor(rectangle, AnchorPresets::HorStretchTop, 3, 4);
    EXPECT_EQ(rectangle.AnchorMin(), Vec2(0, 1));
    EXPECT_EQ(rectangle.AnchorMax(), Vec2(1, 1));
    EXPECT_EQ(rectangle.AnchoredPosition(), Vec2(3, 4));
    RectTransformExtensions::SetPivot(rectangle, PivotPresets::MiddleRight);
    EXPECT_EQ(rectangle.Pivot(), Vec2(1, 0.5f));
    // With this pivot, the position set below is the lower left corner of the box.
    RectTransformExtensions::SetPivot(rectangle, PivotPresets::BottomLeft);
    rectangle.SetSizeDelta({200, 100});
    rectangle.SetPosition({10, 20, 0});
    // The upper edge is at 20 + 100 = 120 in the world, and the result counts y downward from 960.
    EXPECT_EQ(RectTransformExtensions::ToScreenSpaceRect(rectangle), (Rect{10, 960 - 120, 200, 100}));
    // The relative y runs downward too: (1, 1) is the lower right corner, at 10 + 200 = 210 and
    // 20.
    EXPECT_EQ(RectTransformExtensions::PointRelativeLocalToWorldSpace(rectangle, {1, 1, 0}), Vec3(210, 20, 0));
    EXPECT_EQ(RectExtensions::Clamp({0, 0, 10, 10}, {-5, 20}), Vec2(0, 10));
}

}  // namespace
