#pragma once
#include <array>

#include "engine/core/Type.h"
#include "engine/motion/AnimationCurve.h"
#include "engine/motion/Tween.h"

// Actions describe tweens in content. Each type of action animates one type of target. TweenActionTable.cpp lists all types of actions.
//
//     { "type": "TransformMoveXTweenAction", "_EndValue": 3, "_Duration": 0.5, "_Ease": "OutBack" }
namespace Orvik::Tweens {

enum class EaseType : std::int32_t { Ease = 0, AnimationCurve = 1 };
inline std::array<Engine::EnumName, 2> EnumNames(EaseType) { return {{{"Ease", 0}, {"AnimationCurve", 1}}}; }

namespace ObjectActions {

class ATweenObjectAction {
public:
    static void Describe(Engine::TypeBuilder<ATweenObjectAction>& type);
    virtual ~ATweenObjectAction() = default;

    // Creates the tween. The target is an object of the type TargetType(), or a scene object with a component of this type. For other
    // targets, the result is an empty Tween.
    Engine::Tween GetTween(Engine::Object* target) const;
    virtual const Engine::Type& TargetType() const = 0;
    bool IsValidFor(Engine::Object* target) const { return FindTarget(target) != nullptr; }
    bool IsValidFor(const Engine::Type& targetType) const { return targetType.Is(TargetType()); }
    std::string ToText() const;  // the name for messages, such as "Transform Move X"

protected:
    virtual Engine::Tween MakeTween(Engine::Object& target) const = 0;

    float _Duration = 1;
    bool _Snapping = false;  // true rounds the value to whole numbers while it changes; content can set it only for some actions

private:
    Engine::Object* FindTarget(Engine::Object* target) const;

    float _Delay = 0;
    EaseType _EaseType = EaseType::Ease;
    Engine::Ease _Ease = Engine::Ease::Linear;
    Engine::AnimationCurve _Curve = Engine::AnimationCurve::Straight();
};

}  // namespace ObjectActions

void RegisterTweenActions();

}  // namespace Orvik::Tweens
