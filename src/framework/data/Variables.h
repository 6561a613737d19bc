#pragma once
#include <string>
#include <type_traits>

#include "engine/content/DataAsset.h"
#include "engine/core/Callback.h"
#include "engine/core/Error.h"
#include "engine/core/MathTypes.h"
#include "engine/core/Text.h"
#include "engine/core/TypeBuilder.h"
#include "engine/core/Value.h"
#include "framework/data/Equality.h"

namespace Engine {
class SceneObject;
}

namespace Orvik::DataStructures::Variables {

// An asset with a value that components share. The value is not saved. When the asset is loaded, the value is set to the initial value from
// the content.
class AVariable : public Engine::DataAsset {
public:
    static void Describe(Engine::TypeBuilder<AVariable>& type);
    Engine::CallbackList<AVariable*> OnChanged;  // called after the listeners of AVariableOf::OnValueChangedEvent

    void ForceUpdate() { DispatchChangeEvent(); }  // notifies the listeners even if the value has not changed
    virtual void SetValue(const Engine::Value& value) = 0;
    virtual Engine::Value GetValue() const = 0;
    virtual std::string ToText() const = 0;
    virtual std::string ToText(std::string_view /*format*/) const { return ToText(); }

protected:
    virtual void DispatchChangeEvent() { OnChanged(this); }
};

std::string TextOf(const Engine::Value& value, std::string_view format);  // for bools, numbers and strings
std::string TextOf(Engine::Vec2 vector);
std::string TextOf(Engine::Vec3 vector);

template <class T> class AVariableOf : public AVariable {
public:
    using OnValueChangedDelegate = Engine::Callback<void(AVariableOf*, const T&)>;  // the second argument is the previous value

    static void Describe(Engine::TypeBuilder<AVariableOf>& type) {
        type.template Name<T>("Orvik.DataStructures.Variables.AVariable")
            .template Base<AVariable>()
            .template Field<&AVariableOf::_initialValue>("_initialValue");
    }

    Engine::CallbackList<AVariableOf*, const T&> OnValueChangedEvent;

    const T& InitialValue() const { return _initialValue; }
    void SetInitialValue(T value) { _initialValue = std::move(value); }
    const T& Value() const { return _value; }
    void SetValue(T value) {
        if (IsSame(value, _value)) return;
        const T oldValue = std::move(_value);
        _value = std::move(value);
        DispatchChangeEvent(oldValue);
    }
    operator const T&() const { return _value; }

    void SetValue(const Engine::Value& value) override {
        if constexpr (Engine::RefTraits<T>::value) {
            using Target = typename Engine::RefTraits<T>::Target;
            const Target* target = value.As<Target>();
            if (!target && !value.IsNull())
                throw Engine::InvalidCastError("the value has the wrong type for the variable '" + Name() + "'");
            SetValue(T(const_cast<Target*>(target)));
        } else {
            if (value.IsNull() && std::is_same_v<T, std::string>) {
                SetValue(T());
                return;
            }
            if (value.IsNull()) throw Engine::NullReferenceError("the value of the variable '" + Name() + "' cannot be null");
            const T* typedValue = value.As<T>();
            if (!typedValue) throw Engine::InvalidCastError("the value has the wrong type for the variable '" + Name() + "'");
            SetValue(T(*typedValue));
        }
    }
    Engine::Value GetValue() const override { return Engine::Value(_value); }

    // Calls the callback immediately and after each change. A callback that is registered already is not added again.
    void RegisterAutoUpdate(const OnValueChangedDelegate& callback) {
        OnValueChangedEvent.Remove(callback);
        OnValueChangedEvent.Add(callback);
        callback(this, _value);
    }
    void UnregisterAutoUpdate(const OnValueChangedDelegate& callback) { OnValueChangedEvent.Remove(callback); }

    using AVariable::ToText;
    std::string ToText() const override {
        if constexpr (Engine::RefTraits<T>::value)
            return _value ? _value->Name() : std::string();
        else if constexpr (requires { TextOf(_value); } && !std::is_constructible_v<Engine::TextArgument, T>)
            return TextOf(_value);
        else if constexpr (requires { _value.ToText(); })
            return _value.ToText();
        else
            return TextOf(Engine::Value(_value), "");
    }

protected:
    void OnWake() override { _value = _initialValue; }
    void DispatchChangeEvent() override { DispatchChangeEvent(T(_value)); }
    virtual void DispatchChangeEvent(const T& oldValue) {
        OnValueChangedEvent(this, oldValue);
        AVariable::DispatchChangeEvent();
    }

private:
    T _initialValue{}, _value{};
};

struct FloatRange {
    static void Describe(Engine::TypeBuilder<FloatRange>& type);
    FloatRange() = default;
    FloatRange(float lowerLimit, float upperLimit) : LowerLimit(lowerLimit), UpperLimit(upperLimit) {}
    float LinearEvaluateFor(float t) const;  // interpolates between the limits; clamps t to 0..1
    float GetRangeRatio(float value) const;  // 0 at the lower limit, 1 at the upper limit, clamped; NaN if both limits equal the value
    float RandomValueWithinRange() const;
    float GetMidPoint() const { return (LowerLimit + UpperLimit) * 0.5f; }
    float ClampValueToRange(float value) const {
        if (value < LowerLimit) return LowerLimit;
        return value > UpperLimit ? UpperLimit : value;
    }
    FloatRange WithLower(float lower) const { return {lower, UpperLimit}; }
    FloatRange WithUpper(float upper) const { return {LowerLimit, upper}; }
    FloatRange WithLowerPlus(float addition) const { return {LowerLimit + addition, UpperLimit}; }
    FloatRange WithUpperPlus(float addition) const { return {LowerLimit, UpperLimit + addition}; }
    FloatRange WithLowerUpper(float lower, float upper) const { return {lower, upper}; }
    std::string ToText() const;
    bool operator==(const FloatRange& other) const { return IsSame(LowerLimit, other.LowerLimit) && IsSame(UpperLimit, other.UpperLimit); }
    float LowerLimit = 0, UpperLimit = 0;
};

class BoolVariable : public AVariableOf<bool> {
public:
    static void Describe(Engine::TypeBuilder<BoolVariable>& type);
};
class IntVariable : public AVariableOf<int> {
public:
    static void Describe(Engine::TypeBuilder<IntVariable>& type);
    using AVariableOf::ToText;
    std::string ToText(std::string_view format) const override { return TextOf(Value(), format); }
};
class FloatVariable : public AVariableOf<float> {
public:
    static void Describe(Engine::TypeBuilder<FloatVariable>& type);
    std::string ToText() const override { return ToText("0.00"); }
    std::string ToText(std::string_view format) const override { return TextOf(Value(), format); }
};
class DoubleVariable : public AVariableOf<double> {
public:
    static void Describe(Engine::TypeBuilder<DoubleVariable>& type);
    std::string ToText() const override { return ToText("0.00"); }
    std::string ToText(std::string_view format) const override { return TextOf(Value(), format); }
};
class StringVariable : public AVariableOf<std::string> {
public:
    static void Describe(Engine::TypeBuilder<StringVariable>& type);
};
class Vector2Variable : public AVariableOf<Engine::Vec2> {
public:
    static void Describe(Engine::TypeBuilder<Vector2Variable>& type);
};
class Vector3Variable : public AVariableOf<Engine::Vec3> {
public:
    static void Describe(Engine::TypeBuilder<Vector3Variable>& type);
};
class FloatRangeVariable : public AVariableOf<FloatRange> {
public:
    static void Describe(Engine::TypeBuilder<FloatRangeVariable>& type);
};

// An asset whose value is set in its content file and cannot be changed by code.
class AConstant : public Engine::DataAsset {
public:
    static void Describe(Engine::TypeBuilder<AConstant>& type);
};
template <class T> class AConstantOf : public AConstant {
public:
    static void Describe(Engine::TypeBuilder<AConstantOf>& type) {
        type.template Name<T>("Orvik.DataStructures.Variables.AConstant")
            .template Base<AConstant>()
            .template Field<&AConstantOf::_value>("_value");
    }
    const T& Value() const { return _value; }
    operator const T&() const { return _value; }

private:
    T _value{};
};
class TemplateReference : public AConstantOf<Engine::Ref<Engine::SceneObject>> {
public:
    static void Describe(Engine::TypeBuilder<TemplateReference>& type);
};

}  // namespace Orvik::DataStructures::Variables
