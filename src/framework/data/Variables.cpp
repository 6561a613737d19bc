#include "framework/data/Variables.h"

#include "engine/core/Math.h"
#include "engine/core/Random.h"
#include "engine/scene/SceneObject.h"

using namespace Engine;

namespace Orvik::DataStructures::Variables {

std::string TextOf(const Engine::Value& value, std::string_view format) {
    if (const bool* flag = value.As<bool>()) return *flag ? "True" : "False";
    if (const int* number = value.As<int>()) return Text::FormatNumber(std::int64_t(*number), format);
    if (const auto* number = value.As<std::int64_t>()) return Text::FormatNumber(*number, format);
    if (const float* number = value.As<float>()) return Text::FormatNumber(*number, format);
    if (const double* number = value.As<double>()) return Text::FormatNumber(*number, format);
    return value.Get<std::string>();
}
std::string TextOf(Vec2 vector) { return Text::Format("({0:0.00}, {1:0.00})", {vector.x, vector.y}); }
std::string TextOf(Vec3 vector) { return Text::Format("({0:0.00}, {1:0.00}, {2:0.00})", {vector.x, vector.y, vector.z}); }

float FloatRange::LinearEvaluateFor(float t) const { return LowerLimit + (UpperLimit - LowerLimit) * Math::Clamp(t, 0.0f, 1.0f); }
float FloatRange::GetRangeRatio(float value) const { return Math::Clamp((value - LowerLimit) / (UpperLimit - LowerLimit), 0.0f, 1.0f); }
float FloatRange::RandomValueWithinRange() const { return GlobalRandom().Range(LowerLimit, UpperLimit); }
std::string FloatRange::ToText() const { return Text::Format("[L: {0} ] [U: {1} ]", {LowerLimit, UpperLimit}); }

void AVariable::Describe(TypeBuilder<AVariable>& type) { type.Base<DataAsset>(); }
void AConstant::Describe(TypeBuilder<AConstant>& type) { type.Base<DataAsset>(); }
void FloatRange::Describe(TypeBuilder<FloatRange>& type) {
    type.Field<&FloatRange::LowerLimit>("LowerLimit").Field<&FloatRange::UpperLimit>("UpperLimit");
}
void BoolVariable::Describe(TypeBuilder<BoolVariable>& type) { type.Base<AVariableOf<bool>>(); }
void IntVariable::Describe(TypeBuilder<IntVariable>& type) { type.Base<AVariableOf<int>>(); }
void FloatVariable::Describe(TypeBuilder<FloatVariable>& type) { type.Base<AVariableOf<float>>(); }
void DoubleVariable::Describe(TypeBuilder<DoubleVariable>& type) { type.Base<AVariableOf<double>>(); }
void StringVariable::Describe(TypeBuilder<StringVariable>& type) { type.Base<AVariableOf<std::string>>(); }
void Vector2Variable::Describe(TypeBuilder<Vector2Variable>& type) { type.Base<AVariableOf<Vec2>>(); }
void Vector3Variable::Describe(TypeBuilder<Vector3Variable>& type) { type.Base<AVariableOf<Vec3>>(); }
void FloatRangeVariable::Describe(TypeBuilder<FloatRangeVariable>& type) { type.Base<AVariableOf<FloatRange>>(); }
void TemplateReference::Describe(TypeBuilder<TemplateReference>& type) { type.Base<AConstantOf<Ref<SceneObject>>>(); }

}  // namespace Orvik::DataStructures::Variables
