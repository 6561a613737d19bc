#include <gtest/gtest.h>

#include <algorithm>
#include <array>

#include "engine/core/Math.h"
#include "engine/platform/WebRequest.h"
#include "engine/render/Camera.h"
#include "engine/scene/RectTransform.h"
#include "engine/ui/Canvas.h"
#include "tests/support/TestWorld.h"
#include "visuals/core/Collections.h"
#include "visuals/core/ComponentExtensions.h"
#include "visuals/core/MathHelper.h"
#include "visuals/core/ObjectExtensions.h"
#include "visuals/core/WebHelper.h"

using namespace Engine;
using namespace Brindle::Framework::Core::Extensions;
using namespace Brindle::Framework::Core::Helpers;

namespace {

void ExpectNear(Vec2 actual, Vec2 expected) { EXPECT_LT(glm::distance(actual, expected), 1e-4f) << actual.x << ", " << actual.y; }

TEST(MathHelper, ModuloOfAMultipleIsTheDivisor) {
    struct Case {
        float Value, Divisor, Expected;
    };
    for (const auto& [value, divisor, expected] : {Case{2, 1, 1}, Case{0.5f, 1, 0.5f}, Case{0, 1, 0}, Case{3, 0, 0}, Case{7.5f, 2, 1.5f}})
        EXPECT_NEAR(MathHelper::Modulo(value, divisor), expected, 1e-5f) << value << " modulo " << divisor;
}

TEST(MathHelper, ReturnsPositionsOnShapes) {
    ExpectNear(MathHelper::GetRectPositionUniform(4, 2, 0.125f), {2, 0});
    ExpectNear(MathHelper::GetRectPositionUniform(4, 2, 0.625f), {2, -2});
    ExpectNear(MathHelper::GetRectPosition(4, 2, 0.5f), {4, -2});
    ExpectNear(MathHelper::GetRectPosition(0, 2, 0.25f), {0.0001f, -1});
    ExpectNear(MathHelper::GetRectPosition(4, 2, 1), {0, 0});
    ExpectNear(MathHelper::GetCirclePosition(3, 2, 0), {0, 2});

    constexpr bool ExtendLastSegment = false, StartAgain = true;  // for positions past the end of the path
    const std::array path = {Vec2(0, 0), Vec2(0, 0), Vec2(2, 0), Vec2(2, 2)};
    ExpectNear(MathHelper::GetLinePosition(path, 0, ExtendLastSegment), {0, 0});
    ExpectNear(MathHelper::GetLinePosition(path, 0.25f, ExtendLastSegment), {1, 0});
    ExpectNear(MathHelper::GetLinePosition(path, 1.5f, ExtendLastSegment), {2, 4});
    ExpectNear(MathHelper::GetLinePosition(path, 1.5f, StartAgain), {2, 0});
    ExpectNear(MathHelper::GetLinePosition({}, 0.5f, ExtendLastSegment), {0, 0});
}

TEST(ObjectExtensions, FindComponentsOfInactiveObjectsOnlyOnRequest) {
    TestWorld world;
    SceneObject& root = SceneObject::Make("Root", {}, true);
    SceneObject& child = SceneObject::Make("Child", &root.GetTransform(), true);
    SceneObject& inactive = SceneObject::Make("Inactive", &child.GetTransform(), true);
    CanvasGroup& ofRoot = root.Add<CanvasGroup>();
    CanvasGroup& ofChild = child.Add<CanvasGroup>();
    CanvasGroup& ofInactive = inactive.Add<CanvasGroup>();
    inactive.SetActive(false);
    using Groups = std::vector<CanvasGroup*>;
    constexpr bool IncludeInactive = true, OnlyActive = false;
    EXPECT_EQ(ObjectExtensions::GetComponentsWithChildren<CanvasGroup>(child, OnlyActive), (Groups{&ofChild}));
    EXPECT_EQ(ObjectExtensions::GetComponentsWithChildren<CanvasGroup>(inactive, OnlyActive), (Groups{&ofInactive}))
        << "if there is no active component, the object's own one is returned";
    EXPECT_EQ(ObjectExtensions::GetComponentsInHierarchy<CanvasGroup>(inactive, IncludeInactive), (Groups{&ofRoot, &ofChild, &ofInactive}));
    EXPECT_EQ(ObjectExtensions::GetComponentsInHierarchy<CanvasGroup>(inactive, OnlyActive), (Groups{&ofRoot, &ofChild}));
}

TEST(ListExtensions, PickEachItemAtMostOnce) {
    TestWorld world;  // resets the global random generator
    const std::vector<int> list = {1, 2, 3, 4, 5};
    std::vector<int> picked = ListExtensions::RandomFromList(list, 9);
    std::vector<int> shuffled = ListExtensions::Shuffle(list);
    std::sort(picked.begin(), picked.end());
    std::sort(shuffled.begin(), shuffled.end());
    EXPECT_EQ(picked, list);
    EXPECT_EQ(shuffled, list);
    EXPECT_EQ(ListExtensions::RandomFromList(std::vector<int>()), 0);
    EXPECT_EQ(ListExtensions::IndexOf(list, [](int item) { return item > 2; }), 2);
    EXPECT_EQ(ListExtensions::IndexOf(list, [](int item) { return item > 9; }), -1);
}

TEST(DictionaryExtensions, ReplaceExistingValuesOnlyOnRequest) {
    OrderedMap<std::string, int> prices, newPrices;
    prices["cape"] = 1;
    newPrices["cape"] = 2;
    newPrices["mask"] = 3;
    DictionaryExtensions::Merge(prices, newPrices, /*sameKeyOverride=*/false);
    EXPECT_EQ(prices["cape"], 1);
    EXPECT_EQ(prices["mask"], 3);
    DictionaryExtensions::Merge(prices, newPrices, /*sameKeyOverride=*/true);
    EXPECT_EQ(prices["cape"], 2);
}

TEST(ComponentExtensions, ChangePivotsWithoutMovingAndAlignRectanglesOnTheScreen) {
    TestWorld world;
    Camera& camera = SceneObject::Make("Eye").Add<Camera>();
    camera.SetOrthographic(true);
    camera.SetOrthographicSize(500);
    camera.GetTransform().SetPosition({0, 0, -10});
    Canvas& canvas = SceneObject::Make("Canvas", {}, true).Add<Canvas>();
    canvas.SetWorldCamera(&camera);
    const auto addRectangle = [&](Vec2 position) -> RectTransform& {
        auto& rectangle = static_cast<RectTransform&>(SceneObject::Make("Part", &canvas.GetTransform(), true).GetTransform());
        rectangle.SetAnchoredPosition(position);
        return rectangle;
    };
    RectTransform &from = addRectangle({50, -20}), &to = addRectangle({-30, 70});
    const auto cornerOf = [](const RectTransform& rectangle) { return rectangle.PointToWorld(Vec3(rectangle.LocalRect().Min(), 0)); };
    const Vec3 corner = cornerOf(from);
    BrindleComponentExtensions::SetPivot(&from, {0, 1});
    EXPECT_LT(glm::distance(cornerOf(from), corner), 0.01f);
    BrindleComponentExtensions::SetPivot({}, {0, 1});  // a null Ref is ignored
    BrindleComponentExtensions::SetPivot(&from, {0.5f, 0.5f});
    to.SetAnchoredPosition(BrindleComponentExtensions::SwitchToRectTransform(from, to));
    EXPECT_LT(glm::distance(to.Position(), from.Position()), 0.01f);

    EXPECT_EQ(BrindleComponentExtensions::FindChildByTag(&canvas.GetTransform(), ""), nullptr);
    to.GetSceneObject().SetTag("Goal");
    EXPECT_EQ(BrindleComponentExtensions::FindChildByTag(&canvas.GetTransform(), "Goal"), &to.GetSceneObject());
}

TEST(ComponentExtensions, ExecuteADelayedActionUnlessTheComponentIsDestroyed) {
    TestWorld world;
    CanvasGroup& component = SceneObject::Make("Kept", {}, true).Add<CanvasGroup>();
    CanvasGroup& destroyedComponent = SceneObject::Make("Destroyed", {}, true).Add<CanvasGroup>();
    int callCount = 0;
    const auto countCall = [&] { ++callCount; };
    BrindleComponentExtensions::Execute(component, countCall, 0.5f);
    BrindleComponentExtensions::Execute(destroyedComponent, countCall, 0.5f);
    world.RunFor(0.4);
    EXPECT_EQ(callCount, 0);
    DestroyNow(Ref(&destroyedComponent));
    world.RunFor(0.2);
    EXPECT_EQ(callCount, 1);
}

struct Purse {
    static void Describe(TypeBuilder<Purse>& type) { type.Json<&Purse::Coins>("c"); }
    std::vector<std::shared_ptr<int>> Unsaved;
    std::vector<int> Coins;
};
struct Shop {
    static void Describe(TypeBuilder<Shop>& type) { type.Json<&Shop::Till>("t"); }
    std::shared_ptr<Purse> Till;
};

TEST(ObjectExtensions, DeepCloneAlsoCopiesTheTargetsOfPointers) {
    const Shop shop{std::make_shared<Purse>(Purse{{}, {5, 2}})};
    const Shop clone = ObjectExtensions::DeepClone(shop);
    shop.Till->Coins.clear();
    EXPECT_EQ(clone.Till->Coins, (std::vector<int>{5, 2}));
    static_assert(ObjectExtensions::IsSimple<std::optional<int>>() && !ObjectExtensions::IsSimple<Vec2>());
    static_assert(ObjectExtensions::IsSimpleType<Vec2>() && !ObjectExtensions::IsSimpleType<Canvas>());
}

TEST(ListExtensions, ForAllThrowsAtTheFirstItemOfAnotherType) {
    TestWorld world;
    SceneObject& object = SceneObject::Make("Both", {}, true);
    const std::vector<Component*> list = {&object.Add<CanvasGroup>(), nullptr, &object.Add<Canvas>()};
    std::vector<CanvasGroup*> found;
    const auto collectGroups = [&] {
        for (CanvasGroup* group : ListExtensions::ForAll<CanvasGroup>(list)) found.push_back(group);
    };
    EXPECT_THROW(collectGroups(), InvalidCastError);
    EXPECT_EQ(found, (std::vector<CanvasGroup*>{object.Get<CanvasGroup>(), nullptr}));
}

TEST(TextExtensions, ExtractTheFirstNumberAndFormatColours) {
    for (const auto& [text, number] : {std::pair("none", 0), {"12 of 34", 12}, {"level-07", 7}, {"99999999999", 0}})
        EXPECT_EQ(StringExtensions::ExtractNumber(text), number) << text;
    EXPECT_EQ(StringExtensions::ExtractDecimalNumber("1.5"), 1);
    EXPECT_EQ(ColorExtensions::ToHexString({1, 0.5f, 0}), "#FF7F00");
}

// Answers every web request with the same reply, without a network.
class FixedReplyTransport : public WebTransport {
public:
    FixedReplyTransport(int status, std::string body) : _reply{status, std::move(body), {}} {}
    void Start(std::shared_ptr<WebExchange> exchange) override { exchange->Finish(_reply); }

private:
    WebResponse _reply;
};

TEST(WebHelper, ReturnsTheStartOfAPageOrAnEmptyString) {
    TestWorld world;
    const auto useReply = [](int status, std::string html) {
        WebTransport::Use(std::make_shared<FixedReplyTransport>(status, std::move(html)));
    };
    const std::string expectedPage = "<!DOCTYPE html><html><head><title>Example Domain</title>";
    useReply(200, expectedPage);
    EXPECT_EQ(WebHelper::GetHtmlFromUri("http://page.invalid/", 9), "<!DOCTYPE");
    EXPECT_TRUE(WebHelper::CheckInternetReachability());
    SceneObject& object = SceneObject::Make("Asker", {}, true);
    bool isReachable = false;
    object.Add<CanvasGroup>().StartRoutine(WebHelper::CheckInternetReachabilityAsync([&](bool answer) { isReachable = answer; }));
    world.RunFor(0.1);
    EXPECT_TRUE(isReachable);

    useReply(200, "<!DOCTYPE html><html><head><title>Sign in to this network</title>");
    EXPECT_FALSE(WebHelper::CheckInternetReachability());
    useReply(302, expectedPage);
    EXPECT_FALSE(WebHelper::CheckInternetReachability());

    EXPECT_EQ(WebHelper::GetHtmlFromUri("file:///etc/hosts", 9), "");
    std::string html = "no answer";
    object.Get<CanvasGroup>()->StartRoutine(
        WebHelper::GetHtmlFromUriAsync("file:///etc/hosts", 9, [&](std::string answer) { html = std::move(answer); }));
    EXPECT_EQ(html, "");
    WebTransport::Use({});
}

}  // namespace
