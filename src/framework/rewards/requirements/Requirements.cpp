#include "framework/rewards/requirements/Requirements.h"

#include <algorithm>
#include <cmath>

#include "engine/core/Error.h"
#include "framework/data/NumberText.h"

using namespace Engine;
using Orvik::Utils::FormatHelper;

namespace Orvik::Unlockables::Requirements {

void ARequirement::Describe(TypeBuilder<ARequirement>& type) { type.Field<&ARequirement::_unlocked>("_unlocked"); }
bool ARequirement::CheckUnlocked(bool /*deepCheck*/) {
    if (!_unlocked) _unlocked = IsMet();
    return _unlocked;
}

void ABoolRequirement::Describe(TypeBuilder<ABoolRequirement>& type) {
    type.Base<ARequirement>().Field<&ABoolRequirement::ActivationRule>("ActivationRule");
}
bool ABoolRequirement::IsMet() const {
    if (ActivationRule != BoolActivationRule::IsTrue && ActivationRule != BoolActivationRule::IsFalse)
        throw ArgumentRangeError("ActivationRule", static_cast<int>(ActivationRule));
    return SourceValue() == (ActivationRule == BoolActivationRule::IsTrue);
}

template <class T> void ANumberRequirement<T>::Describe(TypeBuilder<ANumberRequirement>& type) {
    type.template Name<T>("Orvik.Unlockables.Requirements.ANumberRequirement")
        .template Base<ARequirement>()
        .template Field<&ANumberRequirement::StartVal>("StartVal")
        .template Field<&ANumberRequirement::ActivationRule>("ActivationRule")
        .template Field<&ANumberRequirement::ActivationVal>("ActivationVal");
}
template <class T> bool ANumberRequirement<T>::IsMet() const {
    const T currentValue = CurrentValue();
    int comparison = 0;
    if (currentValue < ActivationVal) comparison = -1;
    if (currentValue > ActivationVal) comparison = 1;
    if constexpr (std::same_as<T, double>) {
        constexpr double tolerance = 0.001;
        const bool isAlmostEqual = std::abs(currentValue - ActivationVal) < tolerance;
        if (ActivationRule == ComparisonActivationRule::EqualsTo && isAlmostEqual) comparison = 0;
    }
    return Conditions::IsFulfilled(ActivationRule, comparison);
}
template <class T> float ANumberRequirement<T>::GetUnlockedRatio() const {
    if (Unlocked()) return 1;
    using FloatingPoint = std::conditional_t<std::same_as<T, double>, double, float>;
    const auto ratio = static_cast<float>(static_cast<FloatingPoint>(CurrentValue()) / static_cast<FloatingPoint>(ActivationVal));
    return std::isnan(ratio) ? 0 : std::clamp(ratio, 0.f, 1.f);
}
template class ANumberRequirement<int>;
template class ANumberRequirement<float>;
template class ANumberRequirement<double>;

std::string ADoubleRequirement::GetActivationDisplayValue() const { return FormatHelper::FormatLargeNumber(ActivationVal); }
std::string ADoubleRequirement::GetCurrentDisplayValue() const { return FormatHelper::FormatLargeNumber(CurrentValue()); }

}  // namespace Orvik::Unlockables::Requirements
