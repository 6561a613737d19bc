#include "engine/render/Renderer.h"
#include "engine/render/Texture.h"
#include "game/items/visuals/ItemStages.h"
#include "game/items/visuals/ItemThumbnails.h"
#include "game/meta/settings/GraphicsManager.h"
#include "tests/game/items/ItemsWorld.h"
#include "tests/support/AuthoredField.h"

using namespace Engine;
using namespace Kelmar::Items::Weapons;
using Kelmar::Rendering::WeaponThumbnailProvider;

namespace {

struct ItemThumbnailsTest : ItemsWorld {
    using Skin = Ref<WeaponSkins::WeaponSkinDefinition>;
    bool Ask(Ref<WeaponDefinition> weapon, Skin skin) {
        return Provider.GetThumbnail(weapon, skin, [this](Ref<Texture> picture) { Pictures.emplace_back(picture); });
    }
    WeaponThumbnailProvider& Provider = *Instantiate(Content::Load<WeaponThumbnailProvider>("Managers/Thumbnails"));
    Ref<WeaponDefinition> Pistol = &Weapon("Pistol").Definition();
    std::vector<Held<Texture>> Pictures;
    std::vector<Skin> Skins = Content::Load<WeaponSkins::WeaponSkinDefinitionsTranslator>("Settings/WeaponSkins")->Definitions();
};

}  // namespace

TEST_F(ItemThumbnailsTest, AllWhoAskForTheSameGetTheSamePicture) {
    EXPECT_FALSE(Provider.GetThumbnail(Pistol, Skins[0], [](Ref<Texture>) { throw Error("a card that has no picture frame"); }));
    EXPECT_FALSE(Ask(Pistol, Skins[0]));
    EXPECT_FALSE(Ask(Pistol, Skins[0]));
    EXPECT_TRUE(Pictures.empty());
    World->RunFor(0.1);
    ASSERT_EQ(Pictures.size(), 2u);
    EXPECT_EQ(Pictures[0], Pictures[1]);
    EXPECT_EQ(Pictures[0]->Width(), 256);
    EXPECT_TRUE(Ask(Pistol, Skins[0])) << "it is kept";
    EXPECT_EQ(Pictures[2], Pictures[0]);
}

TEST_F(ItemThumbnailsTest, TheLatestFifteenAreKept) {
    const auto& weapons = Weapons->GetAllItemDefinitions();
    for (int i = 0; i < 16; ++i) Ask(weapons[static_cast<std::size_t>(i / 4)], Skins[static_cast<std::size_t>(i % 4)]);
    World->RunFor(2);
    ASSERT_EQ(Pictures.size(), 16u);
    EXPECT_TRUE(Ask(weapons[0], Skins[1]));
    EXPECT_FALSE(Ask(weapons[0], Skins[0]));
}

TEST_F(ItemThumbnailsTest, WhoSwitchesInkLinesSeesNoPictureFromBefore) {
    Ask(Pistol, Skins[0]);
    World->RunFor(0.1);
    EXPECT_TRUE(Ask(Pistol, Skins[0]));
    Instantiate(Content::Load<Kelmar::GraphicsManager>("Managers/Graphics"))->OutlineShaderSettings().SetValue(false);
    EXPECT_FALSE(Ask(Pistol, Skins[0]));
}

TEST_F(ItemThumbnailsTest, WhatHasNoModelHoldsNobodyUp) {
    EXPECT_FALSE(Ask({}, Skins[0]));
    EXPECT_FALSE(Ask(Pistol, {}));
    EXPECT_FALSE(Ask(&Content::Make<WeaponDefinition>(), Skins[0]));
    EXPECT_FALSE(Ask(Pistol, Skins[0]));
    World->RunFor(0.2);
    EXPECT_EQ(Pictures.size(), 1u);
}

TEST_F(ItemThumbnailsTest, AnItemOnTheStageIsOneUnitWideOrHighAroundItsPlace) {
    const Vec3 place(3, -500, 0);
    SceneObject& item = *Instantiate(Pistol->GetThumbnailTemplate(), place, Quat(1, 0, 0, 0));
    std::vector<Renderer*> renderers{item.GetTransform().Child(0).Get<MeshRenderer>()};
    View::AItemPrerenderingSceneController::ScaleToFit(renderers, item.GetTransform());
    const Bounds bounds = renderers[0]->WorldBounds();
    EXPECT_NEAR(std::max(bounds.Size().x, bounds.Size().y), 1, 0.001f);
    EXPECT_NEAR(glm::distance(bounds.Center(), place), 0, 0.001f);
}
