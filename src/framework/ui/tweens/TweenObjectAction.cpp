#include "framework/ui/tweens/TweenObjectAction.h"

#include "engine/core/Error.h"
#include "engine/scene/SceneObject.h"
#include "framework/core/TextExtensions.h"

using namespace Engine;

namespace Orvik::Tweens::ObjectActions {

void ATweenObjectAction::Describe(TypeBuilder<ATweenObjectAction>& type) {
    type.Field<&ATweenObjectAction::_Delay>("_Delay")
        .Field<&ATweenObjectAction::_EaseType>("_EaseType")
        .Field<&ATweenObjectAction::_Ease>("_Ease")
        .Field<&ATweenObjectAction::_Curve>("_Curve")
        .Field<&ATweenObjectAction::_Duration>("_Duration");
}

Object* ATweenObjectAction::FindTarget(Object* target) const {
    if (!target || target->GetType().Is(TargetType())) return target;
    const auto* sceneObject = Cast<SceneObject>(target);
    return sceneObject ? sceneObject->Get(TargetType()) : nullptr;
}

Tween ATweenObjectAction::GetTween(Object* target) const {
    // The target may be a scene object. In this case, animate its component of the right type.
    Object* matchingTarget = FindTarget(target);
    if (!matchingTarget) return {};

    switch (_EaseType) {
        case EaseType::Ease:
            return MakeTween(*matchingTarget).SetEase(_Ease).SetDelay(_Delay);
        case EaseType::AnimationCurve:
            return MakeTween(*matchingTarget).SetEase(_Curve).SetDelay(_Delay);
    }
    throw ArgumentRangeError("_EaseType", static_cast<int>(_EaseType));
}

std::string ATweenObjectAction::ToText() const {
    constexpr std::string_view Suffix = "TweenAction";
    std::string name(Type::Of(typeid(*this))->ShortName());
    const std::size_t suffixStart = name.find(Suffix);
    if (suffixStart != name.npos) name.erase(suffixStart, Suffix.size());
    return Core::ExtensionMethods::StringExtensions::Nicify(name);
}

}  // namespace Orvik::Tweens::ObjectActions
