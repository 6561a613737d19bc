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
    template <class T> T& Make(float parameter) {
        SceneObject& object = SceneObject::Make("Prize", {}, true);
        object.SetActive(false);
        object.Add<Image>();
        T& paint = object.Add<T>();
        paint.SetPaintParameter(parameter);
        object.SetActive(true);
        return paint;
    }
    static Ref<Material> LookOf(const Component& paint) { return paint.Get<Image>()->Material(); }

    TestWorld World;
    PaintMaterialsManager* Manager = nullptr;
};

}  // namespace

TEST_F(PaintAnimTest, PicturesThatAreNotFinishedHaveAMaterialOfTheirOwn) {
    const int parameter = Shader::Property("_BlendParam");
    auto& first = Make<PaintAnim>(0.5f);
    auto& second = Make<PaintAnim>(0.25f);
    const Ref<Material> copy = LookOf(first);
    EXPECT_NE(copy, LookOf(second));
    EXPECT_EQ(copy->Float(parameter), 0.5f);

    first.SetPaintParameter(1);
    World.RunFrame();
    EXPECT_EQ(LookOf(first), Manager->GetUIColorizedMaterial());
    first.SetPaintParameter(0.75f);
    World.RunFrame();
    EXPECT_EQ(LookOf(first), copy) << "the same one again";
    EXPECT_EQ(copy->Float(parameter), 0.75f);

    DestroyNow(&first);
    DestroyNow(&second);
    EXPECT_EQ(Ref<Material>(Manager->GetPaintMaterialInstance()), copy) << "both are back";
}

TEST_F(PaintAnimTest, ALinkedOneFollowsAndRestsWithoutSource) {
    auto& source = Make<PaintAnim>(0.5f);
    auto& linked = Make<LinkedPaintAnim>(0.1f);
    const Ref<Material> usual = LookOf(linked);
    World.RunFrame();
    EXPECT_EQ(LookOf(linked), usual);
    linked.Link(&source);
    EXPECT_EQ(LookOf(linked)->Float(Shader::Property("_BlendParam")), 0.5f);
    SceneObject::Make("Nothing").Add<PaintAnim>();
    World.RunFrame();
    World.RunFrame();
    EXPECT_EQ(World.ConsumeWarnings().size(), 1u) << "said once";
}

TEST_F(PaintAnimTest, EachCornerTellsHowTheSurfaceShines) {
    SceneObject& object = SceneObject::Make("Prize", {}, true);
    auto& effect = object.Add<UIColorizedEffect>();
    effect.ApplyMaterial({.Shininess = 0.5f, .Glossiness = 0.25f, .MidtoneBoost = 0.25f});
    VertexStream vertices;
    vertices.AddRectangle({0, 0, 1, 1}, {0, 0, 1, 1}, Color(1, 1, 1, 1));
    effect.ModifyMesh(vertices);
    EXPECT_EQ(vertices.Get(3).UV[2], Vec4(0.5f, 0.75f, 0, 0));
    EXPECT_EQ(vertices.Get(3).UV[3], Vec4(0, 0.25f, 0, 0));
    EXPECT_EQ(vertices.Get(3).UV[0].x, vertices.Get(2).UV[0].x) << "the rest is as it was";
}
