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

void ExpectNear(Vec2 found, Vec2 expected) { EXPECT_LT(glm::distance(found, expected), 1e-4f) << found.x << ", " << found.y; }

TEST(MathHelper, AWholeMultipleIsTheEndAndNotTheStart) {
    for (const auto& [n, m, expected] : {std::array{2.f, 1.f, 1.f}, {0.5f, 1.f, 0.5f}, {0.f, 1.f, 0.f}, {3.f, 0.f, 0.f}, {7.5f, 2.f, 1.5f}})
        EXPECT_NEAR(MathHelper::Modulo(n, m), expected, 1e-5f) << n << " of " << m;
}

TEST(MathHelper, WalksRoundShapes) {
    ExpectNear(MathHelper::GetRectPositionUniform(4, 2, 0.125f), {2, 0});
    ExpectNear(MathHelper::GetRectPositionUniform(4, 2, 0.625f), {2, -2});
    ExpectNear(MathHelper::GetRectPosition(4, 2, 0.5f), {4, -2});
    ExpectNear(MathHelper::GetRectPosition(0, 2, 0.25f), {0.0001f, -1});
    ExpectNear(MathHelper::GetRectPosition(4, 2, 1), {0, 0});
    ExpectNear(MathHelper::GetCirclePosition(3, 2, 0), {0, 2});

    const std::array path = {Vec2(0, 0), Vec2(0, 0), Vec2(2, 0), Vec2(2, 2)};
    ExpectNear(MathHelper::GetLinePosition(path, 0, false), {0, 0});
    ExpectNear(MathHelper::GetLinePosition(path, 0.25f, false), {1, 0});
    ExpectNear(MathHelper::GetLinePosition(path, 1.5f, false), {2, 4});
    ExpectNear(MathHelper::GetLinePosition(path, 1.5f, true), {2, 0});
    ExpectNear(MathHelper::GetLinePosition({}, 0.5f, false), {0, 0});
}

TEST(ObjectExtensions, FindTheOwnComponentFirstAndLookIntoSleepingOnesOnRequest) {
    TestWorld world;
    SceneObject& top = SceneObject::Make("Top", {}, true);
    SceneObject& child = SceneObject::Make("Child", &top.GetTransform(), true);
    SceneObject& asleep = SceneObject::Make("Asleep", &child.GetTransform(), true);
    CanvasGroup &first = top.Add<CanvasGroup>(), &second = child.Add<CanvasGroup>(), &third = asleep.Add<CanvasGroup>();
    asleep.SetActive(false);
    using Found = std::vector<CanvasGroup*>;
    EXPECT_EQ(ObjectExtensions::GetComponentsWithChildren<CanvasGroup>(child, false), (Found{&second}));
    EXPECT_EQ(ObjectExtensions::GetComponentsWithChildren<CanvasGroup>(asleep, false), (Found{&third}));
    EXPECT_EQ(ObjectExtensions::GetComponentsInHierarchy<CanvasGroup>(asleep, true), (Found{&first, &second, &third}));
    EXPECT_EQ(ObjectExtensions::GetComponentsInHierarchy<CanvasGroup>(asleep, false), (Found{&first, &second}));
}

TEST(ListExtensions, DrawEachPlaceAtMostOnce) {
    TestWorld world;  // a generator of its own
    const std::vector<int> list = {1, 2, 3, 4, 5};
    std::vector<int> drawn = ListExtensions::RandomFromList(list, 9), shuffled = ListExtensions::Shuffle(list);
    std::sort(drawn.begin(), drawn.end());
    std::sort(shuffled.begin(), shuffled.end());
    EXPECT_EQ(drawn, list);
    EXPECT_EQ(shuffled, list);
    EXPECT_EQ(ListExtensions::RandomFromList(std::vector<int>()), 0);
    EXPECT_EQ(ListExtensions::IndexOf(list, [](int item) { return item > 2; }), 2);
    EXPECT_EQ(ListExtensions::IndexOf(list, [](int item) { return item > 9; }), -1);

    OrderedMap<std::string, int> prices, others;
    prices["cape"] = 1;
    others["cape"] = 2;
    others["mask"] = 3;
    DictionaryExtensions::Merge(prices, others, false);
    EXPECT_EQ(prices["cape"] * 10 + prices["mask"], 13);
    DictionaryExtensions::Merge(prices, others, true);
    EXPECT_EQ(prices["cape"], 2);
}

TEST(ComponentExtensions, KeepARectangleInItsPlaceAndFindItsScreenPlaceInAnother) {
    TestWorld world;
    SceneObject& eye = SceneObject::Make("Eye");
    Camera& camera = eye.Add<Camera>();
    camera.SetOrthographic(true);
    camera.SetOrthographicSize(500);
    eye.GetTransform().SetPosition({0, 0, -10});
    Canvas& canvas = SceneObject::Make("Canvas", {}, true).Add<Canvas>();
    canvas.SetWorldCamera(&camera);
    const auto add = [&](Vec2 place) -> RectTransform& {
        auto& made = static_cast<RectTransform&>(SceneObject::Make("Part", &canvas.GetTransform(), true).GetTransform());
        made.SetAnchoredPosition(place);
        return made;
    };
    RectTransform &from = add({50, -20}), &to = add({-30, 70});
    const Vec3 corner = from.PointToWorld(Vec3(from.LocalRect().Min(), 0));
    BrindleComponentExtensions::SetPivot(&from, {0, 1});
    EXPECT_LT(glm::distance(from.PointToWorld(Vec3(from.LocalRect().Min(), 0)), corner), 0.01f);
    BrindleComponentExtensions::SetPivot({}, {0, 1});
    BrindleComponentExtensions::SetPivot(&from, {0.5f, 0.5f});
    to.SetAnchoredPosition(BrindleComponentExtensions::SwitchToRectTransform(from, to));
    EXPECT_LT(glm::distance(to.Position(), from.Position()), 0.01f);

    EXPECT_EQ(BrindleComponentExtensions::FindChildByTag(&canvas.GetTransform(), ""), nullptr);
    to.GetSceneObject().SetTag("Goal");
    EXPECT_EQ(BrindleComponentExtensions::FindChildByTag(&canvas.GetTransform(), "Goal"), &to.GetSceneObject());
}

TEST(ComponentExtensions, ActLaterUnlessTheComponentIsGone) {
    TestWorld world;
    CanvasGroup &here = SceneObject::Make("Here", {}, true).Add<CanvasGroup>(),
                &gone = SceneObject::Make("Gone", {}, true).Add<CanvasGroup>();
    int acted = 0;
    for (CanvasGroup* each : {&here, &gone})
        BrindleComponentExtensions::Execute(
            *each, [&] { ++acted; }, 0.5f);
    world.RunFor(0.4);
    EXPECT_EQ(acted, 0);
    DestroyNow(Ref(&gone));
    world.RunFor(0.2);
    EXPECT_EQ(acted, 1);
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

TEST(ObjectExtensions, CloneWhatLiesBehindPointersToo) {
    const Shop shop{std::make_shared<Purse>(Purse{{}, {5, 2}})};
    const Shop clone = ObjectExtensions::DeepClone(shop);
    shop.Till->Coins.clear();
    EXPECT_EQ(clone.Till->Coins, (std::vector<int>{5, 2}));
    static_assert(ObjectExtensions::IsSimple<std::optional<int>>() && !ObjectExtensions::IsSimple<Vec2>());
    static_assert(ObjectExtensions::IsSimpleType<Vec2>() && !ObjectExtensions::IsSimpleType<Canvas>());
}

TEST(ListExtensions, ConvertItemsUntilOneIsOfAnotherKind) {
    TestWorld world;
    SceneObject& object = SceneObject::Make("Both", {}, true);
    const std::vector<Component*> list = {&object.Add<CanvasGroup>(), nullptr, &object.Add<Canvas>()};
    std::vector<CanvasGroup*> found;
    EXPECT_THROW(for (CanvasGroup* group : ListExtensions::ForAll<CanvasGroup>(list)) found.push_back(group), InvalidCastError);
    EXPECT_EQ(found, (std::vector<CanvasGroup*>{object.Get<CanvasGroup>(), nullptr}));
}

TEST(TextExtensions, ReadTheFirstNumberAndWriteColours) {
    for (const auto& [text, number] : {std::pair("none", 0), {"12 of 34", 12}, {"level-07", 7}, {"99999999999", 0}})
        EXPECT_EQ(StringExtensions::ExtractNumber(text), number) << text;
    EXPECT_EQ(StringExtensions::ExtractDecimalNumber("1.5"), 1);
    EXPECT_EQ(ColorExtensions::ToHexString({1, 0.5f, 0}), "#FF7F00");
}

// The server stands in this process.
class Page : public WebTransport {
public:
    Page(int status, std::string body) : _reply{status, std::move(body), {}} {}
    void Start(std::shared_ptr<WebExchange> exchange) override { exchange->Finish(_reply); }

private:
    WebReply _reply;
};

TEST(WebHelper, AnswersTheStartOfAPageOrNothing) {
    TestWorld world;
    WebTransport::Use(std::make_shared<Page>(200, "<!DOCTYPE html><html><head><title>Example Domain</title>"));
    EXPECT_EQ(WebHelper::GetHtmlFromUri("http://page.invalid/", 9), "<!DOCTYPE");
    EXPECT_TRUE(WebHelper::CheckInternetReachability());
    SceneObject& object = SceneObject::Make("Asker", {}, true);
    bool isReachable = false;
    object.Add<CanvasGroup>().StartRoutine(WebHelper::CheckInternetReachabilityAsync([&](bool answer) { isReachable = answer; }));
    world.RunFor(0.1);
    EXPECT_TRUE(isReachable);
    WebTransport::Use(std::make_shared<Page>(200, "<!DOCTYPE html><html><head><title>Sign in to this network</title>"));
    EXPECT_FALSE(WebHelper::CheckInternetReachability());
    WebTransport::Use(std::make_shared<Page>(302, "<!DOCTYPE html><html><head><title>Example Domain</title>"));
    EXPECT_FALSE(WebHelper::CheckInternetReachability());
    EXPECT_EQ(WebHelper::GetHtmlFromUri("file:///etc/hosts", 9), "");
    std::string html = "no answer";
    object.Get<CanvasGroup>()->StartRoutine(
        WebHelper::GetHtmlFromUriAsync("file:///etc/hosts", 9, [&](std::string answer) { html = std::move(answer); }));
    EXPECT_EQ(html, "");
    WebTransport::Use({});
}

}  // namespace
