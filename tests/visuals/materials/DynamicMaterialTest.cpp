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

struct Picture : testing::Test {
    TestWorld World;
    SceneObject& Object = SceneObject::Make("Picture", &SceneObject::Make("Canvas", {}, true).Add<Canvas>().GetTransform(), true);
    Image& Shown = Object.Add<Image>();
    const SharedMaterial& Shared = SharedMaterial::Instance();
};

TEST_F(Picture, LooksAsItsFieldsSayAndAsUsualWhenDisabled) {
    DynamicMaterial& live = Object.Add<DynamicMaterial>();
    EXPECT_EQ(Shown.Material(), Shared.ALPHA) << "in the same call, so that not even one frame is wrong";
    EXPECT_EQ(live.GetColorCode(), "On|Alpha|0|FFFFFFFF|0|0|0|0|Off");

    live.Color = Red;
    World.RunFrame();
    EXPECT_EQ(Shown.Color(), Red);
    EXPECT_EQ(Shown.Material(), Shared.ALPHA_TINT);
    live.Color = Green;  // the same sum of channels
    World.RunFrame();
    EXPECT_EQ(Shown.Color(), Green);

    live.SetEnabled(false);
    EXPECT_FALSE(Shown.HasOwnMaterial());
    live.Saturation = -1;
    live.SetHue(0.5f, true);
    World.RunFrame();
    EXPECT_FALSE(Shown.HasOwnMaterial());
    live.SetEnabled(true);
    EXPECT_TRUE(Shown.Material()->HasKeyword("SATURATION") && Shown.Material()->HasKeyword("HUE"));
    DestroyNow(&live);
    EXPECT_FALSE(Shown.HasOwnMaterial());
    EXPECT_TRUE(World.ConsumeWarnings().empty());
}

TEST_F(Picture, SharesItsColourWithWhoeverChangesIt) {
    DynamicMaterial& live = Object.Add<DynamicMaterial>();
    Shown.SetColor(Red);
    World.RunFrame();
    EXPECT_EQ(live.Color, Red);
    World.RunFor(3);
    Shown.SetColor(Blue);
    World.RunFor(1.1);
    EXPECT_EQ(live.Color, Blue) << "at rest it looks once a second";

    live.TweenColor(White, 1);
    live.TweenAlpha(0, 0.5f);  // takes its place
    World.RunFor(1.1);
    EXPECT_EQ(Shown.Color(), Color(0, 0, 1, 0));
}

TEST_F(Picture, HasTheAuthoredColourFromItsFirstEnableOnWhoeverAskedBefore) {
    enum Asks { WhileInactive, AsANeighbourThatWakesFirst, WhileSwitchedOff };
    for (const Asks asks : {WhileInactive, AsANeighbourThatWakesFirst, WhileSwitchedOff}) {
        SceneObject& card = SceneObject::Make("Card", &Object.GetTransform(), true);
        card.SetActive(false);
        Image& picture = card.Add<Image>();
        picture.SetColor(Red);
        if (asks == AsANeighbourThatWakesFirst) card.Add<ShinyAnimator>();
        DynamicMaterial& live = card.Add<DynamicMaterial>();
        live.Color = Blue;
        live.SetEnabled(asks != WhileSwitchedOff);
        if (asks == WhileInactive) live.GetMaterial();
        card.SetActive(true);
        if (asks == WhileSwitchedOff) {
            live.GetMaterial();
            World.RunFrame();
            EXPECT_EQ(picture.Color(), Red);
            live.SetEnabled(true);
        }
        EXPECT_EQ(picture.Color(), Blue) << asks;
        World.RunFor(1.1);
        EXPECT_EQ(live.Color, Blue) << asks;
    }
}

TEST_F(Picture, KeepsTheLastColourThatAnybodyGaveIt) {
    DynamicMaterial& live = Object.Add<DynamicMaterial>();
    World.RunFor(3);
    Shown.SetColor(Red);
    live.Color = Blue;  // such as by a visual state
    World.RunFrame();
    EXPECT_EQ(Shown.Color(), Blue);
    World.RunFor(3);
    Shown.SetColor(Green);
    live.SetEnabled(false);
    live.SetEnabled(true);
    EXPECT_EQ(live.Color, Green);
    World.RunFor(3);
    Shown.SetColor(Red);
    live.SetEnabled(false);
    live.SetColor(Blue);
    live.SetEnabled(true);
    EXPECT_EQ(Shown.Color(), Blue);
}

TEST_F(Picture, TellsAllValuesInACodeAndRefusesBrokenOnes) {
    DynamicMaterial& live = Object.Add<DynamicMaterial>();
    live.SetColorCode("Off|linearDODGE|0.25|FF000080|0.5|-0.1|2|1.5|On");
    EXPECT_EQ(live.GetColorCode(), "Off|LinearDodge|0.25|FF000080|0.5|-0.1|2|1.5|On");
    EXPECT_EQ(live.ColorCode, "Off|linearDODGE|0.25|FF000080|0.5|-0.1|2|1.5|On");
    EXPECT_TRUE(World.ConsumeWarnings().empty());

    live.SetColorCode("On|Alpha|0");
    EXPECT_EQ(World.ConsumeWarnings(),
              std::vector<std::string>{"DYNAMIC MATERIAL INVALID COLOR CODEOff|linearDODGE|0.25|FF000080|0.5|-0.1|2|1.5|On"});
    live.SetColorCode("On|Additive|much|FFFFFFFF|0|0|0|0|Off");
    EXPECT_EQ(live.ColorCode, "On|Additive|0.25|FF000080|0.5|-0.1|2|1.5|On") << "what was read before the fault holds";
    EXPECT_EQ(World.ConsumeWarnings().size(), 1u);

    live._BlendMode = static_cast<BlendModeFast::_BlendMode>(77);  // has no name, so its own code cannot be read either
    live.FastBlendModes = false;
    live.SetColorCode("?");
    EXPECT_EQ(World.ConsumeWarnings().size(), 1u);
}

TEST_F(Picture, ChangesWithVisualStates) {
    using namespace PluginsExternal::BrindleTogglePresets;
    DynamicMaterial& live = Object.Add<DynamicMaterial>();
    DynamicMaterialSaturationPreset grey;
    grey.presetState = -1;
    grey.ApplyTo(static_cast<Engine::Object*>(&Shown));  // is none
    grey.ApplyTo(static_cast<Engine::Object*>(&live));
    EXPECT_EQ(live.Saturation, -1);
    World.RunFrame();
    EXPECT_TRUE(Shown.Material()->HasKeyword("SATURATION"));
    EXPECT_TRUE(grey.IsValidForType(TypeOf<DynamicMaterialGroup>()));
}

TEST_F(Picture, AGroupChangesEverythingBelowAndGivesItBack) {
    SceneObject& text = SceneObject::Make("Text", &Object.GetTransform(), true);
    SceneObject& icon = SceneObject::Make("Icon", &Object.GetTransform(), true);
    SceneObject& kept = SceneObject::Make("Kept", &Object.GetTransform(), true);
    RichTextLabel& label = text.Add<RichTextLabel>();
    label.SetColor(Blue);
    Image &other = icon.Add<Image>(), &ignored = kept.Add<Image>();
    ignored.SetColor(Green);
    Object.SetActive(false);
    DynamicMaterialGroup& group = Object.Add<DynamicMaterialGroup>();
    group.IgnoreSceneObjects = {&kept};
    group.Color = Red;
    Object.SetActive(true);
    EXPECT_EQ(other.Material(), Shared.ALPHA_TINT);
    EXPECT_FALSE(label.HasOwnMaterial());
    EXPECT_EQ(label.Color(), Red);
    EXPECT_EQ(ignored.Color(), Green);

    for (int i = 0; i < 2; ++i) {
        group.SetEnabled(false);
        EXPECT_EQ(label.Color(), Blue);
        EXPECT_FALSE(other.HasOwnMaterial());
        group.SetEnabled(true);
        World.RunFrame();
        EXPECT_EQ(label.Color(), Red) << "its own colour is not lost";
    }
}

TEST_F(Picture, AGroupColoursAllEachTimeItIsEnabled) {
    Image& icon = SceneObject::Make("Icon", &Object.GetTransform(), true).Add<Image>();
    icon.SetColor(Red);
    Object.SetActive(false);
    DynamicMaterialGroup& group = Object.Add<DynamicMaterialGroup>();  // as white as the picture on its own object
    group.GetMaterial();
    Object.SetActive(true);
    for (int i = 0; i < 2; ++i) {
        EXPECT_EQ(icon.Color(), White);
        group.SetEnabled(false);
        EXPECT_EQ(icon.Color(), Red);
        group.SetEnabled(true);
    }
    EXPECT_TRUE(World.ConsumeWarnings().empty());
}

TEST(DynamicMaterial, WithoutAPictureItSaysSoOnceAndHindersNobody) {
    TestWorld world;
    SceneObject::Make("Empty").Add<DynamicMaterial>();
    DynamicMaterial& other = SceneObject::Make("Full").Add<DynamicMaterial>();
    SpriteRenderer& late = SceneObject::Make("Late").Add<SpriteRenderer>();
    DynamicMaterial& live = late.GetSceneObject().Add<DynamicMaterial>();
    live.Color = Red;
    world.RunFor(0.1);
    EXPECT_EQ(late.Color(), Red);
    EXPECT_EQ(world.ConsumeWarnings().size(), 2u);
    EXPECT_EQ(other.Color, White);
}

TEST(RendererWrapper, TakesTheImageFirstAndTellsWhereItsSpriteLies) {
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
    EXPECT_EQ(wrapper.GetAlpha(), 0.25f);

    const Held<PixelTexture> page = PixelTexture::Make(100, 50);
    const std::string before(wrapper.GetHasCodeWraper());
    image.SetSprite(Sprite::Make(page, {25, 10, 50, 25}, {0.5f, 0.5f}, 100));
    EXPECT_EQ(wrapper.GetTextureCoords(), Vec4(0.25f, 0.2f, 0.5f, 0.5f));
    EXPECT_NE(wrapper.GetHasCodeWraper(), before);
    image.SetSprite(Sprite::Make(page, {0, 0, 100, 50}, {0.5f, 0.5f}, 100));
    EXPECT_EQ(wrapper.GetTextureCoords(), Vec4(0, 0, 1, 1));
}

}  // namespace
