#include <gtest/gtest.h>

#include "engine/content/Content.h"
#include "engine/motion/ClipAnimation.h"
#include "engine/render/MeshHolder.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "framework/core/game/KelmarGame.h"
#include "game/flow/levels/SectionController.h"
#include "game/flow/worlds/Batcher.h"
#include "game/flow/worlds/GameWorldElementSwitchers.h"
#include "tests/support/TestWorld.h"
#include "visuals/render/MeshMerger.h"

using namespace Engine;
using Kelmar::Definitions::World::Skin::GameWorldTemplateSwitcher;
using Orvik::Render::MeshMerge::MeshMerger;

TEST(BatcherTest, MergesStaticMeshesOfEachSection) {
    TestWorld world;
    SceneObject::Make("Game").Add<Kelmar::KelmarGame>();
    SceneObject& level = SceneObject::Make("Level");
    std::vector<Kelmar::Batcher::Switcher> switchers;
    std::vector<MeshRenderer*> staticRenderers, animatedRenderers;
    const auto addRenderer = [&](SceneObject& section, ShadowCasting shadowCasting) {
        SceneObject& element = SceneObject::Make("Piece", &section.GetTransform());
        switchers.push_back(&element.Add<GameWorldTemplateSwitcher>());
        SceneObject& girder = SceneObject::Make("Look", &element.GetTransform());
        girder.Add<MeshHolder>().SetMesh(Content::Load<Mesh>("Meshes/Girder"));
        auto& renderer = girder.Add<MeshRenderer>();
        renderer.SetMaterial(Content::Load<Material>("Materials/Scenery"));
        renderer.SetShadowMode(shadowCasting);
        return &renderer;
    };
    for (const char* name : {"First", "Second"}) {
        SceneObject& section = SceneObject::Make(name, &level.GetTransform());
        section.Add<Kelmar::Section::SectionController>();
        staticRenderers.push_back(addRenderer(section, ShadowCasting::Off));
        staticRenderers.push_back(addRenderer(section, ShadowCasting::On));
        animatedRenderers.push_back(addRenderer(section, ShadowCasting::Off));
        animatedRenderers.back()->GetSceneObject().Add<ClipAnimation>();
    }

    Kelmar::Batcher::Batch(switchers, level);
    EXPECT_TRUE(staticRenderers.front()->IsEnabled()) << "nothing is merged before the switchers have placed their templates";
    world.RunFor(0.2);
    for (const MeshRenderer* renderer : staticRenderers) EXPECT_FALSE(renderer->IsEnabled());
    for (const MeshRenderer* renderer : animatedRenderers) EXPECT_TRUE(renderer->IsEnabled());

    std::vector<MeshMerger*> mergers;
    Scenes::FindAll(mergers);
    EXPECT_EQ(mergers.size(), 4u) << "one for each section and shadow mode";
    for (const MeshMerger* merger : mergers) {
        const auto* merged = merger->GetTransform().Child(0).Get<MeshRenderer>();
        EXPECT_EQ(merged->ShadowMode(), merger->RendererSettings.CastShadows);
    }
}
