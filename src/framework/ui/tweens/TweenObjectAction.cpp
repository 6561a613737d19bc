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
    const auto* object = Cast<SceneObject>(target);
    return object ? object->Get(TargetType()) : nullptr;
}

Tween ATweenObjectAction::GetTween(Object* target) const {
    Object* matchingTarget = FindTarget(target);
    if (!matchingTarget) return {};
    if (_EaseType != EaseType::Ease && _EaseType != EaseType::AnimationCurve)
        throw ArgumentRangeError("_EaseType", static_cast<int>(_EaseType));
    Tween tween = MakeTween(*matchingTarget);
    if (_EaseType == EaseType::AnimationCurve)
        tween.SetEase(_Curve);
    else
        tween.SetEase(_Ease);
    return tween.SetDelay(_Delay);
}

std::string ATweenObjectAction::ToText() const {
    std::string name(Type::Of(typeid(*this))->ShortName());
    constexpr std::string_view Suffix = "TweenAction";
    const std::size_t suffixStart = name.find(Suffix);
    if (suffixStart != name.npos) name.erase(suffixStart, Suffix.size());
    return Core::ExtensionMethods::StringExtensions::Nicify(name);
}

}  // namespace Orvik::Tweens::ObjectActions
