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

TEST(BatcherTest, MergesSectionBySectionWhatStandsStill) {
    TestWorld world;
    SceneObject::Make("Game").Add<Kelmar::KelmarGame>();
    SceneObject& level = SceneObject::Make("Level");
    std::vector<Kelmar::Batcher::Switcher> switchers;
    std::vector<MeshRenderer*> still, moving;
    const auto addPiece = [&](SceneObject& section, ShadowCasting casting) {
        SceneObject& piece = SceneObject::Make("Piece", &section.GetTransform());
        switchers.push_back(&piece.Add<GameWorldTemplateSwitcher>());
        SceneObject& look = SceneObject::Make("Look", &piece.GetTransform());
        look.Add<MeshHolder>().SetMesh(Content::Load<Mesh>("Meshes/Girder"));
        auto& renderer = look.Add<MeshRenderer>();
        renderer.SetMaterial(Content::Load<Material>("Materials/Scenery"));
        renderer.SetShadowMode(casting);
        return &renderer;
    };
    for (const char* name : {"First", "Second"}) {
        SceneObject& section = SceneObject::Make(name, &level.GetTransform());
        section.Add<Kelmar::Section::SectionController>();
        still.push_back(addPiece(section, ShadowCasting::Off));
        still.push_back(addPiece(section, ShadowCasting::On));
        moving.push_back(addPiece(section, ShadowCasting::Off));
        moving.back()->GetSceneObject().Add<ClipAnimation>();
    }

    Kelmar::Batcher::Batch(switchers, level);
    EXPECT_TRUE(still.front()->IsEnabled()) << "the switchers have not placed their looks yet";
    world.RunFor(0.2);
    for (const MeshRenderer* renderer : still) EXPECT_FALSE(renderer->IsEnabled());
    for (const MeshRenderer* renderer : moving) EXPECT_TRUE(renderer->IsEnabled());

    std::vector<MeshMerger*> mergers;
    Scenes::FindAll(mergers);
    EXPECT_EQ(mergers.size(), 4u) << "one for each section and kind of shadow";
    for (const MeshMerger* merger : mergers) {
        const auto* merged = merger->GetTransform().Child(0).Get<MeshRenderer>();
        EXPECT_EQ(merged->ShadowMode(), merger->RendererSettings.CastShadows);
    }
}
