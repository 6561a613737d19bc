#include <gtest/gtest.h>

#include "engine/core/Error.h"
#include "engine/core/TypeBuilder.h"

using namespace Engine;

namespace {

struct Saved {
    static void Describe(TypeBuilder<Saved>& type) { type.Json<&Saved::Runs>("run"); }
    int Runs = 0;
};
struct SavedTwice : Saved {
    static void Describe(TypeBuilder<SavedTwice>& type) { type.Base<Saved>().Json<&SavedTwice::Current>("run"); }
    int Current = 0;
};

TEST(Type, MembersThatAreSavedUnderOneKeyAreRefused) {
    RegisterType<Saved>();
    EXPECT_THROW(RegisterType<SavedTwice>(), DuplicateKeyError);
}

}  // namespace
