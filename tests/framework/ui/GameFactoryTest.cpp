#include <gtest/gtest.h>

#include "engine/audio/AudioManager.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/Loop.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Image.h"
#include "framework/currency/definitions/CurrencyVisualSwitchPreset.h"
#include "framework/ui/skins/UniversalLocalizedString.h"
#include "framework/ui/skins/game/KelmarFactorySkin.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace GameFactory;
using namespace Orvik::GameFactory::Skin;
using namespace Orvik::GameFactory::Skin::Reference;
using namespace Orvik::CurrencySystem::Definitions;
using Factory = Orvik::GameFactory::GameFactory;

namespace {

template <class T> Ref<T> Load(std::string_view name) { return Content::Load<T>("Ui/Skins/" + std::string(name)); }

struct SkinWorld : TestWorld {
    explicit SkinWorld(std::string_view skin = "Skin") { Factory::SetCurrentSkin(Load<GameFactorySkin>(skin)); }
};
SceneObject& ChildOf(SceneObject& object, int index) { return object.GetTransform().Child(index).GetSceneObject(); }
std::string ChildNames(SceneObject& object) {
    std::string names;
    for (const Transform& child : object.GetTransform().Children()) names += child.Name() + " ";
    return names;
}

TEST(GameFactory, SwitchersApplyTheValuesOfTheSkin) {
    SkinWorld world;
    SceneObject& sign = *Instantiate(Load<SceneObject>("Sign"));
    world.RunFrame();
    EXPECT_EQ(world.ConsumeWarnings(), std::vector<std::string>());

    const Color green{0, 1, 0, 1};
    EXPECT_EQ(sign.Get<Image>()->Color(), green);
    EXPECT_EQ(sign.Get<SpriteRenderer>()->Color(), green);
    const Ref<Sprite> coin = Content::Load<Sprite>("Sprites/coin");
    EXPECT_EQ(sign.Get<Image>()->Sprite(), coin);
    EXPECT_EQ(sign.Get<SpriteRenderer>()->Sprite(), coin);
    EXPECT_EQ(sign.Get<RectTransform>()->SizeDelta(), Vec2(70, 80));
    EXPECT_EQ(sign.Get<RectTransform>()->AnchoredPosition(), Vec2(5, 6));

    EXPECT_EQ(ChildNames(ChildOf(sign, 0)), "Oak(Clone) ");
    EXPECT_EQ(ChildOf(ChildOf(sign, 0), 0).GetTransform().LocalPosition(), Vec3(0));
    EXPECT_EQ(ChildNames(ChildOf(sign, 1)), "Old ") << "without a template in the skin, the old child must stay";
    EXPECT_EQ(ChildOf(sign, 1).GetTransform().LocalPosition(), Vec3(1, 2, 3));
    EXPECT_EQ(ChildOf(sign, 2).Get<Localize>()->Term(), "title");
    EXPECT_EQ(ChildOf(sign, 3).Get<Localize>()->Term(), "");
}

TEST(GameFactory, ReferencesKeepTheirFirstResult) {
    SkinWorld world;
    const Ref<GameFactoryColorReference> sky = Load<GameFactoryColorReference>("Sky"), grass = Load<GameFactoryColorReference>("Grass");
    EXPECT_EQ(sky->Current(), Color(0, 1, 0, 1));
    EXPECT_FALSE(grass->HasCurrent()) << "a list in the older format must replace the newer one";
    EXPECT_EQ(grass->GetCurrent(), Color());
    EXPECT_TRUE(Load<GameFactorySpriteReference>("Icon")->HasCurrent()) << "an empty list in the older format must be ignored";
    Factory::SetCurrentSkin(nullptr);
    EXPECT_EQ(sky->Current(), Color(0, 1, 0, 1));
    EXPECT_FALSE(Load<GameFactoryTemplateReference>("Tree")->HasCurrent());
    Factory::SetCurrentSkin(Load<GameFactorySkin>("Skin"));
    EXPECT_FALSE(Load<GameFactoryTemplateReference>("Tree")->HasCurrent());

    Orvik::GameFactory::Utils::UniversalLocalizedString text{true, {"own"}, Load<GameFactoryLocalizedStringReference>("Title")};
    EXPECT_EQ(text.Term(), "title");
    text.SetTerm("other");
    EXPECT_EQ(text.Term(), "other");
}

TEST(GameFactory, AWorldSkinIsFoundInTheSkinOfTheGame) {
    SkinWorld world;
    const Ref<References::GameWorldSkinReference> reference = Load<References::GameWorldSkinReference>("World");
    EXPECT_EQ(reference->Current()->SaveID(), "desert");
    EXPECT_TRUE(reference->IsValid());
    const Ref<References::GameWorldSkinReference> removedSkin = Load<References::GameWorldSkinReference>("GoneWorld");
    EXPECT_TRUE(removedSkin->Current());
    EXPECT_FALSE(removedSkin->IsValid());
    EXPECT_EQ(removedSkin->ToText(), removedSkin->Name() + " [w2]");
}

TEST(GameFactory, TheShippedSettingsReferToTheSkinOfTheGame) {
    TestWorld world(TestWorld::Content::Shipped);
    EXPECT_TRUE(Factory::GetCurrentSkin<KelmarFactorySkin>());
}

TEST(GameFactory, ASkinOfTheBaseClassHasNoWorldSkins) {
    SkinWorld world("PlainSkin");
    EXPECT_TRUE(Factory::GetCurrentSkin());
    EXPECT_FALSE(Factory::GetCurrentSkin<KelmarFactorySkin>());
    EXPECT_FALSE(Load<References::GameWorldSkinReference>("World")->IsValid());
}

TEST(GameFactory, SoundGroupsOfTheSkinReplaceExistingGroups) {
    SkinWorld world;
    SceneObject& sounds = *Instantiate(Load<SceneObject>("Sounds"));
    EXPECT_EQ(ChildNames(ChildOf(sounds, 0)), "own shots steps ");
}

TEST(GameFactory, SoundGroupsOfTheSkinAreAddedToTheAudioManagerOfTheGame) {
    SkinWorld world;
    Loop::Start("Scenes/Start");
    const std::string groups = ChildNames(Scenes::FindFirst<AudioManager>()->GetSceneObject());
    EXPECT_TRUE(groups.ends_with("shots steps ")) << groups;
}

TEST(CurrencySkin, ReturnsItsValuesOrDefaults) {
    SkinWorld world;
    const Ref<CurrencyColorID> color = Load<CurrencyColorID>("CoinColor");
    const Ref<CurrencySpriteNameID> name = Load<CurrencySpriteNameID>("CoinName");
    struct {
        ICurrencySkin& Skin;
        Color ExpectedColor;
        std::string ExpectedSpriteName, ExpectedSound;
        bool HasColor;
    } cases[] = {{*Load<CurrencySkin>("CoinSkin"), {1, 0, 0, 1}, "coin", "gain", true},
                 {*Load<GameFactoryCurrencySkinReference>("Coins"), {1, 0, 0, 1}, "coin", "gain", true},
                 {*Load<CurrencySkin>("PlainCurrency"), {1, 0, 1, 1}, "missing", "", false},
                 {*Load<GameFactoryCurrencySkinReference>("Gems"), {}, "", "", false}};
    for (auto& test : cases) {
        EXPECT_EQ(test.Skin.GetColor(color), test.ExpectedColor);
        Color foundColor;
        EXPECT_EQ(test.Skin.TryGetColor(color, foundColor), test.HasColor);
        EXPECT_EQ(foundColor, test.HasColor ? test.ExpectedColor : Color());
        EXPECT_EQ(test.Skin.GetSpriteName(name), test.ExpectedSpriteName);
        EXPECT_EQ(test.Skin.IncreasedSound(), test.ExpectedSound);
        EXPECT_FALSE(test.Skin.GetSprite(nullptr));
    }
    EXPECT_EQ(cases[0].Skin.GetColor(nullptr), Color(1, 0, 1, 1));

    SceneObject& object = SceneObject::Make("Icon", {}, true);
    using Preset = Orvik::CurrencySystem::Utils::CurrencyVisualSwitchPreset<Graphic, CurrencyColorID>;
    const Preset preset(&object.Add<Image>(), color), sameTarget(object.Get<Image>(), nullptr);
    EXPECT_EQ(preset, sameTarget) << "presets are equal if they change the same component";
    EXPECT_EQ(std::hash<Preset>()(preset), std::hash<Preset>()(sameTarget));
    EXPECT_FALSE(preset == Preset());
}

}  // namespace
