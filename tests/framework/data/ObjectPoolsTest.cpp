#include "framework/data/ObjectPools.h"

#include <gtest/gtest.h>

#include "engine/core/Error.h"
#include "engine/core/TypeBuilder.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "framework/data/Singleton.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Orvik::Utils;

namespace {

class Chest : public Singleton<Chest> {
public:
    static void Describe(TypeBuilder<Chest>& type) { type.Base<Singleton<Chest>>(); }
};

class Beacon : public Component {  // records its position when it wakes
public:
    static void Describe(TypeBuilder<Beacon>& type) { type.Base<Component>(); }
    Vec3 PositionOnWake{0};

protected:
    void OnWake() override { PositionOnWake = GetTransform().Position(); }
};

TEST(ObjectPools, ReuseTheObjectThatWasRecycledLast) {
    TestWorld world;
    SceneObject& original = SceneObject::Make("Coin");
    SceneObject& poolParent = SceneObject::Make("Shelf");
    ObjectPools pools;
    EXPECT_THROW(pools.CreatePool("coins", {}, 3, true), Engine::ArgumentNullError);
    PooledObjects* coins = pools.CreatePool("coins", &original, 3, true, &poolParent.GetTransform());
    ASSERT_TRUE(coins);
    EXPECT_FALSE(pools.CreatePool("coins", &original, 3, true));
    EXPECT_EQ(poolParent.GetTransform().ChildCount(), 3);

    SceneObject& first = coins->TakeOut();
    EXPECT_TRUE(first.IsActive());
    SceneObject& second = coins->TakeOut(Vec3(1, 2, 3));
    EXPECT_EQ(second.GetTransform().Position(), Vec3(1, 2, 3));
    coins->Recycle(first);
    coins->Recycle(first);
    EXPECT_FALSE(first.IsActive());
    EXPECT_EQ(&coins->TakeOut(Ref<Transform>()), &first) << "the object that was recycled last must be reused";
    EXPECT_NE(&coins->TakeOut(), &first) << "an object that was recycled twice must be reused only once";

    coins->RecycleToParentTransform = true;
    coins->Recycle(first);
    EXPECT_EQ(first.GetTransform().Parent(), &poolParent.GetTransform());
    DestroyNow(&first);
    EXPECT_TRUE(coins->TakeOut().IsActive()) << "a destroyed spare object must be skipped";

    SceneObject& light = SceneObject::Make("Light");
    light.Add<Beacon>();
    PooledObjects* lights = pools.CreatePool("lights", &light, 3, false);
    EXPECT_EQ(lights->TakeOut(Vec3(1, 2, 3)).Get<Beacon>()->PositionOnWake, Vec3(1, 2, 3));

    pools.DestroyPool("gems");
    pools.DestroyAllPools();
    EXPECT_FALSE(pools.GetPool("coins"));
    EXPECT_THROW(PooledObjects().TakeOut(), Engine::Error);
}

TEST(Singleton, HasOneInstanceUntilThatIsDestroyed) {
    TestWorld world;
    Chest* chest = Chest::GetInstance();
    ASSERT_TRUE(chest);
    EXPECT_EQ(chest->Name(), "(singleton) Chest");
    const Ref<Chest> second = &SceneObject::Make("Second").Add<Chest>();
    world.RunFrame();
    EXPECT_FALSE(second);
    EXPECT_EQ(Chest::GetInstance(), chest);
    chest->DestroyTemporarily();
    world.RunFrame();
    EXPECT_TRUE(Chest::GetInstance());
    DestroyNow(Chest::Instance());
    EXPECT_FALSE(Chest::GetInstance());
}

}  // namespace
