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
    bool RequestThumbnail(Ref<WeaponDefinition> weapon, Skin skin) {
        return Provider.GetThumbnail(weapon, skin, [this](Ref<Texture> thumbnail) { Thumbnails.emplace_back(thumbnail); });
    }
    WeaponThumbnailProvider& Provider = *Instantiate(Content::Load<WeaponThumbnailProvider>("Managers/Thumbnails"));
    Ref<WeaponDefinition> Pistol = &Weapon("Pistol").Definition();
    std::vector<StrongRef<Texture>> Thumbnails;
    std::vector<Skin> Skins = Content::Load<WeaponSkins::WeaponSkinDefinitionsTranslator>("Settings/WeaponSkins")->Definitions();
};

}  // namespace

TEST_F(ItemThumbnailsTest, RequestsForTheSameThumbnailShareATexture) {
    EXPECT_FALSE(Provider.GetThumbnail(Pistol, Skins[0], [](Ref<Texture>) { throw Error("an error in the callback of a card"); }));
    EXPECT_FALSE(RequestThumbnail(Pistol, Skins[0]));
    EXPECT_FALSE(RequestThumbnail(Pistol, Skins[0]));
    EXPECT_TRUE(Thumbnails.empty());
    World->RunFor(0.1);
    ASSERT_EQ(Thumbnails.size(), 2u);
    EXPECT_EQ(Thumbnails[0], Thumbnails[1]);
    EXPECT_EQ(Thumbnails[0]->Width(), 256);
    EXPECT_TRUE(RequestThumbnail(Pistol, Skins[0])) << "the thumbnail is cached";
    EXPECT_EQ(Thumbnails[2], Thumbnails[0]);
}

TEST_F(ItemThumbnailsTest, TheLatestFifteenThumbnailsAreCached) {
    const auto& weapons = Weapons->GetAllItemDefinitions();
    for (int i = 0; i < 16; ++i) RequestThumbnail(weapons[static_cast<std::size_t>(i / 4)], Skins[static_cast<std::size_t>(i % 4)]);
    World->RunFor(2);
    ASSERT_EQ(Thumbnails.size(), 16u);
    EXPECT_TRUE(RequestThumbnail(weapons[0], Skins[1]));
    EXPECT_FALSE(RequestThumbnail(weapons[0], Skins[0]));
}

TEST_F(ItemThumbnailsTest, SwitchingOutlinesClearsTheCache) {
    RequestThumbnail(Pistol, Skins[0]);
    World->RunFor(0.1);
    EXPECT_TRUE(RequestThumbnail(Pistol, Skins[0]));
    Instantiate(Content::Load<Kelmar::GraphicsManager>("Managers/Graphics"))->OutlineShaderSettings().SetValue(false);
    EXPECT_FALSE(RequestThumbnail(Pistol, Skins[0]));
}

TEST_F(ItemThumbnailsTest, RequestsForItemsWithoutAModelDoNotBlockOthers) {
    EXPECT_FALSE(RequestThumbnail({}, Skins[0]));
    EXPECT_FALSE(RequestThumbnail(Pistol, {}));
    EXPECT_FALSE(RequestThumbnail(&Content::Make<WeaponDefinition>(), Skins[0]));
    EXPECT_FALSE(RequestThumbnail(Pistol, Skins[0]));
    World->RunFor(0.2);
    EXPECT_EQ(Thumbnails.size(), 1u);
}

TEST_F(ItemThumbnailsTest, ScaleToFitMakesAnItemOneUnitLargeAndCentersIt) {
    const Vec3 position(3, -500, 0);
    SceneObject& item = *Instantiate(Pistol->GetThumbnailTemplate(), position, Quat(1, 0, 0, 0));
    std::vector<Renderer*> renderers{item.GetTransform().Child(0).Get<MeshRenderer>()};
    View::AItemPrerenderingSceneController::ScaleToFit(renderers, item.GetTransform());
    const Bounds bounds = renderers[0]->WorldBounds();
    EXPECT_NEAR(std::max(bounds.Size().x, bounds.Size().y), 1, 0.001f);
    EXPECT_NEAR(glm::distance(bounds.Center(), position), 0, 0.001f);
}
