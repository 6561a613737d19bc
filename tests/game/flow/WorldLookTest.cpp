#include <gtest/gtest.h>

#include "engine/content/Content.h"
#include "engine/render/Camera.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "framework/ui/skins/game/KelmarFactorySkin.h"
#include "game/flow/GameWorldDefinition.h"
#include "game/flow/WorldBackground.h"
#include "game/flow/levels/LevelSectionProvider.h"
#include "game/flow/worlds/GameWorldElementSwitchers.h"
#include "game/playback/characters/Hitbox.h"
#include "tests/support/AuthoredField.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Kelmar;
using namespace Kelmar::Definitions::World::Skin;
using Kelmar::Definitions::MultiTemplate;
using Kelmar::Definitions::World::LevelSectionProvider;

namespace {

template <class TID, class T> using Elements = Orvik::Utils::SerializableDictionary<Ref<TID>, T>;
using Templates = Elements<GameWorldTemplateID, Ref<SceneObject>>;

struct WorldLookTest : testing::Test {
    static Ref<GameWorldTemplateID> AddTemplate(Templates& templates, const char* name) {
        const Ref<GameWorldTemplateID> id = &Content::Make<GameWorldTemplateID>();
        templates.Set(id, &SceneObject::Make(name));
        return id;
    }
    // The names and places of what stands below, "House(Clone) -5".
    static std::string ChildrenOf(const Component& switcher) {
        std::string all;
        for (const Transform& child : switcher.GetTransform().Children())
            all += child.Name() + " " + std::to_string(static_cast<int>(child.LocalPosition().x)) + " ";
        return all;
    }

    TestWorld World;
    GameWorldSkin& Skin = Content::Make<GameWorldSkin>();
    GameWorldTemplateSwitcher& Switcher = SceneObject::Make("Switcher").Add<GameWorldTemplateSwitcher>();
};

}  // namespace

TEST_F(WorldLookTest, ATemplateTakesThePlaceOfWhatIsNoPartOfPlay) {
    Templates templates;
    const auto house = AddTemplate(templates, "House"), base = AddTemplate(templates, "Base"), prop = AddTemplate(templates, "Prop");
    SetField(Skin, "templates", templates);
    SceneObject::Make("Authored", &Switcher.GetTransform());
    SceneObject::Make("Waypoint", &Switcher.GetTransform()).SetTag("Waypoint");
    SceneObject::Make("Wall", &Switcher.GetTransform()).Add<Hitbox>();
    const std::string authored = ChildrenOf(Switcher);

    Switcher.SwitchByGameModeSkin(Skin);
    EXPECT_EQ(ChildrenOf(Switcher), authored) << "it names nothing";
    SetField(Switcher, "TemplateID", Ref(&Content::Make<GameWorldTemplateID>()));
    Switcher.SwitchByGameModeSkin(Skin);
    EXPECT_EQ(ChildrenOf(Switcher), authored) << "this world has nothing for it";

    SetField(Switcher, "TemplateID", house);
    SetField(Switcher, "baseTemplateID", base);
    SetField(Switcher, "BgPropID", prop);
    SetField(Switcher, "bgPropChance", 1.f);
    for (int i = 0; i < 2; ++i) Switcher.SwitchByGameModeSkin(Skin);
    EXPECT_EQ(ChildrenOf(Switcher), "Waypoint 0 Wall 0 House(Clone) 0 ");
    const Transform& placed = Switcher.GetTransform().Child(2);
    ASSERT_EQ(placed.ChildCount(), 2);
    EXPECT_EQ(placed.Child(0).LocalPosition(), Vec3(0, -12, 0));
    EXPECT_EQ(placed.Child(1).LocalPosition(), Vec3(-2.5f, 0, -7.25f));
}

TEST_F(WorldLookTest, TheSameSeedGivesTheSameChoiceAndSide) {
    const Ref<GameWorldTemplateID> id = &Content::Make<GameWorldTemplateID>();
    MultiTemplate alternatives;
    SetField(alternatives, "templates",
             std::vector{Ref(&SceneObject::Make("A")), Ref(&SceneObject::Make("B")), Ref(&SceneObject::Make("C"))});
    Elements<GameWorldTemplateID, MultiTemplate> multiTemplates;
    multiTemplates.Set(id, alternatives);
    SetField(Skin, "multiTemplates", multiTemplates);
    SetField(Switcher, "TemplateID", id);
    SetField(Switcher, "randomFlip", true);

    std::string rows[2];
    for (std::string& row : rows) {
        LevelSectionProvider::LevelGenerationRNG().InitState(5);
        for (int i = 0; i < 12; ++i) {
            Switcher.SwitchByGameModeSkin(Skin);
            row += ChildrenOf(Switcher);
        }
    }
    EXPECT_EQ(rows[0], rows[1]);
    for (const char* each : {"A(", "B(", "C(", " 0", " -5"}) EXPECT_NE(rows[0].find(each), std::string::npos) << each << " in " << rows[0];
}

TEST_F(WorldLookTest, ColorsGoToTheRendererOfTheSameObject) {
    const Ref<GameWorldColorID> id = &Content::Make<GameWorldColorID>();
    Elements<GameWorldColorID, Color> colors;
    colors.Set(id, Color(1, 0, 0, 1));
    SetField(Skin, "colors", colors);
    auto& renderer = SceneObject::Make("Sign").Add<SpriteRenderer>();
    auto& switcher = renderer.GetSceneObject().Add<GameWorldColorSwitcher>();
    switcher.SwitchByGameModeSkin(Skin);
    EXPECT_EQ(renderer.Color(), Color(1, 1, 1, 1));
    SetField(switcher, "ColorID", id);
    switcher.SwitchByGameModeSkin(Skin);
    EXPECT_EQ(renderer.Color(), Color(1, 0, 0, 1));
}

TEST_F(WorldLookTest, EveryWorldHasAllThatSectionsAskFor) {
    for (const auto& reference : Orvik::Data::GlobalData::Get<Definitions::World::GameWorldSkinsTranslator>()->GetAllWorlds()) {
        const GameWorldSkin& world = *reference->Current();
        EXPECT_TRUE(world.Icon() && world.NameLocalized().HasValue() && !world.EnemySkinSet().empty()) << world.SkinName();
        for (const auto& id : Content::LoadAll<GameWorldTemplateID>("Worlds")) {
            GameWorldSkin::Template found;
            EXPECT_TRUE(world.GameWorldTemplateTryGet(id, found) && found) << world.SkinName() << " has no " << id->Name();
        }
    }
}
