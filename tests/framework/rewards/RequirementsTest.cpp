#include "framework/rewards/requirements/Requirements.h"

#include <gtest/gtest.h>

#include "engine/core/Error.h"

using namespace Orvik::Unlockables;
using namespace Orvik::Unlockables::Requirements;
using enum Orvik::Conditions::ComparisonActivationRule;

namespace {

template <class TBase, class T> struct TestRequirement : TBase {  // compares a value that the test sets
    using TBase::TBase;
    T Source{};
    T SourceValue() const override { return Source; }
};
struct Kills : TestRequirement<AIntRequirement, int> {
    using TestRequirement::TestRequirement;
};
struct Width : TestRequirement<AFloatRequirement, float> {
    using TestRequirement::TestRequirement;
    std::string GetActivationDisplayValue() const override { return {}; }
    std::string GetCurrentDisplayValue() const override { return {}; }
};

}  // namespace

TEST(Requirements, StayUnlockedForEver) {
    Kills kills(GreaterOrEqualsTo, 5, 10);
    kills.Source = 14;
    EXPECT_FALSE(kills.CheckUnlocked());
    EXPECT_FLOAT_EQ(kills.GetUnlockedRatio(), 0.8f);
    EXPECT_EQ(kills.GetCurrentDisplayValue() + "/" + kills.GetActivationDisplayValue(), "4/5");
    kills.Source = 25;
    EXPECT_EQ(kills.GetCurrentDisplayValue(), "5") << "the displayed value must not exceed the required one";
    EXPECT_TRUE(kills.CheckUnlocked());
    kills.Source = 3;
    EXPECT_TRUE(kills.CheckUnlocked());
    EXPECT_EQ(kills.GetUnlockedRatio(), 1);
    EXPECT_EQ(Kills().GetUnlockedRatio(), 0) << "a requirement of zero must not divide by zero";
}

TEST(Requirements, CompareAccordingToTheirRule) {
    const auto isMet = [](auto requirement, auto source) {
        requirement.Source = source;
        return requirement.CheckUnlocked();
    };
    EXPECT_TRUE(isMet(Kills(LessThan, 3), 2));
    EXPECT_FALSE(isMet(Kills(GreaterThan, 3), 3));
    using Gold = TestRequirement<ADoubleRequirement, double>;
    EXPECT_TRUE(isMet(Gold(EqualsTo, 1.0), 1.0004));
    EXPECT_FALSE(isMet(Gold(EqualsTo, 1.0), 1.002));
    EXPECT_FALSE(isMet(Width(EqualsTo, 1.f), 1.0004f)) << "unlike doubles, floats are compared exactly";
    using Flag = TestRequirement<ABoolRequirement, bool>;
    EXPECT_TRUE(isMet(Flag(BoolActivationRule::IsFalse), false));
    EXPECT_FALSE(isMet(Flag(BoolActivationRule::IsTrue), false));
    EXPECT_THROW(isMet(Kills(static_cast<Orvik::Conditions::ComparisonActivationRule>(7)), 1), Engine::ArgumentRangeError);
}
