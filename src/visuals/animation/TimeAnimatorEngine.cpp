#include "visuals/animation/TimeAnimatorEngine.h"

#include "engine/core/TypeBuilder.h"
#include "visuals/core/ObjectExtensions.h"

namespace Brindle::Framework {

void TimeAnimatorEngine::Describe(Engine::TypeBuilder<TimeAnimatorEngine>& type) {
    type.Base<UpdateInEditorCore>()
        .Field<&TimeAnimatorEngine::GlobalTimeSettings>("GlobalTimeSettings")
        .Field<&TimeAnimatorEngine::Optimalization>("Optimalization");
}

void TimeAnimatorEngine::OnEnable() {
    GlobalTimeSettings.ProcessPlay();
    constexpr bool turnOff = false;
    UpdateProgress(0, turnOff);
    UpdateInEditorCore::OnEnable();
}
void TimeAnimatorEngine::OnDisable() {
    constexpr bool turnOff = true;
    UpdateProgress(0, turnOff);
    UpdateInEditorCore::OnDisable();
}
void TimeAnimatorEngine::OnUpdate() {
    m_ProgressValue = GlobalTimeSettings.Update(GetDeltaTime());
    const bool wasDisabledByListener = !IsActiveAndEnabled();
    if (wasDisabledByListener) return;  // OnDisable() has already removed the effect

    const bool isResting = GlobalTimeSettings.IsCompleted() || !GlobalTimeSettings.IsLoopingProgressing();
    const bool turnOff = Optimalization && isResting;
    UpdateProgress(m_ProgressValue, turnOff);
}

void TimeAnimatorEngine::ResetTimers() {
    if (!IsActiveAndEnabled()) return;
    OnEnable();
    ResetAnimation();
}
void TimeAnimatorEngine::ResetAllTimers() {
    using Core::Extensions::ObjectExtensions;
    constexpr bool includeInactive = false;
    for (IResetTimers* animator : ObjectExtensions::GetComponentsInHierarchy<IResetTimers>(GetSceneObject(), includeInactive))
        animator->ResetTimers();
}

}  // namespace Brindle::Framework
