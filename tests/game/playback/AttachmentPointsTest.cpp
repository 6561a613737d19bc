#include "game/playback/characters/AttachmentPointsMapping.h"

#include <gtest/gtest.h>

#include "engine/content/Content.h"
#include "engine/render/SkinnedRenderer.h"
#include "engine/scene/Instantiate.h"
#include "tests/support/AuthoredField.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Kelmar;

// A skinned part has its own skeleton. When a character wears the part, its renderer uses the character's bones with the same names
// instead.
TEST(AttachmentPointsTest, SkinnedPartsUseTheBonesOfTheirWearer) {
    TestWorld world(TestWorld::Content::Shipped);
    SceneObject& wearer = SceneObject::Make("Wearer");
    SceneObject& body = *Instantiate(Content::Load<SceneObject>("Bodies/Hostage"), &wearer.GetTransform());
    auto& mapping = wearer.Add<AttachmentPointsMapping>();
    SetField(mapping, "rootReferenceMesh", Ref<SkinnedRenderer>(body.Get<SkinnedRenderer>()));

    SceneObject& part = *Instantiate(Content::Load<SceneObject>("Bodies/Enemy"), &wearer.GetTransform());
    auto& renderer = *part.Get<SkinnedRenderer>();
    const Ref<Transform> oldHips = &part.GetTransform().Child(0);
    renderer.SetRootBone(oldHips);
    oldHips->Child(0).SetName("Tail");
    mapping.AttachSkinnedRendererToBones(renderer);
    EXPECT_EQ(renderer.RootBone().Get(), &body.GetTransform().Child(0));
    EXPECT_EQ(renderer.Bones()[0].Get(), &body.GetTransform().Child(0));
    world.RunFrame();
    EXPECT_FALSE(oldHips);
    EXPECT_FALSE(renderer.Bones()[1]) << "the wearer has no bone of this name";
}
