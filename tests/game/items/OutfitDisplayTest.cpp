#include "engine/render/Mesh.h"
#include "engine/render/Shader.h"
#include "engine/render/SkinnedRenderer.h"
#include "framework/saving/SaveFormat.h"
#include "game/items/visuals/OutfitDisplay.h"
#include "game/playback/characters/BossCharacterController.h"
#include "tests/game/items/ItemsWorld.h"
#include "tests/support/AuthoredField.h"

using namespace Engine;
using namespace Kelmar::Items;
using namespace Kelmar::Items::Outfits;

namespace {

struct OutfitDisplayTest : ItemsWorld {
    OutfitDisplayTest() {
        std::vector<SkinnedRenderer*> renderers;
        Body.GetSceneObject().GetAllInTree(renderers);
        Cape = renderers.back();
        SetField(Display, "mainMeshRenderer", Ref(&Body));
        SetField(Display, "capeRenderer", Cape);
    }
    static Color ColorOf(const Material& material, std::string_view name) { return material.ColorOf(Shader::Property(name)); }
    static Color ColorOf(const Renderer& renderer, std::string_view name) { return ColorOf(*renderer.Material(), name); }

    SkinnedRenderer& Body = *Instantiate(Content::Load<SkinnedRenderer>("Bodies/Hero"));
    Ref<SkinnedRenderer> Cape;
    OutfitDisplay& Display = Body.GetSceneObject().Add<OutfitDisplay>();
    Ref<Colors::ColorDefinition> Purple = Content::Load<Colors::ColorDefinition>("Colors/Purple");
};

}  // namespace

TEST_F(OutfitDisplayTest, ADisplayShowsAnOutfitInThePlayersColours) {
    OutfitItem& kelmar = Outfit("Kelmar");
    OutfitItem& overlord = Outfit("Overlord");
    Display.LinkItem(&kelmar);
    EXPECT_EQ(Body.Mesh(), kelmar.Definition().MainMesh());
    EXPECT_EQ(ColorOf(Body, "_Clr2"), kelmar.Definition().DefaultColors()[1]);
    EXPECT_TRUE(Cape->GetSceneObject().IsActive());
    EXPECT_EQ(ColorOf(*Cape, "_Color"), kelmar.Definition().DefaultColors()[4]);

    kelmar.SetCustomColor(1, Purple);
    EXPECT_EQ(ColorOf(Body, "_Clr2"), Purple->Color());
    EXPECT_NE(ColorOf(*kelmar.Definition().MainMaterial(), "_Clr2"), Purple->Color()) << "the shared material does not change";

    Display.LinkItem(&overlord);
    EXPECT_EQ(Body.Mesh(), overlord.Definition().MainMesh());
    EXPECT_FALSE(Cape->GetSceneObject().IsActive()) << "this outfit has no cape";
    kelmar.SetCustomColor(0, Purple);
    EXPECT_EQ(ColorOf(Body, "_Clr1"), overlord.Definition().DefaultColors()[0]);
    overlord.SetCustomColor(4, Purple);
    EXPECT_TRUE(Cape->GetSceneObject().IsActive());
}

TEST_F(OutfitDisplayTest, ABossIgnoresThePlayersColours) {
    Outfit("Overlord").SetCustomColor(0, Purple);
    const auto& boss = *Instantiate(Content::Load<Kelmar::BossCharacterController>("Characters/Boss"));
    World->RunFrame();
    ASSERT_EQ(boss.Outfit(), &Outfit("Overlord"));
    const auto* body = boss.GetTransform().Child(0).Get<SkinnedRenderer>();
    EXPECT_EQ(ColorOf(*body, "_Clr1"), boss.Outfit()->Definition().DefaultColors()[0]);
}

TEST_F(OutfitDisplayTest, ARemovedColourIsReplacedByTheDefaultColour) {
    OutfitItem& kelmar = Outfit("Kelmar");
    auto& removedColor = Content::Make<Colors::ColorDefinition>();
    removedColor.Invalidate("gone");
    kelmar.SetCustomColor(0, &removedColor);
    SetField(Display, "lodMesh", true);
    Display.LinkItem(&kelmar);
    EXPECT_EQ(ColorOf(Body, "_Clr1"), kelmar.Definition().DefaultColors()[0]);
    EXPECT_EQ(Body.Mesh(), kelmar.Definition().MainMesh()) << "this outfit has no low-detail mesh";
    EXPECT_NE(Orvik::Saving::JsonDataStorageUtils::Serialize(kelmar.StateData()).find("gone"), std::string::npos)
        << "the save keeps the colour, because a later version may contain it again";
}

TEST_F(OutfitDisplayTest, AMaterialOverrideKeepsItsOwnColours) {
    const StrongRef<Material> overrideMaterial = Material::Make(Ref<Shader>());
    SetField(Display, "materialOverride", Ref<Material>(overrideMaterial));
    SetField(Display, "enableCape", false);
    const Color capeColor = ColorOf(*Cape, "_Color");
    Display.LinkItem(&Outfit("Kelmar"));
    EXPECT_EQ(Body.Material(), Ref<Material>(overrideMaterial));
    EXPECT_EQ(ColorOf(Body, "_Clr1"), Color());
    EXPECT_EQ(ColorOf(*Cape, "_Color"), capeColor);
    EXPECT_FALSE(Cape->GetSceneObject().IsActive());
}
