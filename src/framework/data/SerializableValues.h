#pragma once
#include <array>
#include <string>
#include <string_view>

#include "engine/core/Math.h"
#include "engine/core/Type.h"

namespace Engine {
class RectTransform;
class Transform;
}  // namespace Engine

// Small serializable values.
namespace Orvik::DataStructures {

struct Size {
    static void Describe(Engine::TypeBuilder<Size>& type);
    int Width = 0, Height = 0;
    int Length() const { return Width * Height; }
    bool Contains(int x, int y) const { return x >= 0 && x < Width && y >= 0 && y < Height; }
    std::string ToText() const { return "(" + std::to_string(Width) + ", " + std::to_string(Height) + ")"; }
    int GetHashCode() const { return Width ^ Height; }
    bool operator==(const Size&) const = default;
};

// The hash of an animator parameter's name. JSON files can contain the hash or the name itself.
struct AnimatorParameter {
    AnimatorParameter() = default;
    explicit AnimatorParameter(std::string_view name);
    operator int() const { return AnimatorHash; }
    int AnimatorHash = 0;
};
void WriteJson(Engine::JsonWriter& writer, const AnimatorParameter& parameter);
void ReadJson(Engine::JsonReader& reader, AnimatorParameter& parameter);

struct TransformSnapshot {
    static void Describe(Engine::TypeBuilder<TransformSnapshot>& type);
    TransformSnapshot() = default;
    TransformSnapshot(Engine::Vec3 position, Engine::Quat rotation, Engine::Vec3 scale)
        : position(position), rotation(rotation), scale(scale) {}
    explicit TransformSnapshot(const Engine::Transform& transform) { FromTransform(transform); }
    void FromTransform(const Engine::Transform& transform);
    void ApplyTo(Engine::Transform& transform) const;
    int GetHashCode() const;
    bool operator==(const TransformSnapshot&) const = default;
    Engine::Vec3 position{0};
    Engine::Quat rotation{1, 0, 0, 0};
    Engine::Vec3 scale{1};
};

struct RectTransformSnapshot {
    static void Describe(Engine::TypeBuilder<RectTransformSnapshot>& type);
    RectTransformSnapshot() = default;
    RectTransformSnapshot(Engine::Vec3 position, Engine::Quat rotation, Engine::Vec3 scale, Engine::Vec2 sizeDelta,
                          Engine::Vec2 anchorMin = Engine::Vec2(1), Engine::Vec2 anchorMax = Engine::Vec2(1),
                          Engine::Vec2 pivot = Engine::Vec2(1))
        : _Position(position),
          _SizeDelta(sizeDelta),
          _AnchorMin(anchorMin),
          _AnchorMax(anchorMax),
          _Pivot(pivot),
          _Rotation(rotation),
          _Scale(scale) {}
    explicit RectTransformSnapshot(const Engine::RectTransform& transform) { FromRectTransform(transform); }
    void FromRectTransform(const Engine::RectTransform& transform);
    void ApplyTo(Engine::RectTransform& transform) const;
    int GetHashCode() const;
    bool operator==(const RectTransformSnapshot&) const = default;
    Engine::Vec3 _Position{0};
    Engine::Vec2 _SizeDelta{0}, _AnchorMin{0}, _AnchorMax{0}, _Pivot{0};
    Engine::Quat _Rotation{1, 0, 0, 0};
    Engine::Vec3 _Scale{1};
};

}  // namespace Orvik::DataStructures

namespace Orvik::Utils {

struct JsonUtils {
    static std::string PrettifyJsonString(std::string_view json);  // adds line breaks and indentation; returns invalid JSON unchanged
};

}  // namespace Orvik::Utils

namespace Orvik::DataStructures::Amount {

enum class AmountType : int { Absolute = 0, Relative = 1 };
inline std::array<Engine::EnumName, 2> EnumNames(AmountType) { return {{{"Absolute", 0}, {"Relative", 1}}}; }

struct Amount {
    static void Describe(Engine::TypeBuilder<Amount>& type);
    Amount() = default;
    Amount(AmountType type, float value) : Type(type) { SetValue(value); }
    float Value() const { return Type == AmountType::Absolute ? AbsoluteValue : RelativeValue; }
    void SetValue(float value) {
        if (Type == AmountType::Absolute)
            AbsoluteValue = value;
        else
            RelativeValue = value;
    }
    AmountType Type = AmountType::Absolute;
    float AbsoluteValue = 0, RelativeValue = 0;
};

}  // namespace Orvik::DataStructures::Amount

namespace Orvik::DataStructures::MinMax {

struct MinMaxPair {
    static void Describe(Engine::TypeBuilder<MinMaxPair>& type);
    // Clamp() and Limit() only differ if Min > Max: Clamp() compares with Min first, Limit() with Max.
    float Clamp(float value) const {
        if (value < Min) return Min;
        return value > Max ? Max : value;
    }
    float Limit(float value) const {
        if (value > Max) return Max;
        return value < Min ? Min : value;
    }
    float RandomValue() const;  // from Min to Max; may return Min or Max
    float Length() const { return Max - Min; }
    float Min = 0, Max = 0;
};

}  // namespace Orvik::DataStructures::MinMax
