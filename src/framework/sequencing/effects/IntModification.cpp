#include "framework/sequencing/effects/IntModification.h"

#include "framework/data/Operator.h"

using namespace Engine;
using Orvik::Utils::MathHelper;

namespace Orvik::EffectSystem::IntModification {

void IntModificationAdd::Describe(TypeBuilder<IntModificationAdd>& type) {
    type.Base<AIntModification>().JsonName("IntModAdd").Field<&IntModificationAdd::Value>("Value").Json<&IntModificationAdd::Value>("V");
}
int IntModificationAdd::ApplyToValue(int toValue) const { return Utils::Operator::Add(toValue, Value); }

void IntModificationMultiply::Describe(TypeBuilder<IntModificationMultiply>& type) {
    type.Base<AIntModification>()
        .JsonName("IntModMult")
        .Field<&IntModificationMultiply::Value>("Value")
        .Field<&IntModificationMultiply::RoundingMode>("RoundingMode")
        .Json<&IntModificationMultiply::Value>("V")
        .Json<&IntModificationMultiply::RoundingMode>("RM");
}
int IntModificationMultiply::ApplyToValue(int toValue) const {
    const float product = Value * static_cast<float>(toValue);
    return MathHelper::RoundToInt(product, product < 0 ? MathHelper::RoundingMode::Ceil : MathHelper::RoundingMode::Floor);
}
int IntModificationMultiply::GetValueDiff(int baseValue) const {
    const float base = static_cast<float>(baseValue);
    return MathHelper::RoundToInt(Value * base - base, RoundingMode);
}

}  // namespace Orvik::EffectSystem::IntModification
