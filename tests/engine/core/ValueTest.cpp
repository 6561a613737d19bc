#include "engine/core/Value.h"

#include <gtest/gtest.h>

#include "engine/core/Type.h"
#include "engine/scene/SceneObject.h"
#include "tests/support/TestWorld.h"

using namespace Engine;

namespace {

struct Context : virtual AnyObject {
    int Number = 5;
};
struct RicherContext : Context {};
struct Plain {
    int Number = 6;
};
enum class Side { Left, Right };

TEST(Value, IsExactForPlainValues) {
    const Value whole(3), text("3"), real(3.0f);
    EXPECT_EQ(whole.Get<int>(), 3);
    EXPECT_EQ(whole.As<float>(), nullptr);
    EXPECT_EQ(text.As<int>(), nullptr);
    EXPECT_EQ(text.As<bool>(), nullptr);
    EXPECT_EQ(text.Get<std::string>(), "3");
    EXPECT_EQ(real.Get<double>(7), 7);
    EXPECT_EQ(Value(Side::Right).Get<Side>(), Side::Right);
    EXPECT_EQ(Value(Plain{}).Get<Plain>().Number, 6);
    EXPECT_EQ(Value(std::vector<int>{1, 2}).As<std::vector<int>>()->size(), 2u);
    EXPECT_TRUE(Value().IsNull());
}

TEST(Value, KnowsInheritanceOfSharedAndEngineObjects) {
    const Value shared(std::make_shared<RicherContext>());
    ASSERT_NE(shared.As<Context>(), nullptr);
    EXPECT_EQ(shared.AsShared<Context>()->Number, 5);
    EXPECT_EQ(shared.As<Plain>(), nullptr);

    TestWorld world;
    SceneObject& object = SceneObject::Make("Hero");
    const Value reference(&object);
    EXPECT_EQ(reference.As<SceneObject>(), &object);
    EXPECT_EQ(reference.As<Component>(), nullptr);
    DestroyNow(&object);
    EXPECT_TRUE(reference.IsNull());
}

}  // namespace
