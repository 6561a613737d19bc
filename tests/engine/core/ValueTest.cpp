#include "engine/core/Value.h"

#include <gtest/gtest.h>

#include "engine/core/Type.h"
#include "engine/scene/SceneObject.h"
#include "tests/support/TestWorld.h"

using namespace Engine;

namespace {

struct Base : virtual AnyObject {
    int Number = 5;
};
struct Derived : Base {};
struct Plain {
    int Number = 6;
};
enum class Side { Left, Right };

TEST(Value, PlainValuesAreNotConvertedToOtherTypes) {
    const Value integer(3), text("3"), decimal(3.0f);
    EXPECT_EQ(integer.Get<int>(), 3);
    EXPECT_EQ(integer.As<float>(), nullptr);
    EXPECT_EQ(text.As<int>(), nullptr);
    EXPECT_EQ(text.As<bool>(), nullptr);
    EXPECT_EQ(text.Get<std::string>(), "3");
    const double defaultValue = 7;
    EXPECT_EQ(decimal.Get<double>(defaultValue), defaultValue);
    EXPECT_EQ(Value(Side::Right).Get<Side>(), Side::Right);
    EXPECT_EQ(Value(Plain{}).Get<Plain>().Number, 6);
    EXPECT_EQ(Value(std::vector<int>{1, 2}).As<std::vector<int>>()->size(), 2u);
    EXPECT_TRUE(Value().IsNull());
}

TEST(Value, ObjectsCanBeReadAsTheirBaseClass) {
    const Value shared(std::make_shared<Derived>());
    ASSERT_NE(shared.As<Base>(), nullptr);
    EXPECT_EQ(shared.AsShared<Base>()->Number, 5);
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
