#include "framework/data/SerializableDictionary.h"

#include <gtest/gtest.h>

#include "engine/content/Content.h"
#include "engine/scene/SceneObject.h"
#include "framework/data/FieldWrappers.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Orvik::Utils;

namespace {

using Colors = SerializableDictionary<Ref<SceneObject>, int>;
class Palette : public DataAsset {
public:
    static void Describe(TypeBuilder<Palette>& type) {
        type.Base<DataAsset>().Field<&Palette::_Colors>("_Colors").Field<&Palette::_Size>("_Size").Field<&Palette::_Holder>("_Holder");
    }
    Colors _Colors;
    ToggleableField<float> _Size;
    SerializableInterfaceField<DataAsset> _Holder;
};

TEST(SerializableDictionary, IsStoredAsPairsAndUsesTheFirstPairOfEachKey) {
    TestWorld world;
    RegisterType<Palette>();
    const Ref<Palette> palette = Content::Load<Palette>("Data/Palette");
    ASSERT_TRUE(palette);
    EXPECT_TRUE(world.ConsumeWarnings().empty());
    const Ref<SceneObject> keyA = Content::Load<SceneObject>("Data/A"), keyB = Content::Load<SceneObject>("Data/B");
    Colors& colors = palette->_Colors;
    EXPECT_EQ(colors.Count(), 2);
    EXPECT_TRUE(colors.HasKeyCollision());
    EXPECT_EQ(colors.Pairs().size(), 4u);
    EXPECT_EQ(colors.Get(keyA), 1);
    EXPECT_EQ(colors.Get(keyB), 4);
    EXPECT_EQ(colors.Get(nullptr), 0);
    EXPECT_FALSE(ToNullable(palette->_Size));
    EXPECT_EQ(palette->_Size, 5.0f);
    EXPECT_EQ(palette->_Holder.Value(), palette.Get());

    Colors copy = colors;
    EXPECT_TRUE(copy.Remove(keyA));
    EXPECT_FALSE(copy.ContainsKey(keyA)) << "the second pair with the same key must stay ignored";
    copy.Set(keyB, 5);
    EXPECT_EQ(copy.Pairs().back().Value(), 5);

    DestroyNow(keyA);
    colors.ClearNullKeys();
    EXPECT_EQ(colors.Count(), 1);
    colors.Set(keyB, 7);
    EXPECT_EQ(colors.Pairs().size(), 1u);
    EXPECT_EQ(colors.Get(keyB), 7);
}

TEST(SerializableDictionary, UpdatesItsPairsAndReportsWrongKeys) {
    SerializableDictionary<std::string, int> map;
    for (int i = 0; i < 3; ++i) map.Add(std::string(1, static_cast<char>('a' + i)), i);
    auto shared = map.GetCopy();
    EXPECT_TRUE(map.Remove("a"));
    EXPECT_FALSE(map.Remove("a"));
    map.Set("c", 9);
    EXPECT_EQ(map.Pairs()[1].Value(), 9);
    EXPECT_EQ(shared.Get("c"), 9) << "GetCopy() returns a dictionary that shares its data";
    EXPECT_EQ(map.Values(), (std::vector<int>{1, 9}));
    using Pair = SerializableDictionary<std::string, int>::SerializableKeyValuePair;
    EXPECT_FALSE(map.Remove(Pair{"c", 2}));
    std::vector<Pair> pairs(3);
    EXPECT_THROW(map.CopyTo(pairs, 2), ArgumentError);
    map.CopyTo(pairs, 1);
    EXPECT_EQ(pairs[2].Key(), "c");
    const SerializableDictionary<std::string, int> separateCopy = map;
    map.Clear();
    EXPECT_EQ(separateCopy.Count(), 2);
    EXPECT_EQ(shared.Count(), 0);
    EXPECT_THROW(separateCopy.Get("x"), KeyNotFoundError);
    map.Add("x", 1);
    EXPECT_THROW(map.Add("x", 2), DuplicateKeyError);
}

}  // namespace
