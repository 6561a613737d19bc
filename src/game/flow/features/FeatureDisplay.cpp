#include "game/flow/features/FeatureDisplay.h"

#include "engine/scene/RectTransform.h"
#include "framework/ui/states/MultiStateBehaviour.h"
#include "framework/ui/states/ToggleableBehaviour.h"
#include "game/flow/features/FeatureManager.h"

using namespace Engine;

namespace Kelmar::Entities::FeatureSystem::UI {

void FeatureDisplay::Describe(TypeBuilder<FeatureDisplay>& type) {
    type.Base<AViewBehaviour>()
        .Field<&FeatureDisplay::_Feature>("_Feature")
        .Field<&FeatureDisplay::_FeatureUnlockedToggle>("_FeatureUnlockedToggle")
        .Field<&FeatureDisplay::_FeatureEnabledToggle>("_FeatureEnabledToggle")
        .Field<&FeatureDisplay::_FeatureNotificationState>("_FeatureNotificationState")
        .Field<&FeatureDisplay::_FlyInTarget>("_FlyInTarget");
}

void FeatureDisplay::OnShow() {
    AViewBehaviour::OnShow();
    if (_FeatureEnabledToggle) _FeatureEnabledToggle->SetState(_Feature->IsEnabled());
    if (_Feature->IsEnabled()) ShowAndFollowState();
    if (_FeatureNotificationState) ShowAndFollowNotificationState();
}
void FeatureDisplay::ShowAndFollowState() {
    ListenWhileShown(_Feature->SignalUnlockedStateChanged, {this, &FeatureDisplay::UpdateState});
    UpdateState(_Feature->Unlocked());
}
void FeatureDisplay::ShowAndFollowNotificationState() {
    UpdateNotificationState();
    ListenWhileShown(_Feature->SignalOnNotificationStateChanged(), {this, &FeatureDisplay::UpdateNotificationState});
}
void FeatureDisplay::UpdateState(bool unlocked) {
    // A new feature looks locked until its unlock animation has been shown.
    const bool isNew = unlocked && _Feature->IsNew();
    const bool looksUnlocked = unlocked && !isNew;
    if (_FeatureUnlockedToggle) _FeatureUnlockedToggle->SetState(looksUnlocked);
    if (isNew && !_isUnlockAnimPending) RequestUnlockAnimation();
}
void FeatureDisplay::RequestUnlockAnimation() {
    _isUnlockAnimPending = true;
    Orvik::Core::AGame::RequiredService<FeatureManager>().ShowUnlockAnim(
        {.FeatureDefinition = _Feature,
         .FlyInTarget = _FlyInTarget,
         .FlyInTargetReachedCallback = {this, &FeatureDisplay::OnFlyInTargetReached}});
}
void FeatureDisplay::OnFlyInTargetReached() {
    if (_FeatureUnlockedToggle) _FeatureUnlockedToggle->SetState(true);
    _Feature->SetIsNew(false);
    _isUnlockAnimPending = false;
}
void FeatureDisplay::UpdateNotificationState() {
    const bool isActive = _Feature->IsNotificationActive();
    _FeatureNotificationState->ApplyState(isActive ? FeatureNotificationState::Notify : FeatureNotificationState::Normal);
}

}  // namespace Kelmar::Entities::FeatureSystem::UI
