#include "framework/saving/conditions/ConditionComponents.h"

#include "engine/scene/SceneObject.h"

using namespace Engine;

namespace Orvik::Conditions {

void ConditionalDisabler::Describe(TypeBuilder<ConditionalDisabler>& type) {
    type.Base<Component>().Field<&ConditionalDisabler::EnabledIfTrue>("EnabledIfTrue");
}
void ConditionalDisabler::Apply() { GetSceneObject().SetActive(EnabledIfTrue && EnabledIfTrue->Evaluate()); }

namespace Utils {

void AwakeConditionEnabler::Describe(TypeBuilder<AwakeConditionEnabler>& type) {
    type.Base<Component>().Field<&AwakeConditionEnabler::condition>("condition");
}
void AwakeConditionEnabler::OnWake() {
    if (!condition) throw NullReferenceError("there is no condition");
    GetSceneObject().SetActive(condition->Evaluate());
}

namespace View {

void OnShowConditionEnabler::Describe(TypeBuilder<OnShowConditionEnabler>& type) {
    type.Base<BaseParentViewBehaviour>()
        .Field<&OnShowConditionEnabler::Condition>("Condition")
        .Field<&OnShowConditionEnabler::ObjectToEnable>("ObjectToEnable");
}
void OnShowConditionEnabler::OnShow() {
    BaseParentViewBehaviour::OnShow();
    if (Condition && ObjectToEnable) ObjectToEnable->SetActive(Condition->Evaluate());
}

}  // namespace View
}  // namespace Utils
}  // namespace Orvik::Conditions
