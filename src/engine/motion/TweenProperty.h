#pragma once
#include "engine/core/Math.h"
#include "engine/motion/Tweens.h"
#include "engine/scene/Transform.h"

namespace Engine {
class ColorGradient;

enum class AxisConstraint { None, X, Y, Z };  // along which a look may not lean
inline std::array<EnumName, 4> EnumNames(AxisConstraint) { return {{{"None", 0}, {"X", 1}, {"Y", 2}, {"Z", 3}}}; }

// Something of an object that tweens can move, given as a getter and a setter. Every way of moving it is compiled once for all:
//
//     constexpr TweenProperty Volume = PropertyOf<&AudioSource::Volume, &AudioSource::SetVolume>;
//     Volume.To(source, TweenValue(0.f), 2);
//
// The target is the object that has the property; for one of a transform also any other component of its scene object. Snapping:
// whole units on the way, exact ends.
struct TweenProperty {
    TweenValue (*Read)(Object& target);
    void (*Write)(Object& target, const TweenValue& value);
    TweenValue::Kind Kind = TweenValue::Kind::Numbers;
    int Part = -1;  // only this number of it

    constexpr TweenProperty operator[](int part) const { return {Read, Write, Kind, part}; }
    TweenValue Get(Object& target) const;
    void Set(Object& target, const TweenValue& value) const;

    Tween To(Object& target, const TweenValue& end, float duration, bool snaps = false) const;
    // These two hand over only their change, so that several on one property add up.
    Tween By(Object& target, const TweenValue& amount, float duration, bool snaps = false) const;
    Tween BlendTo(Object& target, const TweenValue& end, float duration) const;
    Tween Punch(Object& target, Vec3 punch, float duration, int vibrato = 10, float elasticity = 1, bool snaps = false) const;
    Tween Shake(Object& target, Vec3 strength, float duration, int vibrato = 10, float randomness = 90, bool fadeOut = true,
                bool snaps = false) const;

    Tween Jump(Object& target, Vec3 end, float height, int jumps, float duration, bool snaps = false) const;  // places
    Tween Through(Object& target, const ColorGradient& gradient, float duration) const;                       // colours

    // Rotations. Beyond360 moves the angles one by one, so that whole turns count.
    Tween Turn(Object& target, Vec3 euler, float duration, RotateMode mode = RotateMode::ShortestWay) const;
    Tween TurnBy(Object& target, Vec3 euler, float duration, RotateMode mode, bool aboutOwnAxes) const;  // adds up as By
    Tween PunchAngles(Object& target, Vec3 punch, float duration, int vibrato = 10, float elasticity = 1) const;
    Tween ShakeAngles(Object& target, Vec3 strength, float duration, int vibrato = 10, float randomness = 90, bool fadeOut = true) const;
    // Until it looks at the point, also when it is moved meanwhile.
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
