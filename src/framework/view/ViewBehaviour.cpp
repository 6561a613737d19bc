#include "framework/view/ViewBehaviour.h"

#include "engine/core/Error.h"
#include "engine/core/Time.h"
#include "engine/scene/Transform.h"
#include "framework/view/ParentViewBehaviour.h"

using namespace Engine;

namespace Orvik::View {

void ABaseViewBehaviour::Describe(TypeBuilder<ABaseViewBehaviour>& type) { type.Base<EventBehaviour>(); }

void ABaseViewBehaviour::OnShowView(BaseParentViewBehaviour*) {
    _isViewVisible = true;
    UpdateVisibility(View::ShowState::Shown);
}
void ABaseViewBehaviour::OnHideView(BaseParentViewBehaviour*) {
    _isViewVisible = false;
    UpdateVisibility(View::ShowState::Hidden);
}
bool DelayToken::ShouldExecute() const { return RemainingForcedExecutions > 0 || Time::FrameAge() < static_cast<double>(MaxFrameTime); }
bool ABaseViewBehaviour::SetVisibleIncrementally(DelayToken&, bool visible, BaseParentViewBehaviour* parentView) {
    if (visible)
        OnShowView(parentView);
    else
        OnHideView(parentView);
    return true;
}
void ABaseViewBehaviour::SetForceHidden(bool hidden) {
    _isForceHidden = hidden;
    UpdateVisibility(hidden ? View::ShowState::Hidden : View::ShowState::Shown);
}

void ABaseViewBehaviour::UpdateVisibility(View::ShowState desiredState) {
    // A view is visible only if its parent shows it, its scene object is active and it is not force-hidden. The caller has changed at
    // most one of these conditions. So ignore the desired state if the others do not allow it: for example, activating the object of a view
    // does not show the view while its parent is hidden.
    const bool shouldBeVisible = _isViewVisible && CanBeShown();
    const View::ShowState allowedState = shouldBeVisible ? View::ShowState::Shown : View::ShowState::Hidden;
    if (desiredState != allowedState) return;

    const bool isUnchanged = desiredState == _showState;
    if (isUnchanged) return;

    _showState = desiredState;  // before the hooks are called, so that they see the new state
    if (shouldBeVisible) {
        OnShowInternal();
    } else {
        _listenerOwner.reset();  // ends all callbacks that were added with ListenWhileShown()
        OnHideInternal();
    }
}

void ABaseViewBehaviour::OnLinked(IParentViewBehaviour&) { _isLinked = true; }
void ABaseViewBehaviour::OnUnlinked() { _isLinked = false; }
void ABaseViewBehaviour::UnlinkFromParentBehaviour() {
    SendGameEvent(std::string(UNLINK_VIEW_REQUEST_EVENT), Value(this), /*skipSelfHandle=*/true);
}

static IParentViewBehaviour* FindParent(const SceneObject& firstObject, ViewBehaviourParentType parentType) {
    constexpr bool includeInactive = true;
    if (parentType == ViewBehaviourParentType::Root) return firstObject.FindUpwards<IRootParentBehaviour>(includeInactive);
    return firstObject.FindUpwards<IParentViewBehaviour>(includeInactive);
}
IParentViewBehaviour* ABaseViewBehaviour::GetParentViewBehaviour(ViewBehaviourParentType parentType) const {
    return FindParent(GetSceneObject(), parentType);
}
IParentViewBehaviour* ABaseViewBehaviour::GetParentViewBehaviourExclusive(ViewBehaviourParentType parentType) const {
    const Transform* parentTransform = GetTransform().Parent();
    return parentTransform ? FindParent(parentTransform->GetSceneObject(), parentType) : nullptr;
}
bool ABaseViewBehaviour::FindAndLinkToParentBehaviour(ViewBehaviourParentType parentType) {
    IParentViewBehaviour* parent = GetParentViewBehaviour(parentType);
    if (parent) parent->LinkViewBehavior(*this);
    return parent != nullptr;
}
bool ABaseViewBehaviour::FindAndLinkToParentBehaviourExclusive(ViewBehaviourParentType parentType) {
    IParentViewBehaviour* parent = GetParentViewBehaviourExclusive(parentType);
    if (parent) parent->LinkViewBehavior(*this);
    return parent != nullptr;
}
void ABaseViewBehaviour::ThrowWrongRootType() { throw InvalidCastError("the nearest root view does not have the requested type"); }

void ABaseViewBehaviour::OnDestroy() {
    _onDestroyed(*this);
    if (_isViewVisible) OnHideView(nullptr);
    EventBehaviour::OnDestroy();
}

// ---- AViewBehaviour

void AViewBehaviour::Describe(TypeBuilder<AViewBehaviour>& type) {
    type.Base<ABaseViewBehaviour>()
        .Field<&AViewBehaviour::_linkType>("_linkType")
        .Field<&AViewBehaviour::_parentType>("_parentType")
        .Field<&AViewBehaviour::RelinkOnParentChange>("RelinkOnParentChange");
}
void AViewBehaviour::OnWake() {
    if (_linkType == ViewBehaviourLinkType::Dynamic) FindAndLinkToParentBehaviour(_parentType);
}
void AViewBehaviour::OnParentChanged() {
    if (RelinkOnParentChange && _linkType == ViewBehaviourLinkType::Dynamic) Relink(*this, GetParentViewBehaviour(_parentType));
}

void Relink(ABaseViewBehaviour& view, IParentViewBehaviour* parent) {
    if (parent && parent->IsViewBehaviorLinked(view)) return;
    view.UnlinkFromParentBehaviour();
    if (parent) parent->LinkViewBehavior(view);
}

}  // namespace Orvik::View
