#include "visuals/materials/DynamicMaterial.h"

#include <gtest/gtest.h>

#include "engine/content/Content.h"
#include "engine/render/Material.h"
#include "engine/render/Sprite.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/render/Texture.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "engine/text/Label.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "framework/ui/states/StatePreset.h"
#include "tests/support/TestWorld.h"
#include "visuals/materials/RendererWrapper.h"
#include "visuals/materials/SharedMaterial.h"
#include "visuals/materials/ShinyAnimator.h"
#include "visuals/materials/StatePresets.h"

using namespace Engine;
using Brindle::Framework::Visuals::RendererWrapper;
using Brindle::Framework::Visuals::DynamicMaterial::BlendModeFast;
using Brindle::Framework::Visuals::DynamicMaterial::DynamicMaterial;
using Brindle::Framework::Visuals::DynamicMaterial::DynamicMaterialGroup;
using Brindle::Framework::Visuals::DynamicMaterial::Animator::Shiny::ShinyAnimator;
using Brindle::Framework::Visuals::DynamicMaterial::Material::Core::RendererWrapperGroup;
using Brindle::Framework::Visuals::DynamicMaterial::Material::Core::SharedMaterial;

namespace {

const Color White(1, 1, 1), Red(1, 0, 0), Green(0, 1, 0), Blue(0, 0, 1);

struct DynamicMaterialTest : testing::Test {
    TestWorld World;
    Canvas& RootCanvas = SceneObject::Make("Canvas", {}, true).Add<Canvas>();
    SceneObject& Object = SceneObject::Make("Picture", &RootCanvas.GetTransform(), true);
    Image& TestImage = Object.Add<Image>();
    const SharedMaterial& Shared = SharedMaterial::Instance();
};

TEST_F(DynamicMaterialTest, AppliesItsFieldsAndRestoresTheDefaultMaterialWhenDisabled) {
    DynamicMaterial& dynamicMaterial = Object.Add<DynamicMaterial>();
    EXPECT_EQ(TestImage.Material(), Shared.ALPHA)
        << "the material is set as soon as the component is added, so that the first frame is already right";
    EXPECT_EQ(dynamicMaterial.GetColorCode(), "On|Alpha|0|FFFFFFFF|0|0|0|0|Off");

    dynamicMaterial.Color = Red;
    World.RunFrame();
    EXPECT_EQ(TestImage.Color(), Red);
    EXPECT_EQ(TestImage.Material(), Shared.ALPHA_TINT);
    dynamicMaterial.Color = Green;  // a change must be detected although the channels of Red and Green have the same sum
    World.RunFrame();
    EXPECT_EQ(TestImage.Color(), Green);

    dynamicMaterial.SetEnabled(false);
    EXPECT_FALSE(TestImage.HasOwnMaterial());
    dynamicMaterial.Saturation = -1;
    dynamicMaterial.SetHue(0.5f, true);
    World.RunFrame();
    EXPECT_FALSE(TestImage.HasOwnMaterial());
    dynamicMaterial.SetEnabled(true);
    EXPECT_TRUE(TestImage.Material()->HasKeyword("SATURATION") && TestImage.Material()->HasKeyword("HUE"));
    DestroyNow(&dynamicMaterial);
    EXPECT_FALSE(TestImage.HasOwnMaterial());
    EXPECT_TRUE(World.ConsumeWarnings().empty());
}

TEST_F(DynamicMaterialTest, KeepsItsColourEqualToThatOfTheImage) {
    DynamicMaterial& dynamicMaterial = Object.Add<DynamicMaterial>();
    TestImage.SetColor(Red);
    World.RunFrame();
    EXPECT_EQ(dynamicMaterial.Color, Red);
    World.RunFor(3);
    TestImage.SetColor(Blue);
    World.RunFor(1.1);
    EXPECT_EQ(dynamicMaterial.Color, Blue) << "the colour of an unchanged image is checked once per second";

    dynamicMaterial.TweenColor(White, 1);
    dynamicMaterial.TweenAlpha(0, 0.5f);  // replaces the colour tween
    World.RunFor(1.1);
    EXPECT_EQ(TestImage.Color(), Color(0, 0, 1, 0));
}

TEST_F(DynamicMaterialTest, ItsColourReplacesThatOfTheImageWhenItIsFirstEnabled) {
    // GetMaterial() may be called before the component is first enabled. This must not change which colour is used.
    enum EarlyCall { WhileObjectIsInactive, ByShinyAnimatorThatWakesFirst, WhileComponentIsDisabled };
    for (const EarlyCall earlyCall : {WhileObjectIsInactive, ByShinyAnimatorThatWakesFirst, WhileComponentIsDisabled}) {
        SceneObject& card = SceneObject::Make("Card", &Object.GetTransform(), true);
        card.SetActive(false);
        Image& image = card.Add<Image>();
        image.SetColor(Red);
        if (earlyCall == ByShinyAnimatorThatWakesFirst) card.Add<ShinyAnimator>();
        DynamicMaterial& dynamicMaterial = card.Add<DynamicMaterial>();
        dynamicMaterial.Color = Blue;
        dynamicMaterial.SetEnabled(earlyCall != WhileComponentIsDisabled);
        if (earlyCall == WhileObjectIsInactive) dynamicMaterial.GetMaterial();
        card.SetActive(true);
        if (earlyCall == WhileComponentIsDisabled) {
            dynamicMaterial.GetMaterial();
            World.RunFrame();
            EXPECT_EQ(image.Color(), Red);
            dynamicMaterial.SetEnabled(true);
        }
        EXPECT_EQ(image.Color(), Blue) << earlyCall;
        World.RunFor(1.1);
        EXPECT_EQ(dynamicMaterial.Color, Blue) << earlyCall;
    }
}

TEST_F(DynamicMaterialTest, TheLatestColourWinsWhetherItWasSetOnTheImageOrHere) {
    DynamicMaterial& dynamicMaterial = Object.Add<DynamicMaterial>();
    World.RunFor(3);
    TestImage.SetColor(Red);
    dynamicMaterial.Color = Blue;  // a public field; the component notices the change in its next update
    World.RunFrame();
    EXPECT_EQ(TestImage.Color(), Blue);
    World.RunFor(3);
    TestImage.SetColor(Green);
    dynamicMaterial.SetEnabled(false);
    dynamicMaterial.SetEnabled(true);
    EXPECT_EQ(dynamicMaterial.Color, Green);
    World.RunFor(3);
    TestImage.SetColor(Red);
    dynamicMaterial.SetEnabled(false);
    dynamicMaterial.SetColor(Blue);
    dynamicMaterial.SetEnabled(true);
    EXPECT_EQ(TestImage.Color(), Blue);
}

TEST_F(DynamicMaterialTest, ConvertsItsValuesToAColourCodeAndRejectsInvalidCodes) {
    DynamicMaterial& dynamicMaterial = Object.Add<DynamicMaterial>();
    dynamicMaterial.SetColorCode("Off|linearDODGE|0.25|FF000080|0.5|-0.1|2|1.5|On");
    EXPECT_EQ(dynamicMaterial.GetColorCode(), "Off|LinearDodge|0.25|FF000080|0.5|-0.1|2|1.5|On");
    EXPECT_EQ(dynamicMaterial.ColorCode, "Off|linearDODGE|0.25|FF000080|0.5|-0.1|2|1.5|On");
    EXPECT_TRUE(World.ConsumeWarnings().empty());

    dynamicMaterial.SetColorCode("On|Alpha|0");
    EXPECT_EQ(World.ConsumeWarnings(),
              std::vector<std::string>{"DYNAMIC MATERIAL INVALID COLOR CODEOff|linearDODGE|0.25|FF000080|0.5|-0.1|2|1.5|On"});
    dynamicMaterial.SetColorCode("On|Additive|much|FFFFFFFF|0|0|0|0|Off");
    EXPECT_EQ(dynamicMaterial.ColorCode, "On|Additive|0.25|FF000080|0.5|-0.1|2|1.5|On") << "the values before the invalid part are applied";
    EXPECT_EQ(World.ConsumeWarnings().size(), 1u);

    // Now the current values have no valid colour code either, because their blend mode has no name.
    dynamicMaterial._BlendMode = static_cast<BlendModeFast::_BlendMode>(77);
    dynamicMaterial.FastBlendModes = false;
    dynamicMaterial.SetColorCode("?");
    EXPECT_EQ(World.ConsumeWarnings().size(), 1u);
}

TEST_F(DynamicMaterialTest, VisualStatesChangeItsValues) {
    using namespace PluginsExternal::BrindleTogglePresets;
    DynamicMaterial& dynamicMaterial = Object.Add<DynamicMaterial>();
    DynamicMaterialSaturationPreset greyPreset;
    greyPreset.presetState = -1;
    greyPreset.ApplyTo(static_cast<Engine::Object*>(&TestImage));  // ignored, because an image is not a DynamicMaterial
    greyPreset.ApplyTo(static_cast<Engine::Object*>(&dynamicMaterial));
    EXPECT_EQ(dynamicMaterial.Saturation, -1);
    World.RunFrame();
    EXPECT_TRUE(TestImage.Material()->HasKeyword("SATURATION"));
    EXPECT_TRUE(greyPreset.IsValidForType(TypeOf<DynamicMaterialGroup>()));
}

TEST_F(DynamicMaterialTest, AGroupColoursItsDescendantsAndRestoresThemWhenDisabled) {
    RichTextLabel& label = SceneObject::Make("Text", &Object.GetTransform(), true).Add<RichTextLabel>();
    Image& icon = SceneObject::Make("Icon", &Object.GetTransform(), true).Add<Image>();
    SceneObject& ignoredObject = SceneObject::Make("Ignored", &Object.GetTransform(), true);
    Image& ignoredImage = ignoredObject.Add<Image>();
    label.SetColor(Blue);
    ignoredImage.SetColor(Green);
    Object.SetActive(false);
    DynamicMaterialGroup& group = Object.Add<DynamicMaterialGroup>();
    group.IgnoreSceneObjects = {&ignoredObject};
    group.Color = Red;
    Object.SetActive(true);
    EXPECT_EQ(icon.Material(), Shared.ALPHA_TINT);
    EXPECT_FALSE(label.HasOwnMaterial());
    EXPECT_EQ(label.Color(), Red);
    EXPECT_EQ(ignoredImage.Color(), Green);

    for (int i = 0; i < 2; ++i) {
        group.SetEnabled(false);
        EXPECT_EQ(label.Color(), Blue);
        EXPECT_FALSE(icon.HasOwnMaterial());
        group.SetEnabled(true);
        World.RunFrame();
        EXPECT_EQ(label.Color(), Red) << "the colour of the group is applied again";
    }
}

TEST_F(DynamicMaterialTest, AGroupAppliesItsColourEachTimeItIsEnabled) {
    Image& icon = SceneObject::Make("Icon", &Object.GetTransform(), true).Add<Image>();
    icon.SetColor(Red);
    Object.SetActive(false);
    // The colour of the group is white. The image on the group's object is already white, but the red icon below it must turn white.
    DynamicMaterialGroup& group = Object.Add<DynamicMaterialGroup>();
    group.GetMaterial();  // collects the renderers while the icon is still inactive
    Object.SetActive(true);
    for (int i = 0; i < 2; ++i) {
        EXPECT_EQ(icon.Color(), White);
        group.SetEnabled(false);
        EXPECT_EQ(icon.Color(), Red);
        group.SetEnabled(true);
    }
    EXPECT_TRUE(World.ConsumeWarnings().empty());
}

TEST(DynamicMaterialWithoutImage, LogsOneWarningAndDoesNotAffectOtherObjects) {
    TestWorld world;
    SceneObject::Make("Empty").Add<DynamicMaterial>();
    DynamicMaterial& withoutImage = SceneObject::Make("Empty").Add<DynamicMaterial>();
    SpriteRenderer& sprite = SceneObject::Make("Sprite").Add<SpriteRenderer>();
    sprite.GetSceneObject().Add<DynamicMaterial>().Color = Red;
    world.RunFor(0.1);
    EXPECT_EQ(sprite.Color(), Red);
    EXPECT_EQ(world.ConsumeWarnings().size(), 2u) << "one for each empty object";
    EXPECT_EQ(withoutImage.Color, White);
}

TEST(RendererWrapper, PrefersTheImageAndReturnsTheAreaOfItsSprite) {
    TestWorld world;
    SceneObject& object = SceneObject::Make("Both", {}, true);
    RendererWrapper wrapper;
    wrapper.SetSceneObject(&object);
    EXPECT_TRUE(wrapper.IsEmpty());
    EXPECT_EQ(wrapper.GetAlpha(), 0);
    EXPECT_EQ(wrapper.GetColor(), White);

    SpriteRenderer& sprite = object.Add<SpriteRenderer>();
    wrapper.Inicialize();
    Image& image = object.Add<Image>();
    wrapper.Inicialize();
    sprite.SetColor({1, 1, 1, 0.25f});
    wrapper.SetColor(Red);
    EXPECT_EQ(image.Color(), Red);
    EXPECT_EQ(wrapper.GetAlpha(), 0.25f) << "only the alpha is that of the sprite renderer";

    const StrongRef<PixelTexture> texture = PixelTexture::Make(100, 50);
    const std::string previousKey(wrapper.GetHasCodeWraper());
    image.SetSprite(Sprite::Make(texture, {25, 10, 50, 25}, {0.5f, 0.5f}, 100));
    EXPECT_EQ(wrapper.GetTextureCoords(), Vec4(0.25f, 0.2f, 0.5f, 0.5f));
    EXPECT_NE(wrapper.GetHasCodeWraper(), previousKey);
    image.SetSprite(Sprite::Make(texture, {0, 0, 100, 50}, {0.5f, 0.5f}, 100));
    EXPECT_EQ(wrapper.GetTextureCoords(), Vec4(0, 0, 1, 1));
}

}  // namespace
