#include "game/meta/hud/WorldOpening.h"

#include <gtest/gtest.h>

#include "engine/content/Content.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/RectTransform.h"
#include "engine/text/Label.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "framework/ui/skins/game/KelmarFactorySkin.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using Kelmar::Definitions::World::Skin::GameWorldSkin;

TEST(WorldOpening, AppearsOnlyWhenTheWorldChanges) {
    TestWorld world(TestWorld::Content::Shipped);
    SceneObject& canvas = SceneObject::Make("Canvas", {}, true);
    canvas.Add<Canvas>();
    auto& opening = *Instantiate(Content::Load<Kelmar::UI::WorldOpening>("Hud/WorldOpening"), &canvas.GetTransform());
    const SceneObject& page = opening.GetTransform().Child(0).GetSceneObject();
    const Transform& badge = page.GetTransform().Child(4);
    const Image& icon = *badge.Child(0).Get<Image>();
    std::vector<RichTextLabel*> names;
    page.GetAllInTree(names, true);
    const auto city = Content::Load<GameWorldSkin>("Worlds/City"), harbour = Content::Load<GameWorldSkin>("Worlds/Harbour");
    for (const auto& [skin, isExpected] : {std::pair(city, false), {city, false}, {harbour, true}, {harbour, false}, {city, true}}) {
        opening.SwitchByGameModeSkin(*skin);
        EXPECT_EQ(page.IsActive(), isExpected) << skin->Name();
        if (isExpected) {
            EXPECT_EQ(icon.Sprite(), skin->Icon());
            EXPECT_EQ(names.at(0)->Text(), skin->NameLocalized().ToText());
        }
        world.RunFor(3);
        EXPECT_FALSE(page.IsActive());
    }
}
