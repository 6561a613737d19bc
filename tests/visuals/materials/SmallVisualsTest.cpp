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

float Written(const SpriteRenderer& picture, const char* property) { return picture.Material()->Float(Shader::Property(property)); }

TEST(OwnLook, MovesWhileEnabledAndLeavesThePlainLook) {
    TestWorld world;
    SpriteRenderer &masked = SceneObject::Make("Masked").Add<SpriteRenderer>(), &cut = SceneObject::Make("Cut").Add<SpriteRenderer>();
    AlphaMaskBasic& mask = masked.GetSceneObject().Add<AlphaMaskBasic>();
    mask._OffsetXSpeed = 0.5f;
    cut.GetSceneObject().Add<ClipRotation>()._RotationSpeed = 90;
    world.RunFor(1);
    EXPECT_NEAR(Written(masked, "_OffestX"), 0.5f, 0.01f);
    EXPECT_NEAR(Written(cut, "_Rotation"), 90, 1.6f);
    EXPECT_EQ(Written(masked, "MyDstMode"), 10);
    mask._BlendModeAdd = true;
    mask.Refresh();
    EXPECT_EQ(Written(masked, "MyDstMode"), 1);
    mask.SetEnabled(false);
    EXPECT_EQ(masked.Material(), SharedMaterial::Instance().ALPHA);
    mask.SetEnabled(true);
    EXPECT_NEAR(Written(masked, "_OffestX"), 0.5f, 0.01f) << "it goes on where it was";
    EXPECT_TRUE(world.ConsumeWarnings().empty());
}

TEST(ParticleSea, RollsInASquareAndTakesANewResolution) {
    TestWorld world;
    SceneObject& object = SceneObject::Make("Sea");
    ParticleSystem& particles = object.Add<ParticleSystem>();
    ParticleSea& sea = object.Add<ParticleSea>();
    sea._ParticleSystem = &particles;
    world.RunFrame();
    ASSERT_EQ(particles.Particles().size(), 625u);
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
    EXPECT_EQ(particles.Particles().size(), 900u);
    sea.TweenPlay(false, 0, 0, 0.2f);
    world.RunFor(0.4);
    EXPECT_EQ(particles.Particles()[17].Position.y, 0);
}

TEST(ColorAnimators, MoveAValueAndGiveItBack) {
    TestWorld world;
    SceneObject& object = SceneObject::Make("Picture", {}, true);
    object.SetActive(false);
    Image& shown = object.Add<Image>();
    object.Add<DynamicMaterial::DynamicMaterial>();
    DynamicMaterialAnimator& animator = object.Add<DynamicMaterialAnimator>();
    animator.GlobalTimeSettings.EaseFunction = EaseFunctions::Linear;
    object.SetActive(true);
    world.RunFor(0.5);
    const int brightness = Shader::Property("_BrightnessMultiply");
    EXPECT_NEAR(shown.Material()->Float(brightness), 1 + 5 * 0.375f, 0.2f);
    animator.SetEnabled(false);
    world.RunFrame();
    EXPECT_EQ(shown.Material(), SharedMaterial::Instance().ALPHA);

    SpriteRenderer& plain = SceneObject::Make("Plain").Add<SpriteRenderer>();
    ColorBasicAnimator& fade = plain.GetSceneObject().Add<ColorBasicAnimator>();
    fade.GlobalTimeSettings.EaseFunction = EaseFunctions::Linear;
    world.RunFor(0.5);
    EXPECT_NEAR(plain.Color().a, 0.5f, 0.05f);
    fade.SetEnabled(false);
    EXPECT_EQ(plain.Color().a, 0);
    EXPECT_TRUE(world.ConsumeWarnings().empty());
}

TEST(SmallVisuals, AnAnimatorThatRestsLeavesTheOtherOneAlone) {
    TestWorld world;
    SceneObject& object = SceneObject::Make("Picture", {}, true);
    object.SetActive(false);
    const Image& shown = object.Add<Image>();
    auto& greying = object.Add<DynamicMaterialAnimator>();
    auto& resting = object.Add<DynamicMaterialAnimator>();
    object.Add<DynamicMaterial::DynamicMaterial>();  // draws what both have left
    greying._Transition = DynamicMaterialAnimator::Transition::Saturation;
    greying.FromTo = {-1, -1};
    resting._Transition = DynamicMaterialAnimator::Transition::Hue;
    resting.GlobalTimeSettings.FirstDelay = 10;
    object.SetActive(true);
    world.RunFor(0.5);
    EXPECT_EQ(shown.Material()->Float(Shader::Property("_Saturation")), 1);
}

// Pictures lose their parts in any order while they shine, fade and are painted grey; nothing stumbles over what is gone.
TEST(SmallVisuals, AnyPartMayGoAtAnyTime) {
    TestWorld world;
    RandomGenerator random;
    random.Seed(13);
    Canvas& root = SceneObject::Make("Canvas", {}, true).Add<Canvas>();
    for (int round = 0; round < 200; ++round) {
        SceneObject& card = SceneObject::Make("Card", &root.GetTransform(), true);
        SceneObject& inner = SceneObject::Make("Inner", &card.GetTransform(), true);
        inner.Add<Image>();
        std::vector<Ref<Object>> parts{&card.Add<Image>(), &inner, &card.Add<DynamicMaterial::DynamicMaterialGroup>()};
        auto& shine = card.Add<DynamicMaterial::Animator::Shiny::ShinyAnimator>();
        parts.push_back(&shine);
        parts.push_back(&card.Add<DynamicMaterialAnimator>());
        parts.push_back(&card.Add<AlphaGroup>());
        card.Get<DynamicMaterial::DynamicMaterial>()->TweenAlpha(0, 1);
        for (int i = 0; i < 12; ++i) {
            world.RunFor(0.05);
            const Ref<Object> part = parts[static_cast<std::size_t>(random.Range(0, static_cast<int>(parts.size())))];
            if (random.Range(0, 3) == 0) card.SetActive(!card.IsActive());
            if (part) random.Range(0, 2) == 0 ? Destroy(part) : DestroyNow(part);
        }
        Destroy(&card);
    }
    world.RunFor(0.1);
    EXPECT_TRUE(world.ConsumeWarnings().empty());
}

TEST(SmallVisuals, SayOnceWhatTheyLackAndHinderNobody) {
    TestWorld world;
    SceneObject& object = SceneObject::Make("Bare");
    const auto& group = object.Add<AlphaGroup>();
    object.Add<Orvik::Render::UIColorizedEffect>();
    auto& mesh = object.Add<Orvik::Render::MeshModification::MeshModificationWrapper>();
    auto& neighbour = SceneObject::Make("Picture").Add<SpriteRenderer>();
    neighbour.GetSceneObject().Add<AlphaGroup>().SetAlpha(0.5f);
    world.RunFrame();
    mesh.RestoreOriginalMesh(true);
    world.RunFrame();
    EXPECT_EQ(world.ConsumeWarnings().size(), 3u);
    EXPECT_TRUE(group.IsEnabled());
    EXPECT_EQ(neighbour.Color().a, 0.5f);
}

TEST(AlphaGroup, HoldsOneAlphaForAllThatWasThereWhenItWoke) {
    TestWorld world;
    SceneObject& panel = SceneObject::Make("Panel", {}, true);
    Image& first = panel.Add<Image>();
    Image& second = SceneObject::Make("Icon", &panel.GetTransform(), true).Add<Image>();
    AlphaGroup& group = panel.Add<AlphaGroup>();
    group.SetAlpha(0.5f);
    world.RunFrame();
    Image& late = SceneObject::Make("Late", &panel.GetTransform(), true).Add<Image>();
    EXPECT_EQ(first.Color().a, 0.5f);
    EXPECT_EQ(second.Color().a, 0.5f);
    first.SetColor({1, 1, 1, 1});
    world.RunFrame();
    EXPECT_EQ(first.Color().a, 1) << "written only on a change";
    EXPECT_EQ(late.Color().a, 1);
}

}  // namespace
