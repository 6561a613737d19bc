#include "framework/rewards/requirements/Requirements.h"

#include <gtest/gtest.h>

#include "engine/core/Error.h"

using namespace Orvik::Unlockables;
using namespace Orvik::Unlockables::Requirements;
using enum Orvik::Conditions::ComparisonActivationRule;

namespace {

template <class TBase, class T> struct Counted : TBase {
    using TBase::TBase;
    T Source{};
    T SourceValue() const override { return Source; }
};
struct Kills : Counted<AIntRequirement, int> {
    using Counted::Counted;
};
struct Width : Counted<AFloatRequirement, float> {
    using Counted::Counted;
    std::string GetActivationDisplayValue() const override { return {}; }
    std::string GetCurrentDisplayValue() const override { return {}; }
};

}  // namespace

TEST(Requirements, OpenOnceAndForAll) {
    Kills kills(GreaterOrEqualsTo, 5, 10);
    kills.Source = 14;
    EXPECT_FALSE(kills.CheckUnlocked());
    EXPECT_FLOAT_EQ(kills.GetUnlockedRatio(), 0.8f);
    EXPECT_EQ(kills.GetCurrentDisplayValue() + "/" + kills.GetActivationDisplayValue(), "4/5");
    kills.Source = 25;
    EXPECT_EQ(kills.GetCurrentDisplayValue(), "5") << "no more than is needed";
    EXPECT_TRUE(kills.CheckUnlocked());
    kills.Source = 3;
    EXPECT_TRUE(kills.CheckUnlocked());
    EXPECT_EQ(kills.GetUnlockedRatio(), 1);
    EXPECT_EQ(Kills().GetUnlockedRatio(), 0) << "nothing of nothing";
}

TEST(Requirements, CompareByTheirRule) {
    const auto isMet = [](auto requirement, auto source) {
        requirement.Source = source;
        return requirement.CheckUnlocked();
    };
    EXPECT_TRUE(isMet(Kills(LessThan, 3), 2));
    EXPECT_FALSE(isMet(Kills(GreaterThan, 3), 3));
    using Gold = Counted<ADoubleRequirement, double>;
    EXPECT_TRUE(isMet(Gold(EqualsTo, 1.0), 1.0004));
    EXPECT_FALSE(isMet(Gold(EqualsTo, 1.0), 1.002));
    EXPECT_FALSE(isMet(Width(EqualsTo, 1.f), 1.0004f)) << "exactly";
    using Flag = Counted<ABoolRequirement, bool>;
    EXPECT_TRUE(isMet(Flag(BoolActivationRule::IsFalse), false));
    EXPECT_FALSE(isMet(Flag(BoolActivationRule::IsTrue), false));
    EXPECT_THROW(isMet(Kills(static_cast<Orvik::Conditions::ComparisonActivationRule>(7)), 1), Engine::ArgumentRangeError);
}
