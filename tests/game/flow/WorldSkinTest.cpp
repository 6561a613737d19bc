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

struct WorldSkinTest : testing::Test {
    static Ref<GameWorldTemplateID> AddTemplate(Templates& templates, const char* name) {
        const Ref<GameWorldTemplateID> id = &Content::Make<GameWorldTemplateID>();
        templates.Set(id, &SceneObject::Make(name));
        return id;
    }
    // Returns the names and x coordinates of all children, such as "House(Clone) -5 ".
    static std::string DescribeChildren(const Component& switcher) {
        std::string description;
        for (const Transform& child : switcher.GetTransform().Children())
            description += child.Name() + " " + std::to_string(static_cast<int>(child.LocalPosition().x)) + " ";
        return description;
    }

    TestWorld World;
    GameWorldSkin& Skin = Content::Make<GameWorldSkin>();
    GameWorldTemplateSwitcher& Switcher = SceneObject::Make("Switcher").Add<GameWorldTemplateSwitcher>();
};

}  // namespace

TEST_F(WorldSkinTest, ATemplateReplacesChildrenThatAreNoWaypointsOrHitboxes) {
    Templates templates;
    const auto house = AddTemplate(templates, "House"), base = AddTemplate(templates, "Base"), prop = AddTemplate(templates, "Prop");
    SetField(Skin, "templates", templates);
    SceneObject::Make("Authored", &Switcher.GetTransform());
    SceneObject::Make("Waypoint", &Switcher.GetTransform()).SetTag("Waypoint");
    SceneObject::Make("Wall", &Switcher.GetTransform()).Add<Hitbox>();
    const std::string authoredChildren = DescribeChildren(Switcher);

    Switcher.SwitchByGameModeSkin(Skin);
    EXPECT_EQ(DescribeChildren(Switcher), authoredChildren) << "the switcher has no template ID";
    SetField(Switcher, "TemplateID", Ref(&Content::Make<GameWorldTemplateID>()));
    Switcher.SwitchByGameModeSkin(Skin);
    EXPECT_EQ(DescribeChildren(Switcher), authoredChildren) << "the skin has no template for this ID";

    SetField(Switcher, "TemplateID", house);
    SetField(Switcher, "baseTemplateID", base);
    SetField(Switcher, "BgPropID", prop);
    SetField(Switcher, "bgPropChance", 1.f);
    for (int i = 0; i < 2; ++i) Switcher.SwitchByGameModeSkin(Skin);
    EXPECT_EQ(DescribeChildren(Switcher), "Waypoint 0 Wall 0 House(Clone) 0 ");
    const Transform& houseInstance = Switcher.GetTransform().Child(2);
    ASSERT_EQ(houseInstance.ChildCount(), 2);
    EXPECT_EQ(houseInstance.Child(0).LocalPosition(), Vec3(0, -12, 0));
    EXPECT_EQ(houseInstance.Child(1).LocalPosition(), Vec3(-2.5f, 0, -7.25f));
}

TEST_F(WorldSkinTest, TheSameSeedResultsInTheSameTemplatesAndFlips) {
    const Ref<GameWorldTemplateID> id = &Content::Make<GameWorldTemplateID>();
    MultiTemplate alternatives;
    SetField(alternatives, "templates",
             std::vector{Ref(&SceneObject::Make("A")), Ref(&SceneObject::Make("B")), Ref(&SceneObject::Make("C"))});
    Elements<GameWorldTemplateID, MultiTemplate> multiTemplates;
    multiTemplates.Set(id, alternatives);
    SetField(Skin, "multiTemplates", multiTemplates);
    SetField(Switcher, "TemplateID", id);
    SetField(Switcher, "randomFlip", true);

    std::string results[2];
    for (std::string& result : results) {
        LevelSectionProvider::LevelGenerationRNG().InitState(5);
        for (int i = 0; i < 12; ++i) {
            Switcher.SwitchByGameModeSkin(Skin);
            result += DescribeChildren(Switcher);
        }
    }
    EXPECT_EQ(results[0], results[1]);
    for (const char* part : {"A(", "B(", "C(", " 0", " -5"})
        EXPECT_NE(results[0].find(part), std::string::npos) << part << " in " << results[0];
}

TEST_F(WorldSkinTest, AColorSwitcherChangesTheRendererOfItsObject) {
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

TEST_F(WorldSkinTest, EverySkinHasAllTemplatesThatSectionsUse) {
    for (const auto& world : Orvik::Data::GlobalData::Get<Definitions::World::GameWorldSkinsTranslator>()->GetAllWorlds()) {
        const GameWorldSkin& skin = *world->Current();
        EXPECT_TRUE(skin.Icon()) << skin.SkinName();
        EXPECT_TRUE(skin.NameLocalized().HasValue()) << skin.SkinName();
        EXPECT_FALSE(skin.EnemySkinSet().empty()) << skin.SkinName();
        for (const auto& id : Content::LoadAll<GameWorldTemplateID>("Worlds")) {
            GameWorldSkin::Template skinTemplate;
            const bool hasTemplate = skin.GameWorldTemplateTryGet(id, skinTemplate) && skinTemplate;
            EXPECT_TRUE(hasTemplate) << skin.SkinName() << " has no " << id->Name();
        }
    }
}
