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

struct ShinyAnimatorTest : testing::Test {
    ShinyAnimatorTest() {
        Object.SetActive(false);
        Animator.GlobalTimeSettings.FirstDelay = 0.5f;
        Animator.GlobalTimeSettings.Delay = 0.5f;
        Animator.GlobalTimeSettings.EaseFunction = EaseFunctions::Linear;
        Object.SetActive(true);
    }
    float MaterialValue(const char* property) const { return ButtonImage.Material()->Float(Shader::Property(property)); }
    bool IsShining() const { return ButtonImage.Material()->HasKeyword("SHINY"); }

    TestWorld World;
    Canvas& RootCanvas = SceneObject::Make("Canvas", {}, true).Add<Canvas>();
    SceneObject& Object = SceneObject::Make("Button", &RootCanvas.GetTransform(), true);
    Image& ButtonImage = Object.Add<Image>();
    DynamicMaterial& ButtonMaterial = Object.Add<DynamicMaterial>();
    ShinyAnimator& Animator = Object.Add<ShinyAnimator>();
};

TEST_F(ShinyAnimatorTest, ShinesRepeatedlyAndRestoresTheDefaultMaterialInBetween) {
    World.RunFor(0.3);
    EXPECT_EQ(ButtonImage.Material(), SharedMaterial::Instance().ALPHA);
    World.RunFor(0.4);
    ASSERT_TRUE(IsShining());
    float previousPosition = MaterialValue("_Distortion");
    EXPECT_LT(previousPosition, 1.18f) << "the light has left its start position";
    for (int i = 0; i < 4; ++i) {
        World.RunFor(0.1);
        EXPECT_LT(MaterialValue("_Distortion"), previousPosition) << "the light moves on";
        previousPosition = MaterialValue("_Distortion");
    }
    EXPECT_EQ(MaterialValue("_LightSize"), 0.25f);
    EXPECT_EQ(MaterialValue("_LightBump"), 0.18f);

    World.RunFor(0.7);
    EXPECT_FALSE(IsShining());
    World.RunFor(0.5);
    EXPECT_TRUE(IsShining());
    Animator.SetEnabled(false);
    World.RunFrame();
    EXPECT_EQ(ButtonImage.Material(), SharedMaterial::Instance().ALPHA);
    EXPECT_TRUE(World.ConsumeWarnings().empty());
}

TEST_F(ShinyAnimatorTest, NoShineRemainsIfTheAnimatorIsDisabledWhileTheObjectIsInactive) {
    World.RunFor(0.8);
    ASSERT_TRUE(IsShining());
    Object.SetActive(false);
    Animator.SetEnabled(false);
    Object.SetActive(true);
    World.RunFrame();
    EXPECT_EQ(ButtonImage.Material(), SharedMaterial::Instance().ALPHA);
}

TEST_F(ShinyAnimatorTest, NoShineRemainsIfAListenerDisablesTheAnimatorAtTheEndOfALoop) {
    Animator.GlobalTimeSettings.Delay = 0;
    Animator.ResetTimers();
    const auto disableAtEnd = [this](TimeControler::ActionTypes event) {
        if (event == TimeControler::ActionTypes::ProcessEnd) Animator.SetEnabled(false);
    };
    Animator.GlobalTimeSettings.Action().Add({disableAtEnd});
    World.RunFor(2);
    EXPECT_EQ(ButtonImage.Material(), SharedMaterial::Instance().ALPHA);
}

TEST_F(ShinyAnimatorTest, AllocatesNoMemoryWhileItShinesAmongTwoHundredIdleAnimators) {
    ButtonImage.SetSprite(Content::Load<Sprite>("Sprites/Button"));
    for (int i = 0; i < 200; ++i) {
        SceneObject& card = SceneObject::Make("Card", &RootCanvas.GetTransform(), true);
        card.SetActive(false);
        card.Add<Image>();
        card.Add<DynamicMaterial>().Color = {0.2f, 0.8f, 0.5f};
        card.Add<ShinyAnimator>().GlobalTimeSettings.FirstDelay = 1e9f;
        card.SetActive(true);
    }
    Camera& camera = SceneObject::Make("Eye").Add<Camera>();
    camera.GetTransform().SetPosition({0, 0, -10});
    const auto drawTwoShines = [&] {
        for (int i = 0; i < 180; ++i) {
            World.RunFrame();
            camera.Render();
        }
    };
    drawTwoShines();
    const int firstRebuilds = RootCanvas.Batcher().RebuildCount();
    EXPECT_GT(firstRebuilds, 2) << "the canvas has been drawn";
    const Allocations allocations;
    drawTwoShines();
    EXPECT_EQ(allocations.Count(), 0);
    EXPECT_LE(RootCanvas.Batcher().RebuildCount() - firstRebuilds, 8) << "the canvas is rebuilt only when a shine begins or ends";
}

TEST_F(ShinyAnimatorTest, RemembersACustomTextureWhileABuiltInOneIsShown) {
    const StrongRef<PixelTexture> customTexture = PixelTexture::Make(4, 4);
    const ShinyShared& shared = ShinyShared::Instance();
    EXPECT_EQ(Animator.ShinyTexture, shared.CLASSIC);
    Animator.ShinyTexture = customTexture;
    Animator.SetAllValues();
    EXPECT_EQ(Animator._ShinyType, ShinyAnimator::ShinyType::CUSTOM);
    Animator._ShinyType = ShinyAnimator::ShinyType::LEFT;
    Animator.SetAllValues();
    EXPECT_EQ(Animator.ShinyTexture, shared.LEFT);
    Animator._ShinyType = ShinyAnimator::ShinyType::CUSTOM;
    Animator.SetAllValues();
    EXPECT_EQ(Animator.ShinyTexture, Ref<Texture>(customTexture));
}

TEST(ShinyAnimator, LogsOneWarningWithoutADynamicMaterialAndDoesNotAffectOtherObjects) {
    TestWorld world;
    SceneObject::Make("Alone").Add<ShinyAnimator>();
    SceneObject& picture = SceneObject::Make("Picture", {}, true);
    picture.Add<Image>();
    picture.Add<DynamicMaterial>().Color = {1, 0, 0};
    world.RunFor(2);
    EXPECT_EQ(world.ConsumeWarnings().size(), 1u);
    EXPECT_EQ(picture.Get<Image>()->Color(), Color(1, 0, 0));
}

}  // namespace
