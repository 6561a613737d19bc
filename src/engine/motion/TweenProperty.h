#pragma once
#include "engine/core/Math.h"
#include "engine/motion/Tweens.h"
#include "engine/scene/Transform.h"

namespace Engine {
class ColorGradient;

enum class AxisConstraint { None, X, Y, Z };  // LookAt() ignores the distance along this axis
inline std::array<EnumName, 4> EnumNames(AxisConstraint) { return {{{"None", 0}, {"X", 1}, {"Y", 2}, {"Z", 3}}}; }

// A property that tweens can change, defined by its getter and setter:
//
//     constexpr TweenProperty Volume = PropertyOf<&AudioSource::Volume, &AudioSource::SetVolume>;
//     Volume.To(source, TweenValue(0.f), 2);
//
// `target` is the object that has the property. For a property of Transform, any component of the same SceneObject works, too. If
// `roundsToIntegers` is true, the value is rounded to whole numbers, except at the start and the end. By() rounds the change, not the
// value.
struct TweenProperty {
    TweenValue (*ReadAllNumbers)(Object& target);
    void (*WriteAllNumbers)(Object& target, const TweenValue& value);
    TweenValue::Kind Kind = TweenValue::Kind::Numbers;
    int Axis = -1;  // index of the one number that tweens change, such as y or alpha; -1 if they change all numbers

    constexpr TweenProperty operator[](int axis) const { return {ReadAllNumbers, WriteAllNumbers, Kind, axis}; }
    TweenValue Get(Object& target) const;
    void Set(Object& target, const TweenValue& value) const;

    Tween To(Object& target, const TweenValue& end, float duration, bool roundsToIntegers = false) const;
    // By() and BlendTo() add the change since the previous update. Several such tweens can animate the same property at once.
    Tween By(Object& target, const TweenValue& amount, float duration, bool roundsToIntegers = false) const;
    Tween BlendTo(Object& target, const TweenValue& end, float duration) const;
    Tween Punch(Object& target, Vec3 punch, float duration, int vibrato = 10, float elasticity = 1, bool roundsToIntegers = false) const;
    Tween Shake(Object& target, Vec3 strength, float duration, int vibrato = 10, float randomness = 90, bool fadeOut = true,
                bool roundsToIntegers = false) const;

    Tween Jump(Object& target, Vec3 end, float height, int jumps, float duration, bool roundsToIntegers = false) const;  // for positions
    Tween FollowGradient(Object& target, const ColorGradient& gradient, float duration) const;                           // for colours

    // The functions below are for rotations.
    Tween RotateTo(Object& target, Vec3 euler, float duration, RotateMode mode = RotateMode::ShortestWay) const;
    // Like By(), RotateBy() adds the change since the previous update, so other changes of the rotation are kept.
    Tween RotateBy(Object& target, Vec3 euler, float duration, RotateMode mode, bool aboutLocalAxes) const;
    Tween PunchAngles(Object& target, Vec3 punch, float duration, int vibrato = 10, float elasticity = 1) const;
    Tween ShakeAngles(Object& target, Vec3 strength, float duration, int vibrato = 10, float randomness = 90, bool fadeOut = true) const;
    // Turns the target until it faces the point. The target may move while it turns.
    Tween LookAt(Object& target, Vec3 point, AxisConstraint constraint, Vec3 up, float duration) const;
};

template <class T, class V> T* OwnerOfGetter(V (T::*)() const);
template <auto Getter, auto Setter> struct PropertyAccess {
    using T = std::remove_pointer_t<decltype(OwnerOfGetter(Getter))>;
    using Value = std::decay_t<std::invoke_result_t<decltype(Getter), const T&>>;
    static T& In(Object& target) {
        if constexpr (std::is_same_v<T, Transform>)
            return static_cast<Component&>(target).GetTransform();
        else
            return static_cast<T&>(target);
    }
    static TweenValue Read(Object& target) { return TweenValue((In(target).*Getter)()); }
    static void Write(Object& target, const TweenValue& value) { (In(target).*Setter)(value.template As<Value>()); }
};
template <auto Getter, auto Setter>
inline constexpr TweenProperty PropertyOf{&PropertyAccess<Getter, Setter>::Read, &PropertyAccess<Getter, Setter>::Write,
                                          TweenValue::KindOf<typename PropertyAccess<Getter, Setter>::Value>()};

}  // namespace Engine
