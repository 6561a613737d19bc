#include "visuals/materials/SmallVisuals.h"

#include <gtest/gtest.h>

#include "engine/core/Random.h"
#include "engine/render/Shader.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "tests/support/TestWorld.h"
#include "visuals/materials/ColorAnimators.h"
#include "visuals/materials/DynamicMaterial.h"
#include "visuals/materials/SharedMaterial.h"
#include "visuals/materials/ShinyAnimator.h"
#include "visuals/render/MeshModifications.h"
#include "visuals/render/PaintAnim.h"

using namespace Engine;
using namespace Brindle::Framework::Visuals;
using namespace Brindle::Framework::Visuals::DynamicMaterial::Animator;
using Brindle::Framework::EaseFunctions;
using Brindle::Framework::Visuals::DynamicMaterial::Material::Core::SharedMaterial;

namespace {

float MaterialValue(const SpriteRenderer& sprite, const char* property) { return sprite.Material()->Float(Shader::Property(property)); }

TEST(MaterialEffects, AreAnimatedWhileEnabledAndRestoreTheDefaultMaterial) {
    constexpr float BlendOne = 1, BlendOneMinusSourceAlpha = 10;  // values of the property "MyDstMode"
    TestWorld world;
    SpriteRenderer& masked = SceneObject::Make("Masked").Add<SpriteRenderer>();
    SpriteRenderer& clipped = SceneObject::Make("Clipped").Add<SpriteRenderer>();
    AlphaMaskBasic& mask = masked.GetSceneObject().Add<AlphaMaskBasic>();
    mask._OffsetXSpeed = 0.5f;
    clipped.GetSceneObject().Add<ClipRotation>()._RotationSpeed = 90;
    world.RunFor(1);
    EXPECT_NEAR(MaterialValue(masked, "_OffestX"), 0.5f, 0.01f);
    EXPECT_NEAR(MaterialValue(clipped, "_Rotation"), 90, 1.6f);
    EXPECT_EQ(MaterialValue(masked, "MyDstMode"), BlendOneMinusSourceAlpha);
    mask._BlendModeAdd = true;
    mask.Refresh();
    EXPECT_EQ(MaterialValue(masked, "MyDstMode"), BlendOne);
    mask.SetEnabled(false);
    EXPECT_EQ(masked.Material(), SharedMaterial::Instance().ALPHA);
    mask.SetEnabled(true);
    EXPECT_NEAR(MaterialValue(masked, "_OffestX"), 0.5f, 0.01f) << "the mask continues from its last offset";
    EXPECT_TRUE(world.ConsumeWarnings().empty());
}

TEST(ParticleSea, MovesASquareOfParticlesAndAppliesANewResolution) {
    TestWorld world;
    SceneObject& object = SceneObject::Make("Sea");
    ParticleSystem& particles = object.Add<ParticleSystem>();
    ParticleSea& sea = object.Add<ParticleSea>();
    sea._ParticleSystem = &particles;
    world.RunFrame();
    ASSERT_EQ(particles.Particles().size(), 25u * 25u);
    float highest = 0;
    for (const Particle& particle : particles.Particles()) {
        highest = std::max(highest, particle.Position.y);
        EXPECT_TRUE(particle.Position.y >= 0 && particle.Position.y <= 3);
    }
    EXPECT_GT(highest, 1.6f);
    EXPECT_EQ(particles.Particles().back().Position.x, 6);
    EXPECT_EQ(particles.Particles().back().Position.z, 6);
    sea.seaResolution = 30;
    world.RunFrame();
    EXPECT_EQ(particles.Particles().size(), 30u * 30u);
    sea.TweenPlay(/*start=*/false, /*noise=*/0, /*height=*/0, /*duration=*/0.2f);
    world.RunFor(0.4);
    EXPECT_EQ(particles.Particles()[17].Position.y, 0);
}

TEST(ColorAnimators, AnimateAValueAndRemoveTheirEffectWhenDisabled) {
    TestWorld world;
    SceneObject& object = SceneObject::Make("Picture", {}, true);
    object.SetActive(false);
    Image& image = object.Add<Image>();
    object.Add<DynamicMaterial::DynamicMaterial>();
    DynamicMaterialAnimator& animator = object.Add<DynamicMaterialAnimator>();
    animator.GlobalTimeSettings.EaseFunction = EaseFunctions::Linear;
    object.SetActive(true);
    world.RunFor(0.5);
    const float halfBrightness = 0.375f;  // half of the default maximum, 0.75; the material multiplies the value by 5 and adds 1
    EXPECT_NEAR(image.Material()->Float(Shader::Property("_BrightnessMultiply")), 1 + 5 * halfBrightness, 0.2f);
    animator.SetEnabled(false);
    world.RunFrame();
    EXPECT_EQ(image.Material(), SharedMaterial::Instance().ALPHA);

    SpriteRenderer& sprite = SceneObject::Make("Plain").Add<SpriteRenderer>();
    ColorBasicAnimator& fade = sprite.GetSceneObject().Add<ColorBasicAnimator>();
    fade.GlobalTimeSettings.EaseFunction = EaseFunctions::Linear;
    world.RunFor(0.5);
    EXPECT_NEAR(sprite.Color().a, 0.5f, 0.05f);
    fade.SetEnabled(false);
    EXPECT_EQ(sprite.Color().a, 0);
    EXPECT_TRUE(world.ConsumeWarnings().empty());
}

TEST(SmallVisuals, AnAnimatorThatWaitsDoesNotResetTheValueOfAnotherOne) {
    TestWorld world;
    SceneObject& object = SceneObject::Make("Picture", {}, true);
    object.SetActive(false);
    const Image& image = object.Add<Image>();
    auto& saturationAnimator = object.Add<DynamicMaterialAnimator>();
    auto& waitingAnimator = object.Add<DynamicMaterialAnimator>();
    object.Add<DynamicMaterial::DynamicMaterial>();  // added last, so it is updated after both animators
    saturationAnimator._Transition = DynamicMaterialAnimator::Transition::Saturation;
    saturationAnimator.FromTo = {-1, -1};
    waitingAnimator._Transition = DynamicMaterialAnimator::Transition::Hue;
    waitingAnimator.GlobalTimeSettings.FirstDelay = 10;
    object.SetActive(true);
    world.RunFor(0.5);
    EXPECT_EQ(image.Material()->Float(Shader::Property("_Saturation")), 1);
}

// Destroys the parts of animated images in random order. Nothing may use a part that has been destroyed.
TEST(SmallVisuals, PartsMayBeDestroyedAtAnyTime) {
    TestWorld world;
    RandomGenerator random;
    random.Seed(13);
    Canvas& canvas = SceneObject::Make("Canvas", {}, true).Add<Canvas>();
    for (int round = 0; round < 200; ++round) {
        SceneObject& card = SceneObject::Make("Card", &canvas.GetTransform(), true);
        SceneObject& child = SceneObject::Make("Child", &card.GetTransform(), true);
        child.Add<Image>();
        std::vector<Ref<Object>> parts{&card.Add<Image>(), &child, &card.Add<DynamicMaterial::DynamicMaterialGroup>()};
        parts.push_back(&card.Add<DynamicMaterial::Animator::Shiny::ShinyAnimator>());
        parts.push_back(&card.Add<DynamicMaterialAnimator>());
        parts.push_back(&card.Add<AlphaGroup>());
        card.Get<DynamicMaterial::DynamicMaterial>()->TweenAlpha(0, 1);
        for (int i = 0; i < 12; ++i) {
            world.RunFor(0.05);
            const Ref<Object> part = parts[static_cast<std::size_t>(random.Range(0, static_cast<int>(parts.size())))];
            if (random.Range(0, 3) == 0) card.SetActive(!card.IsActive());
            if (!part) continue;
            if (random.Range(0, 2) == 0)
                Destroy(part);
            else
                DestroyNow(part);
        }
        Destroy(&card);
    }
    world.RunFor(0.1);
    EXPECT_TRUE(world.ConsumeWarnings().empty());
}

TEST(SmallVisuals, LogOneWarningEachWithoutARendererAndDoNotAffectOtherObjects) {
    TestWorld world;
    SceneObject& object = SceneObject::Make("Bare");
    const auto& group = object.Add<AlphaGroup>();
    object.Add<Orvik::Render::UIColorizedEffect>();
    auto& mesh = object.Add<Orvik::Render::MeshModification::MeshModificationWrapper>();
    auto& otherSprite = SceneObject::Make("Picture").Add<SpriteRenderer>();
    otherSprite.GetSceneObject().Add<AlphaGroup>().SetAlpha(0.5f);
    world.RunFrame();
    mesh.RestoreOriginalMesh(true);
    world.RunFrame();
    EXPECT_EQ(world.ConsumeWarnings().size(), 3u);
    EXPECT_TRUE(group.IsEnabled());
    EXPECT_EQ(otherSprite.Color().a, 0.5f);
}

TEST(AlphaGroup, SetsTheAlphaOfAllImagesThatExistedWhenItWoke) {
    TestWorld world;
    SceneObject& panel = SceneObject::Make("Panel", {}, true);
    Image& first = panel.Add<Image>();
    Image& second = SceneObject::Make("Icon", &panel.GetTransform(), true).Add<Image>();
    AlphaGroup& group = panel.Add<AlphaGroup>();
    group.SetAlpha(0.5f);
    world.RunFrame();
    Image& addedLater = SceneObject::Make("Late", &panel.GetTransform(), true).Add<Image>();
    EXPECT_EQ(first.Color().a, 0.5f);
    EXPECT_EQ(second.Color().a, 0.5f);
    first.SetColor({1, 1, 1, 1});
    world.RunFrame();
    EXPECT_EQ(first.Color().a, 1) << "the group writes its alpha only when it changes";
    EXPECT_EQ(addedLater.Color().a, 1);
}

}  // namespace
