#include "engine/render/Material.h"
#include "engine/render/Mesh.h"

#include <gtest/gtest.h>

#include "engine/content/Content.h"
#include "engine/core/Error.h"
#include "engine/render/MeshHolder.h"
#include "engine/render/Renderer.h"
#include "engine/render/Shader.h"
#include "engine/render/Texture.h"
#include "engine/scene/SceneObject.h"
#include "tests/support/TestWorld.h"

using namespace Engine;

namespace {

const int Tint = Shader::Property("_Color"), Burn = Shader::Property("_Burn"), Unknown = Shader::Property("_Unknown");

TEST(Material, ValuesDefaultToThoseOfTheShaderAndUnknownPropertiesAreKept) {
    TestWorld world;
    const StrongRef<Material> material = Material::Make(Shader::Find("Comic/Surface"));
    EXPECT_EQ(material->Float(Burn), 1);
    EXPECT_TRUE(material->Declares(Burn));
    EXPECT_FALSE(material->Declares(Unknown));
    EXPECT_EQ(material->ColorOf(Unknown), Color());

    material->Set(Unknown, 7);
    material->Set(Tint, Color(1, 0, 0));
    material->SetKeyword("SOMETHING", true);
    const StrongRef<Material> copy = Material::Make(*material);
    material->Set(Tint, Color(0, 1, 0));
    EXPECT_EQ(copy->Integer(Unknown), 7);
    EXPECT_EQ(copy->ColorOf(Tint), Color(1, 0, 0));
    EXPECT_TRUE(copy->HasKeyword("SOMETHING"));

    material->SetTextureOffset({0.5f, 0});
    EXPECT_EQ(material->TextureScale(), Vec2(1, 1));
    EXPECT_EQ(material->TextureOffset(), Vec2(0.5f, 0));
}

TEST(Material, ContentCanSetNumbersListsAndColours) {
    TestWorld world;
    const Ref<Material> material = Content::Load<Material>("Render/Painted");
    ASSERT_TRUE(material);
    EXPECT_TRUE(world.ConsumeWarnings().empty());
    EXPECT_EQ(material->ColorOf(Tint), Color(1, 0, 0, 0.2f));
    EXPECT_EQ(material->Float(Burn), 0.25f);
    EXPECT_EQ(material->Vector(Shader::Property("_Clr1")), Vec4(1, 0.5f, 0, 0));
}

TEST(Material, MissingShadersAndTexturesAreReplacedAndReportedOnce) {
    TestWorld world;
    const Ref<Material> material = Content::Load<Material>("Render/Faulty");
    ASSERT_TRUE(material);
    EXPECT_EQ(world.ConsumeWarnings(),
              (std::vector<std::string>{"Render/Faulty.json:2: Material._Shader: there is no shader 'Comic/Nowhere'",
                                        "Render/Faulty.json:3: Material._Properties[_MainTex]: there is no texture '@Render/NoPicture'"}));
    EXPECT_TRUE(material->Shader());
    EXPECT_TRUE(material->TextureOf(Shader::Property("_MainTex")));

    const Ref<Material> misspelt = Content::Load<Material>("Render/Misspelt");
    EXPECT_EQ(misspelt->Float(Burn), 0.25f) << "the other properties are used";
    const Ref<Mesh> crooked = Content::Load<Mesh>("Render/Crooked");
    EXPECT_EQ(crooked->VertexCount(), 4) << "the vertices of the valid part";
    EXPECT_EQ(
        world.ConsumeWarnings(),
        (std::vector<std::string>{"Render/Misspelt.json:4: Material._Properties[_Brun]: the shader 'Comic/Surface' has no such property",
                                  "Render/Crooked.json:3: Mesh._Parts[1]: expected exactly one of Box, Ball, Limb, Tube and Panel"}));
}

TEST(Shader, DeclaredKeywordsCanBeSetByTheMaterialOrGlobally) {
    TestWorld world;
    const Ref<Shader> shader = Shader::Add("Tests/Switched", {.Vertex = "", .Fragment = "", .Keywords = {"FIRST", "SECOND"}});
    const StrongRef<Material> material = Material::Make(shader);
    material->SetKeyword("UNDECLARED", true);
    EXPECT_EQ(material->KeywordBits(), 0u);
    material->SetKeyword("SECOND", true);
    EXPECT_EQ(material->KeywordBits(), 2u);
    Shader::SetGlobalKeyword("FIRST", true);
    EXPECT_EQ(material->KeywordBits(), 3u);
    Shader::SetGlobalKeyword("FIRST", false);
    material->SetKeyword("SECOND", false);
    EXPECT_EQ(material->KeywordBits(), 0u);
}

TEST(Renderer, AUniqueMaterialIsCopiedOnceAndDestroyedWithItsRenderer) {
    TestWorld world;
    const StrongRef<Material> shared = Material::Make(Shader::Find("Comic/Surface"));
    MeshRenderer& renderer = SceneObject::Make("Thing").Add<MeshRenderer>();
    renderer.SetMaterial(shared);

    Ref<Material> unique = &renderer.MakeMaterialUnique();
    EXPECT_NE(unique, shared);
    EXPECT_EQ(renderer.Material(), unique);
    EXPECT_EQ(&renderer.MakeMaterialUnique(), unique.Get());
    unique->Set(Burn, 0.5f);
    EXPECT_EQ(shared->Float(Burn), 1);

    renderer.SetMaterial(shared);
    world.RunFrame();
    EXPECT_FALSE(unique);

    unique = &renderer.MakeMaterialUnique();
    Destroy(&renderer.GetSceneObject());
    world.RunFrame();
    world.RunFrame();
    EXPECT_FALSE(unique);
    EXPECT_TRUE(shared);
}

TEST(Texture, PixelsCanBeSetAndReadWithoutAGraphicsDevice) {
    TestWorld world;
    EXPECT_THROW(PixelTexture::Make(0, 4), ArgumentError);
    const StrongRef<PixelTexture> texture = PixelTexture::Make(3, 2);
    std::vector<Color> pixels(6, Color(0, 0, 1, 1));
    pixels[0] = Color(1, 0, 0, 1);
    texture->SetPixels(pixels);

    const StrongRef<PixelTexture> decoded = PixelTexture::FromPng(texture->Png());
    ASSERT_TRUE(decoded);
    EXPECT_EQ(decoded->Pixels(), pixels);
    EXPECT_FALSE(PixelTexture::FromPng({}));

    // Without a graphics device, a render texture is transparent. Pixels outside of the texture are read as transparent.
    const StrongRef<RenderTexture> target = RenderTexture::Make(2, 2, 32);
    RenderTexture::SetActive(target);
    decoded->ReadRenderTarget(1, 1, 2, 2, 1, 0);
    EXPECT_EQ(decoded->Pixels()[0], pixels[0]);
    EXPECT_EQ(decoded->Pixels()[1], Color());
    EXPECT_EQ(decoded->Pixels()[5], Color());
}

TEST(Texture, APooledRenderTextureIsReusedAndFreedAfterASecond) {
    TestWorld world;
    StrongRef<RenderTexture> first = RenderTexture::AcquireFromPool(64, 32, 0);
    const Ref<RenderTexture> firstTexture = first;
    RenderTexture::ReturnToPool(first);
    RenderTexture::ReturnToPool(first);
    EXPECT_FALSE(first);
    EXPECT_NE(RenderTexture::AcquireFromPool(64, 64, 0), firstTexture);
    first = RenderTexture::AcquireFromPool(64, 32, 0);
    EXPECT_EQ(first, firstTexture);
    RenderTexture::ReturnToPool(first);
    world.RunFor(0.9);
    EXPECT_TRUE(firstTexture);
    world.RunFor(0.2);
    EXPECT_FALSE(firstTexture);
}

}  // namespace
