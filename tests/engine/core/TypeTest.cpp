#include <gtest/gtest.h>

#include "engine/core/Error.h"
#include "engine/core/TypeBuilder.h"

using namespace Engine;

namespace {

struct SavedBase {
    static void Describe(TypeBuilder<SavedBase>& type) { type.Json<&SavedBase::Runs>("run"); }
    int Runs = 0;
};
struct DerivedWithSameKey : SavedBase {
    static void Describe(TypeBuilder<DerivedWithSameKey>& type) { type.Base<SavedBase>().Json<&DerivedWithSameKey::Current>("run"); }
    int Current = 0;
};
struct Left : virtual SavedBase {
    static void Describe(TypeBuilder<Left>& type) { type.Base<SavedBase>(); }
};
struct Right : virtual SavedBase {
    static void Describe(TypeBuilder<Right>& type) { type.Base<SavedBase>(); }
};
struct LeftAndRight : Left, Right {
    static void Describe(TypeBuilder<LeftAndRight>& type) { type.Base<Left>().Base<Right>(); }
};

TEST(Type, RefusesTwoMembersWithTheSameSaveKey) {
    RegisterType<SavedBase>();
    EXPECT_THROW(RegisterType<DerivedWithSameKey>(), DuplicateKeyError);
}

TEST(Type, MayInheritASavedMemberInTwoWays) { EXPECT_NO_THROW(RegisterType<LeftAndRight>()); }

}  // namespace
