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
    UpdateProgress(0, false);
    UpdateInEditorCore::OnEnable();
}
void TimeAnimatorEngine::OnDisable() {
    UpdateProgress(0, true);
    UpdateInEditorCore::OnDisable();
}
void TimeAnimatorEngine::OnUpdate() {
    m_ProgressValue = GlobalTimeSettings.Update(GetDeltaTime());
    if (!IsActiveAndEnabled()) return;  // a listener has disabled the component, and OnDisable has removed the effect
    const bool isResting = GlobalTimeSettings.IsCompleted() || !GlobalTimeSettings.IsLoopingProgressing();
    UpdateProgress(m_ProgressValue, Optimalization && isResting);
}

void TimeAnimatorEngine::ResetTimers() {
    if (!IsActiveAndEnabled()) return;
    OnEnable();
    ResetAnimation();
}
void TimeAnimatorEngine::ResetAllTimers() {
    for (IResetTimers* animator : Core::Extensions::ObjectExtensions::GetComponentsInHierarchy<IResetTimers>(GetSceneObject(), false))
        animator->ResetTimers();
}

}  // namespace Brindle::Framework
