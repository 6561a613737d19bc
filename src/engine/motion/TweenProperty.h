#pragma once
#include "engine/core/Math.h"
#include "engine/motion/Tweens.h"
#include "engine/scene/Transform.h"

namespace Engine {
class ColorGradient;

enum class AxisConstraint { None, X, Y, Z };  // LookAt() ignores the direction along this axis
inline std::array<EnumName, 4> EnumNames(AxisConstraint) { return {{{"None", 0}, {"X", 1}, {"Y", 2}, {"Z", 3}}}; }

// A property of an object that tweens can change, defined by its getter and setter:
//
//     constexpr TweenProperty Volume = PropertyOf<&AudioSource::Volume, &AudioSource::SetVolume>;
//     Volume.To(source, TweenValue(0.f), 2);
//
// The target is the object with that property; for properties of Transform, any component of the same SceneObject. With `snaps`, the value
// is rounded to whole numbers, except at the exact start and end. The code below is compiled once for all properties, unlike that of
// Tweens.h.
struct TweenProperty {
    TweenValue (*ReadWhole)(Object& target);
    void (*WriteWhole)(Object& target, const TweenValue& value);
    TweenValue::Kind Kind = TweenValue::Kind::Numbers;
    int Axis = -1;  // index of the only number to change, such as y or alpha; -1 for the whole value

    constexpr TweenProperty operator[](int axis) const { return {ReadWhole, WriteWhole, Kind, axis}; }
    TweenValue Get(Object& target) const;
    void Set(Object& target, const TweenValue& value) const;

    Tween To(Object& target, const TweenValue& end, float duration, bool snaps = false) const;
    // By() and BlendTo() add the change since the last update, so that several tweens of one property add up.
    Tween By(Object& target, const TweenValue& amount, float duration, bool snaps = false) const;
    Tween BlendTo(Object& target, const TweenValue& end, float duration) const;
    Tween Punch(Object& target, Vec3 punch, float duration, int vibrato = 10, float elasticity = 1, bool snaps = false) const;
    Tween Shake(Object& target, Vec3 strength, float duration, int vibrato = 10, float randomness = 90, bool fadeOut = true,
                bool snaps = false) const;

    Tween Jump(Object& target, Vec3 end, float height, int jumps, float duration, bool snaps = false) const;  // only for positions
    Tween FollowGradient(Object& target, const ColorGradient& gradient, float duration) const;                // only for colours

    // Only for rotations. Beyond360 changes each Euler angle by itself, so that 720 degrees are two full turns.
    Tween RotateTo(Object& target, Vec3 euler, float duration, RotateMode mode = RotateMode::ShortestWay) const;
    Tween RotateBy(Object& target, Vec3 euler, float duration, RotateMode mode, bool aboutOwnAxes) const;  // adds up like By()
    Tween PunchAngles(Object& target, Vec3 punch, float duration, int vibrato = 10, float elasticity = 1) const;
    Tween ShakeAngles(Object& target, Vec3 strength, float duration, int vibrato = 10, float randomness = 90, bool fadeOut = true) const;
    // Turns towards the point, also if the target moves meanwhile.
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
                                          TweenValue::KindOf<typename PropertyAccess<Getter, Setter>::Value>};

}  // namespace Engine
