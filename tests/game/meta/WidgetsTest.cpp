#include <gtest/gtest.h>

#include "engine/content/Content.h"
#include "engine/core/Math.h"
#include "engine/core/Time.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Image.h"
#include "engine/ui/RectMask.h"
#include "engine/ui/ScrollView.h"
#include "framework/core/game/KelmarGame.h"
#include "game/flow/events/GameplayEvents.h"
#include "game/flow/flows/GameProgressManager.h"
#include "game/meta/kit/widgets/ConfirmationPopUp.h"
#include "game/meta/kit/widgets/DragRotator.h"
#include "game/meta/kit/widgets/LayoutElements.h"
#include "game/meta/kit/widgets/RadialLayout.h"
#include "game/meta/kit/widgets/ViewWidgets.h"
#include "game/meta/kit/widgets/VisualBehaviours.h"
#include "tests/support/AuthoredField.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/support/TestWorld.h"
#include "visuals/render/PaintAnim.h"

using namespace Engine;
using namespace Kelmar::UI;

namespace {

struct TestWheel {
    explicit TestWheel(std::vector<float> weights) {
        SceneObject& disc = SceneObject::Make("Disc", {}, true);
        for (const float weight : weights) {
            Elements.push_back(&SceneObject::Make("Slice", &disc.GetTransform(), true).Add<RadialLayoutElement>());
            Elements.back()->elementWeight = weight;
        }
        disc.SetActive(false);
        Layout = &disc.Add<EnhancedRadialLayout>();
        SetField(*Layout, "radius", 100.0f);
        SetField(*Layout, "rotateElements", true);
    }
    void Show() { Layout->GetSceneObject().SetActive(true); }
    float AngleOf(std::size_t index) const {  // degrees, counterclockwise from the right
        constexpr float Tolerance = 0.01f;    // returns about 0, not 360, if the angle is slightly negative
        const Vec3 position = Elements[index]->GetTransform().LocalPosition();
        return Math::Repeat(glm::degrees(std::atan2(position.y, position.x)) + Tolerance, 360) - Tolerance;
    }
    std::vector<RadialLayoutElement*> Elements;
    EnhancedRadialLayout* Layout;
};

TEST(RadialLayout, ElementsAreSpacedByTheirWeights) {
    const struct {
        std::vector<float> Weights, Angles;
        bool Clockwise = false;
    } cases[] = {{{1, 1, 1, 1}, {90, 180, 270, 0}}, {{1, 1, 1, 1}, {90, 0, 270, 180}, true}, {{1, 3}, {90, 270}}};
    for (const auto& testCase : cases) {
        TestWorld world;
        TestWheel wheel(testCase.Weights);
        SetField(*wheel.Layout, "clockwise", testCase.Clockwise);
        wheel.Show();
        for (std::size_t i = 0; i < testCase.Angles.size(); ++i) EXPECT_NEAR(wheel.AngleOf(i), testCase.Angles[i], 0.01f);
    }
    TestWorld world;
    TestWheel wheel({1, 3, 2});
    wheel.Elements[1]->GetSceneObject().SetActive(false);
    wheel.Elements[2]->ignoreLayout = true;
    wheel.Show();
    EXPECT_EQ(wheel.Elements[0]->currentAngle, 90) << "an inactive element keeps its space";
    EXPECT_EQ(wheel.Elements[1]->GetTransform().LocalPosition(), Vec3(0));
}

TEST(RadialLayout, ASpinEndsAtTheChosenElement) {
    TestWorld world;
    TestWheel wheel(std::vector<float>(8, 1.0f));
    wheel.Show();
    auto& rotator = SceneObject::Make("Rotator").Add<RadialLayoutRotator>();
    SetField(rotator, "radialLayout", Ref<EnhancedRadialLayout>(wheel.Layout));
    SetField(rotator, "rotatingPart", Ref<Transform>(&wheel.Layout->GetTransform()));
    constexpr float TopAngle = 90;
    for (int index = 0; index < 8; ++index) {
        rotator.RotateToSegment(index);
        world.RunFor(2.1);
        const float wheelAngle = Math::ToEuler(wheel.Layout->GetTransform().LocalRotation()).z;
        const float elementAngle = wheel.AngleOf(static_cast<std::size_t>(index)) + wheelAngle;
        const float distanceFromTop = Math::Repeat(elementAngle - TopAngle + 180, 360) - 180;
        EXPECT_LE(std::abs(distanceFromTop), 20.6f) << index;
    }
    rotator.RotateToSegment(8);
    rotator.RotateToSegment(0);
    rotator.ResetRotation();
    world.RunFor(1);
    EXPECT_EQ(wheel.Layout->GetTransform().LocalRotation(), Quat(1, 0, 0, 0));
}

TEST(RadialLayout, PrizesStayUprightWhileTheWheelTurns) {
    TestWorld world;
    TestWheel wheel({1, 1, 1});
    SceneObject& prize = SceneObject::Make("Prize", &wheel.Elements[1]->GetTransform(), true);
    prize.Add<KeepUpright>();
    wheel.Show();
    for (const float wheelAngle : {0.0f, 100.0f, 250.0f}) {
        wheel.Layout->GetTransform().SetLocalRotation(Math::FromEuler({0, 0, wheelAngle}));
        world.RunFor(0.1);
        EXPECT_NEAR(std::abs(prize.GetTransform().Rotation().w), 1, 1e-4f) << wheelAngle;
    }
}

TEST(ScrollerSoftFade, FadesTheEdgesBeyondWhichThereIsMoreContent) {
    TestWorld world;
    SceneObject& view = SceneObject::Make("View", {}, true);
    view.Get<RectTransform>()->SetSizeDelta({500, 100});
    auto& content = *SceneObject::Make("Content", &view.GetTransform(), true).Get<RectTransform>();
    content.SetSizeDelta({1000, 100});
    auto& scroll = view.Add<ScrollView>();
    scroll.SetContent(&content);
    auto& mask = view.Add<RectMask>();
    auto& fade = view.Add<ScrollerSoftFade>();
    SetField(fade, "_ScrollRect", Ref<ScrollView>(&scroll));
    SetField(fade, "_RectMask", Ref<RectMask>(&mask));
    scroll.SetNormalizedPosition({0, 0});
    fade.OnShowView(nullptr);
    EXPECT_EQ(mask.Insets(), Vec4(-200, 0, 0, 0));
    EXPECT_EQ(mask.Softness(), Vec2(200, 0));
    scroll.SetNormalizedPosition({0.5f, 0});
    world.RunFrame();
    EXPECT_EQ(mask.Insets(), Vec4(0));
    scroll.SetNormalizedPosition({1, 0});
    world.RunFrame();
    EXPECT_EQ(mask.Insets(), Vec4(0, 0, -200, 0));
}

TEST(DragRotator, KeepsTurningAfterADragAndThenReturns) {
    TestWorld world;
    SceneObject& figure = SceneObject::Make("Figure");
    figure.SetActive(false);
    auto& rotator = figure.Add<DragRotator>();
    SetField(rotator, "target", Ref<Transform>(&figure.GetTransform()));
    figure.SetActive(true);
    const auto yaw = [&] { return Math::ToEuler(figure.GetTransform().LocalRotation()).y; };
    PointerEvent drag;
    drag.Delta = {-20, 3};
    rotator.OnBeginDrag(drag);
    rotator.OnDrag(drag);
    EXPECT_NEAR(yaw(), 10, 0.01f);
    world.RunFor(0.5);
    EXPECT_NEAR(yaw(), 10, 0.01f) << "the figure does not turn back while it is held";
    rotator.OnEndDrag(drag);
    world.RunFor(0.2);
    EXPECT_GT(yaw(), 30) << "the figure keeps turning after the drag";
    world.RunFor(3);
    EXPECT_NEAR(std::cos(glm::radians(yaw())), 1, 0.001f);
}

TEST(HideUntilLevel, AppearsAtItsMinimumLevel) {
    const TemporaryDataFolder saves;
    TestWorld world;
    SceneObject::Make("Game").Add<Kelmar::KelmarGame>();
    auto& progress = SceneObject::Make("Progress").Add<Kelmar::Worlds::GameProgressManager>();
    Orvik::Core::AGame::RegisterService<Kelmar::Worlds::GameProgressManager>(&progress);
    SceneObject& button = SceneObject::Make("Shop");
    auto& hidden = button.Add<HideUntilLevel>();
    SetField(hidden, "_MinLevelIndex", 5);
    hidden.OnShowView(nullptr);
    for (const int level : {4, 5, 6}) {
        progress.Main().FlowSaveData().SetCurrentLevelIndex(level);
        Kelmar::KelmarGame::EventAggregator().Trigger(Kelmar::Events::EventNewLevel{{}, level});
        EXPECT_EQ(button.IsActive(), level >= 5) << level;
    }
    hidden.OnHideView(nullptr);
    progress.Main().FlowSaveData().SetCurrentLevelIndex(0);
    Kelmar::KelmarGame::EventAggregator().Trigger(Kelmar::Events::EventNewLevel());
    EXPECT_TRUE(button.IsActive()) << "a hidden view is not updated";
}

TEST(ViewSwitchedComponents, AreEnabledOnlyWhileTheirViewIsShown) {
    TestWorld world;
    SceneObject& button = SceneObject::Make("Button", {}, true);
    button.Add<Image>();
    auto& colors = button.Add<Brindle::Framework::Visuals::DynamicMaterial::DynamicMaterial>();
    auto& shine = button.Add<Brindle::Framework::Visuals::DynamicMaterial::Animator::Shiny::ShinyAnimator>();
    Orvik::View::AViewBehaviour* views[] = {&button.Add<DynamicMaterialBehaviour>(), &button.Add<ShinyAnimatorBehaviour>()};
    for (const bool isShown : {false, true}) {
        for (Orvik::View::AViewBehaviour* view : views) {
            if (isShown)
                view->OnShowView(nullptr);
            else
                view->OnHideView(nullptr);
        }
        EXPECT_EQ(colors.IsEnabled(), isShown);
        EXPECT_EQ(shine.IsEnabled(), isShown);
    }
}

TEST(PrizeButton, ShinesEvenWhileTimeIsStopped) {
    TestWorld world;
    Time::SetScale(0);
    SceneObject& button = *Instantiate(Content::Load<SceneObject>("Windows/Parts/PrizeButton"));
    button.Get<ShinyAnimatorBehaviour>()->OnShowView(nullptr);
    const auto isShining = [&] { return button.Get<Image>()->Material()->HasKeyword("SHINY"); };
    world.RunFor(0.5);
    EXPECT_FALSE(isShining());
    world.RunFor(0.5);
    EXPECT_TRUE(isShining());
}

class PurchaseQuestion : public AConfirmationPopUp<int> {
public:
    static void Describe(TypeBuilder<PurchaseQuestion>& type) { type.Base<AConfirmationPopUp>(); }

protected:
    void InitializeWithContext(const int& context) override { SetName("Buy " + std::to_string(context)); }
};

TEST(ConfirmationPopUp, CallsTheCallbackOnceAndOnlyIfConfirmed) {
    TestWorld world;
    SceneObject& panel = SceneObject::Make("Panel", {}, true);
    panel.SetActive(false);
    auto& question = panel.Add<PurchaseQuestion>();
    auto& close = SceneObject::Make("Close", &panel.GetTransform(), true).Add<Button>();
    SetField(question, "_CloseButtons", std::vector<Ref<Button>>{&close});
    int boughtCount = 0;
    const auto buy = [&] { ++boughtCount; };
    question.ShowPopUp(7, buy);
    question.OnShowView(nullptr);
    EXPECT_TRUE(panel.IsActive());
    EXPECT_EQ(panel.Name(), "Buy 7");
    close.SignalClicked().Dispatch();
    EXPECT_FALSE(panel.IsActive());
    question.Proceed();
    EXPECT_EQ(boughtCount, 0);
    question.ShowPopUp(7, buy);
    question.Proceed();
    question.Proceed();
    EXPECT_EQ(boughtCount, 1);
    EXPECT_FALSE(panel.IsActive());
}

TEST(PaintedPrize, IsNotPaintedBeforeItsAnimation) {
    TestWorld world;
    SceneObject::Make("Game").Add<Kelmar::KelmarGame>();
    const auto* materials = Instantiate(Content::Load<SceneObject>("Managers/Paint"))->Get<Orvik::Render::PaintMaterialsManager>();
    for (const char* card : {"Rewards/CurrencyReward", "Rewards/WeaponReward", "Rewards/WeaponSkinReward"}) {
        std::vector<Orvik::Render::PaintAnim*> prizes;
        Instantiate(Content::Load<SceneObject>(card))->GetAllInTree(prizes);
        ASSERT_EQ(prizes.size(), 1u) << card;
        EXPECT_NE(prizes.front()->Get<Graphic>()->Material(), materials->GetUIColorizedMaterial()) << card;
    }
}

}  // namespace
