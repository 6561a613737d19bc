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
    const T progress = CurrentValue();
    int comparison = 0;
    if (progress < ActivationVal) comparison = -1;
    if (progress > ActivationVal) comparison = 1;
    if constexpr (std::same_as<T, double>) {
        const bool isAlmostEqual = std::abs(progress - ActivationVal) < 0.001;
        if (ActivationRule == ComparisonActivationRule::EqualsTo && isAlmostEqual) comparison = 0;
    }
    return Conditions::IsFulfilled(ActivationRule, comparison);
}
template <class T> float ANumberRequirement<T>::GetUnlockedRatio() const {
    if (Unlocked()) return 1;
    using Real = std::conditional_t<std::same_as<T, double>, double, float>;
    const auto ratio = static_cast<float>(static_cast<Real>(CurrentValue()) / static_cast<Real>(ActivationVal));
    return std::isnan(ratio) ? 0 : std::clamp(ratio, 0.f, 1.f);
}
template class ANumberRequirement<int>;
template class ANumberRequirement<float>;
template class ANumberRequirement<double>;

std::string ADoubleRequirement::GetActivationDisplayValue() const { return FormatHelper::FormatLargeNumber(ActivationVal); }
std::string ADoubleRequirement::GetCurrentDisplayValue() const { return FormatHelper::FormatLargeNumber(CurrentValue()); }

}  // namespace Orvik::Unlockables::Requirements
