#include "visuals/materials/ShinyAnimator.h"

#include <gtest/gtest.h>

#include "engine/content/Content.h"
#include "engine/render/Camera.h"
#include "engine/render/Shader.h"
#include "engine/render/Sprite.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasBatcher.h"
#include "engine/ui/Image.h"
#include "tests/support/Allocations.h"
#include "tests/support/TestWorld.h"
#include "visuals/materials/DynamicMaterial.h"
#include "visuals/materials/SharedMaterial.h"

using namespace Engine;
using Brindle::Framework::EaseFunctions;
using Brindle::Framework::TimeControler;
using Brindle::Framework::Visuals::DynamicMaterial::DynamicMaterial;
using Brindle::Framework::Visuals::DynamicMaterial::Animator::Shiny::ShinyAnimator;
using Brindle::Framework::Visuals::DynamicMaterial::Animator::Shiny::ShinyShared;
using Brindle::Framework::Visuals::DynamicMaterial::Material::Core::SharedMaterial;

namespace {

struct Button : testing::Test {
    Button() {
        Object.SetActive(false);
        Shine.GlobalTimeSettings.FirstDelay = 0.5f;
        Shine.GlobalTimeSettings.Delay = 0.5f;
        Shine.GlobalTimeSettings.EaseFunction = EaseFunctions::Linear;
        Object.SetActive(true);
    }
    float Written(const char* property) const { return Shown.Material()->Float(Shader::Property(property)); }
    bool IsShining() const { return Shown.Material()->HasKeyword("SHINY"); }

    TestWorld World;
    Canvas& Root = SceneObject::Make("Canvas", {}, true).Add<Canvas>();
    SceneObject& Object = SceneObject::Make("Button", &Root.GetTransform(), true);
    Image& Shown = Object.Add<Image>();
    DynamicMaterial& Live = Object.Add<DynamicMaterial>();
    ShinyAnimator& Shine = Object.Add<ShinyAnimator>();
};

TEST_F(Button, ShinesNowAndThenAndIsPlainBetween) {
    World.RunFor(0.3);
    EXPECT_EQ(Shown.Material(), SharedMaterial::Instance().ALPHA);
    World.RunFor(0.4);
    ASSERT_TRUE(IsShining());
    float last = Written("_Distortion");
    EXPECT_LT(last, 1.18f);
    for (int i = 0; i < 4; ++i) {
        World.RunFor(0.1);
        EXPECT_LT(Written("_Distortion"), last) << "it wanders on";
        last = Written("_Distortion");
    }
    EXPECT_EQ(Written("_LightSize"), 0.25f);
    EXPECT_EQ(Written("_LightBump"), 0.18f);

    World.RunFor(0.7);
    EXPECT_FALSE(IsShining());
    World.RunFor(0.5);
    EXPECT_TRUE(IsShining());
    Shine.SetEnabled(false);
    World.RunFrame();
    EXPECT_EQ(Shown.Material(), SharedMaterial::Instance().ALPHA);
    EXPECT_TRUE(World.ConsumeWarnings().empty());
}

TEST_F(Button, ThatWentWhileItShoneComesBackPlain) {
    World.RunFor(0.8);
    ASSERT_TRUE(IsShining());
    Object.SetActive(false);
    Shine.SetEnabled(false);  // such as one that costs too much by now
    Object.SetActive(true);
    World.RunFrame();
    EXPECT_EQ(Shown.Material(), SharedMaterial::Instance().ALPHA);
}

TEST_F(Button, StaysPlainWhenAListenerSwitchesItOffAsAShineEnds) {
    Shine.GlobalTimeSettings.Delay = 0;
    Shine.ResetTimers();
    Shine.GlobalTimeSettings.Action().Add({[this](TimeControler::ActionTypes step) {
        if (step == TimeControler::ActionTypes::ProcessEnd) Shine.SetEnabled(false);
    }});
    World.RunFor(2);
    EXPECT_EQ(Shown.Material(), SharedMaterial::Instance().ALPHA);
}

TEST_F(Button, AsksForNoMemoryWhileItShinesAmongTwoHundredThatRest) {
    Shown.SetSprite(Content::Load<Sprite>("Sprites/Button"));
    for (int i = 0; i < 200; ++i) {
        SceneObject& card = SceneObject::Make("Card", &Root.GetTransform(), true);
        card.SetActive(false);
        card.Add<Image>();
        card.Add<DynamicMaterial>().Color = {0.2f, 0.8f, 0.5f};
        card.Add<ShinyAnimator>().GlobalTimeSettings.FirstDelay = 1e9f;
        card.SetActive(true);
    }
    Camera& eye = SceneObject::Make("Eye").Add<Camera>();
    eye.GetTransform().SetPosition({0, 0, -10});
    const auto run = [&] {  // two whole shines
        for (int i = 0; i < 180; ++i) {
            World.RunFrame();
            eye.Render();
        }
    };
    run();
    const int rebuilds = Root.Batcher().RebuildCount();
    EXPECT_GT(rebuilds, 2) << "it is drawn";
    const Allocations allocations;
    run();
    EXPECT_EQ(allocations.Count(), 0);
    EXPECT_LE(Root.Batcher().RebuildCount() - rebuilds, 8) << "the canvas is put together anew only when a shine begins and ends";
}

TEST_F(Button, ShowsALightOfOnesOwnAndKeepsItInMind) {
    const Held<PixelTexture> own = PixelTexture::Make(4, 4);
    const ShinyShared& shared = ShinyShared::Instance();
    EXPECT_EQ(Shine.ShinyTexture, shared.CLASSIC);
    Shine.ShinyTexture = own;
    Shine.SetAllValues();
    EXPECT_EQ(Shine._ShinyType, ShinyAnimator::ShinyType::CUSTOM);
    Shine._ShinyType = ShinyAnimator::ShinyType::LEFT;
    Shine.SetAllValues();
    EXPECT_EQ(Shine.ShinyTexture, shared.LEFT);
    Shine._ShinyType = ShinyAnimator::ShinyType::CUSTOM;
    Shine.SetAllValues();
    EXPECT_EQ(Shine.ShinyTexture, Ref<Texture>(own));
}

TEST(ShinyAnimator, WithoutLiveColoursItSaysSoOnceAndHindersNobody) {
    TestWorld world;
    SceneObject::Make("Alone").Add<ShinyAnimator>();
    SceneObject& picture = SceneObject::Make("Picture", {}, true);
    picture.Add<Image>();
    DynamicMaterial& live = picture.Add<DynamicMaterial>();
    live.Color = {1, 0, 0};
    world.RunFor(2);
    EXPECT_EQ(world.ConsumeWarnings().size(), 1u);
    EXPECT_EQ(picture.Get<Image>()->Color(), Color(1, 0, 0));
}

}  // namespace
