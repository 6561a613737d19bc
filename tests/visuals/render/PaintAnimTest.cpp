#include <gtest/gtest.h>

#include "engine/content/Content.h"
#include "engine/core/Type.h"
#include "engine/render/Shader.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Image.h"
#include "framework/core/game/KelmarGame.h"
#include "tests/support/TestWorld.h"
#include "visuals/render/PaintAnim.h"

using namespace Engine;
using namespace Orvik::Render;

namespace {

struct PaintAnimTest : testing::Test {
    PaintAnimTest() {
        SceneObject::Make("Game").Add<Kelmar::KelmarGame>();
        Manager = Instantiate(Content::Load<SceneObject>("Managers/Paint"))->Get<PaintMaterialsManager>();
    }
    template <class T> T& MakeAnimation(float parameter) {
        SceneObject& object = SceneObject::Make("Prize", {}, true);
        object.SetActive(false);
        object.Add<Image>();
        T& paint = object.Add<T>();
        paint.SetPaintParameter(parameter);
        object.SetActive(true);
        return paint;
    }
    static Ref<Material> MaterialOf(const Component& paint) { return paint.Get<Image>()->Material(); }

    TestWorld World;
    PaintMaterialsManager* Manager = nullptr;
};

}  // namespace

TEST_F(PaintAnimTest, UnfinishedAnimationsHaveAMaterialOfTheirOwn) {
    const int parameter = Shader::Property("_BlendParam");
    auto& first = MakeAnimation<PaintAnim>(0.5f);
    auto& second = MakeAnimation<PaintAnim>(0.25f);
    const Ref<Material> copy = MaterialOf(first);
    EXPECT_NE(copy, MaterialOf(second));
    EXPECT_EQ(copy->Float(parameter), 0.5f);

    first.SetPaintParameter(1);
    World.RunFrame();
    EXPECT_EQ(MaterialOf(first), Manager->GetUIColorizedMaterial());
    first.SetPaintParameter(0.75f);
    World.RunFrame();
    EXPECT_EQ(MaterialOf(first), copy) << "the returned material is used again";
    EXPECT_EQ(copy->Float(parameter), 0.75f);

    DestroyNow(&first);
    DestroyNow(&second);
    EXPECT_EQ(Ref<Material>(Manager->GetPaintMaterialInstance()), copy)
        << "both materials have been returned, and the first one is reused first";
}

TEST_F(PaintAnimTest, ALinkedAnimationCopiesItsSourceAndDoesNothingWithoutIt) {
    auto& source = MakeAnimation<PaintAnim>(0.5f);
    auto& linked = MakeAnimation<LinkedPaintAnim>(0.1f);
    const Ref<Material> defaultMaterial = MaterialOf(linked);
    World.RunFrame();
    EXPECT_EQ(MaterialOf(linked), defaultMaterial);
    linked.Link(&source);
    EXPECT_EQ(MaterialOf(linked)->Float(Shader::Property("_BlendParam")), 0.5f);

    SceneObject::Make("WithoutGraphic").Add<PaintAnim>();
    World.RunFrame();
    World.RunFrame();
    EXPECT_EQ(World.ConsumeWarnings().size(), 1u) << "a missing Graphic is reported only once";
}

TEST_F(PaintAnimTest, EachVertexContainsTheSurfaceParameters) {
    SceneObject& object = SceneObject::Make("Prize", {}, true);
    auto& effect = object.Add<UIColorizedEffect>();
    effect.ApplyMaterial({.Shininess = 0.5f, .Glossiness = 0.25f, .MidtoneBoost = 0.25f});
    VertexStream vertices;
    vertices.AddRectangle({0, 0, 1, 1}, {0, 0, 1, 1}, Color(1, 1, 1, 1));
    effect.ModifyMesh(vertices);
    EXPECT_EQ(vertices.Get(3).UV[2], Vec4(0.5f, 0.75f, 0, 0));
    EXPECT_EQ(vertices.Get(3).UV[3], Vec4(0, 0.25f, 0, 0));
    EXPECT_EQ(vertices.Get(3).UV[0].x, vertices.Get(2).UV[0].x) << "other texture coordinates are unchanged";
}
