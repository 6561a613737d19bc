#include "framework/data/SerializableValues.h"

#include <functional>

#include "engine/core/Random.h"
#include "engine/json/JsonReader.h"
#include "engine/json/JsonTree.h"
#include "engine/json/JsonWriter.h"
#include "engine/motion/Animator.h"
#include "engine/scene/RectTransform.h"

using namespace Engine;

namespace Orvik::DataStructures {
namespace {

// `Vector` is a vector or quaternion type.
template <class Vector> std::uint32_t HashOf(const Vector& vector) {
    std::uint32_t hash = 0;
    for (int i = 0; i < vector.length(); ++i) hash = hash * 31 + static_cast<std::uint32_t>(std::hash<float>()(vector[i]));
    return hash;
}
template <class... Vectors> int CombinedHashOf(const Vectors&... vectors) {
    std::uint32_t combinedHash = 0;
    for (const std::uint32_t hash : {HashOf(vectors)...}) combinedHash = combinedHash * 397 ^ hash;
    return static_cast<int>(combinedHash);
}

}  // namespace

void Size::Describe(TypeBuilder<Size>& type) {
    type.Field<&Size::Width>("Width").Field<&Size::Height>("Height").Json<&Size::Width>("W").Json<&Size::Height>("H");
}

AnimatorParameter::AnimatorParameter(std::string_view name) : AnimatorHash(Animator::Hash(name)) {}
void WriteJson(JsonWriter& writer, const AnimatorParameter& parameter) { writer.Integer(parameter.AnimatorHash); }
void ReadJson(JsonReader& reader, AnimatorParameter& parameter) {
    if (reader.Peek().Kind == JsonKind::Text)
        parameter = AnimatorParameter(reader.Consume(JsonKind::Text).Text);
    else
        parameter.AnimatorHash = static_cast<int>(reader.Consume(JsonKind::Integer).Integer);
}

void TransformSnapshot::Describe(TypeBuilder<TransformSnapshot>& type) {
    type.Field<&TransformSnapshot::position>("position")
        .Field<&TransformSnapshot::rotation>("rotation")
        .Field<&TransformSnapshot::scale>("scale");
}
void TransformSnapshot::FromTransform(const Transform& transform) {
    position = transform.LocalPosition();
    rotation = transform.LocalRotation();
    scale = transform.LocalScale();
}
void TransformSnapshot::ApplyTo(Transform& transform) const {
    transform.SetLocalPosition(position);
    transform.SetLocalRotation(rotation);
    transform.SetLocalScale(scale);
}
int TransformSnapshot::GetHashCode() const { return CombinedHashOf(position, rotation, scale); }

void RectTransformSnapshot::Describe(TypeBuilder<RectTransformSnapshot>& type) {
    type.Field<&RectTransformSnapshot::_Position>("_Position")
        .Field<&RectTransformSnapshot::_SizeDelta>("_SizeDelta")
        .Field<&RectTransformSnapshot::_AnchorMin>("_AnchorMin")
        .Field<&RectTransformSnapshot::_AnchorMax>("_AnchorMax")
        .Field<&RectTransformSnapshot::_Pivot>("_Pivot")
        .Field<&RectTransformSnapshot::_Rotation>("_Rotation")
        .Field<&RectTransformSnapshot::_Scale>("_Scale");
}
void RectTransformSnapshot::FromRectTransform(const RectTransform& transform) {
    _Position = Vec3(transform.AnchoredPosition(), 0);
    _Rotation = transform.Rotation();
    _Scale = transform.LocalScale();
    _SizeDelta = transform.SizeDelta();
    _AnchorMin = transform.AnchorMin();
    _AnchorMax = transform.AnchorMax();
    _Pivot = transform.Pivot();
}
void RectTransformSnapshot::ApplyTo(RectTransform& transform) const {
    transform.SetAnchoredPosition(Vec2(_Position));
    transform.SetRotation(_Rotation);
    transform.SetLocalScale(_Scale);
    transform.SetSizeDelta(_SizeDelta);
    transform.SetAnchorMin(_AnchorMin);
    transform.SetAnchorMax(_AnchorMax);
    transform.SetPivot(_Pivot);
}
int RectTransformSnapshot::GetHashCode() const {
    return CombinedHashOf(_Position, _SizeDelta, _AnchorMin, _AnchorMax, _Pivot, _Rotation, _Scale);
}

namespace Amount {
void Amount::Describe(TypeBuilder<Amount>& type) {
    type.Field<&Amount::Type>("Type").Field<&Amount::AbsoluteValue>("AbsoluteValue").Field<&Amount::RelativeValue>("RelativeValue");
}
}  // namespace Amount

namespace MinMax {
void MinMaxPair::Describe(TypeBuilder<MinMaxPair>& type) { type.Field<&MinMaxPair::Min>("Min").Field<&MinMaxPair::Max>("Max"); }
float MinMaxPair::RandomValue() const { return GlobalRandom().Range(Min, Max); }
}  // namespace MinMax

}  // namespace Orvik::DataStructures

namespace Orvik::Utils {

std::string JsonUtils::PrettifyJsonString(std::string_view json) {
    const std::optional<JsonTree> tree = JsonTree::Parse(json);
    if (!tree || tree->Kind() == JsonKind::Text) return std::string(json);
    return tree->Text();
}

}  // namespace Orvik::Utils
