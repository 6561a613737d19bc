#include "framework/view/ParentViewBehaviour.h"

#include <algorithm>

#include "engine/core/Error.h"
#include "engine/core/TryOrLog.h"

using namespace Engine;

namespace Orvik::View {

void BaseParentViewBehaviour::Describe(TypeBuilder<BaseParentViewBehaviour>& type) {
    type.Base<ABaseViewBehaviour>().Field<&BaseParentViewBehaviour::_manualChildViewBehaviours>("_manualChildViewBehaviours");
}

void BaseParentViewBehaviour::Init() {
    if (std::exchange(_initialized, true)) return;
    for (const Ref<ABaseViewBehaviour>& child : std::exchange(_manualChildViewBehaviours, {}))
        if (child) LinkViewBehavior(*child);
}

bool BaseParentViewBehaviour::IsViewBehaviorLinked(const ABaseViewBehaviour& viewBehaviour) const {
    for (const Ref<ABaseViewBehaviour>& child : _linkedViewBehaviors)
        if (child.Get() == &viewBehaviour) return true;
    return false;
}

bool BaseParentViewBehaviour::LinkViewBehavior(ABaseViewBehaviour& viewBehaviour) {
    Init();
    if (IsViewBehaviorLinked(viewBehaviour)) return false;
    AddChildBehaviour(viewBehaviour);
    _linkedViewBehaviors.push_back(&viewBehaviour);
    viewBehaviour.OnDestroyed().Add({this, &BaseParentViewBehaviour::OnLinkedBehaviorDestroyed});
    viewBehaviour.OnLinked(*this);
    if (_stateChangeInProgress) return true;
    if (ShowState() == View::ShowState::Shown) viewBehaviour.OnShowView(this);
    if (ShowState() == View::ShowState::Hidden)  // also if the child has just hidden its parent
        viewBehaviour.OnHideView(this);
    return true;
}

bool BaseParentViewBehaviour::UnlinkViewBehavior(ABaseViewBehaviour& viewBehaviour) {
    const auto found = std::find(_linkedViewBehaviors.begin(), _linkedViewBehaviors.end(), Ref(&viewBehaviour));
    if (found == _linkedViewBehaviors.end()) return false;
    const std::ptrdiff_t index = found - _linkedViewBehaviors.begin();
    if (index <= _currentIndex) --_currentIndex;  // so that a running SetChildrenVisible() skips no child
    if (static_cast<std::size_t>(index) < _nextDelayedIndex) --_nextDelayedIndex;
    viewBehaviour.OnDestroyed().Remove({this, &BaseParentViewBehaviour::OnLinkedBehaviorDestroyed});
    _linkedViewBehaviors.erase(found);
    RemoveChildBehaviour(&viewBehaviour);
    viewBehaviour.OnUnlinked();
    return true;
}

void BaseParentViewBehaviour::OnLinkedBehaviorDestroyed(ABaseViewBehaviour& child) {
    if (child.IsViewVisible()) child.OnHideView(this);
    UnlinkViewBehavior(child);
}

namespace {
struct ScopedFlag {  // restores the previous value, also if a hook throws
    ScopedFlag(bool& flag, bool value) : Flag(flag), Previous(std::exchange(flag, value)) {}
    ~ScopedFlag() { Flag = Previous; }
    bool& Flag;
    bool Previous;
};
}  // namespace

void BaseParentViewBehaviour::OnShowView(BaseParentViewBehaviour* parentView) {
    const ScopedFlag change(_stateChangeInProgress, !_linkedViewBehaviors.empty());
    ABaseViewBehaviour::OnShowView(parentView);
    EndDelayedChange();
}
void BaseParentViewBehaviour::OnHideView(BaseParentViewBehaviour* parentView) {
    const ScopedFlag change(_stateChangeInProgress, !_linkedViewBehaviors.empty());
    ABaseViewBehaviour::OnHideView(parentView);
    EndDelayedChange();
}

void BaseParentViewBehaviour::SetChildrenVisible(bool visible) {
    for (_currentIndex = 0; _currentIndex < std::ssize(_linkedViewBehaviors); ++_currentIndex) {
        ABaseViewBehaviour* child = _linkedViewBehaviors[static_cast<std::size_t>(_currentIndex)].Get();
        if (!child) continue;
        if (visible)
            TryOrLog([&] { child->OnShowView(this); }, child);
        else
            TryOrLog([&] { child->OnHideView(this); }, child);
    }
}

// An activated object enables its own components before those of its children. If a hook deactivates a child in between, OnDisable of the
// child is not called, so the child is hidden here.
void BaseParentViewBehaviour::OnEnable() {
    ABaseViewBehaviour::OnEnable();
    for (std::size_t i = 0; i < _linkedViewBehaviors.size(); ++i) {
        const Ref<ABaseViewBehaviour> child = _linkedViewBehaviors[i];
        if (!child || !child->IsVisible() || child->GetSceneObject().IsActiveInHierarchy()) continue;
        child->OnHideView(this);
        if (child) child->SetIsViewVisible(IsVisible());  // so that it is shown when its object is active again
    }
}

// If a delayed change was interrupted, some children already differ from this view. They are set back here.
void BaseParentViewBehaviour::EndDelayedChange() {
    if (std::exchange(_delayedVisibility, {})) SetChildrenVisible(IsVisible());
}

// Changes as many children as the token allows, and the view itself once all children are done.
bool BaseParentViewBehaviour::SetVisibleIncrementally(DelayToken& token, bool visible, BaseParentViewBehaviour* parentView) {
    if (visible && !CanBeShown()) return ABaseViewBehaviour::SetVisibleIncrementally(token, visible, parentView);
    if (_currentToken.Get() != &token || _delayedVisibility != visible) _nextDelayedIndex = 0;
    _currentToken = &token;
    _delayedVisibility = visible;
    while (_nextDelayedIndex < _linkedViewBehaviors.size()) {
        if (!token.ShouldExecute()) return false;
        ABaseViewBehaviour* child = _linkedViewBehaviors[_nextDelayedIndex].Get();
        bool isChildDone = true;
        if (child) {
            const bool isDelayed = child->IsExecutionDelayed();
            isChildDone = visible ? child->OnShowView(this, token) : child->OnHideView(this, token);
            if (!isDelayed) token.DecrementForcedExecutions();
        }
        if (_delayedVisibility != visible) return true;  // a hook has shown or hidden this view, which ended the delayed change
        if (!isChildDone) return false;
        if (_nextDelayedIndex < _linkedViewBehaviors.size() && _linkedViewBehaviors[_nextDelayedIndex].Get() == child) ++_nextDelayedIndex;
    }
    return ABaseViewBehaviour::SetVisibleIncrementally(token, visible, parentView);
}
void BaseParentViewBehaviour::OnShowInternal() {
    SetChildrenVisible(true);
    if (IsVisible()) OnShow();  // false if a child has hidden this view again
}
void BaseParentViewBehaviour::OnHideInternal() {
    SetChildrenVisible(false);
    if (!IsVisible()) OnHide();
}

void BaseParentViewBehaviour::SendGameEvent_Internal(const std::string& eventID, const Value& param) {
    if (eventID != UNLINK_VIEW_REQUEST_EVENT) return ABaseViewBehaviour::SendGameEvent_Internal(eventID, param);
    auto* child = const_cast<ABaseViewBehaviour*>(param.As<ABaseViewBehaviour>());
    if (!child && !param.IsNull()) throw InvalidCastError("the parameter of an unlink request is not a view behaviour");
    if (child) UnlinkViewBehavior(*child);
}

void BaseParentViewBehaviour::OnDestroy() {
    ABaseViewBehaviour::OnDestroy();
    for (const Ref<ABaseViewBehaviour>& child : std::exchange(_linkedViewBehaviors, {})) {
        if (!child) continue;
        child->OnHideView(this);
        child->OnDestroyed().Remove({this, &BaseParentViewBehaviour::OnLinkedBehaviorDestroyed});
        child->OnUnlinked();
    }
}

// ---- ParentViewBehaviour

void ParentViewBehaviour::Describe(TypeBuilder<ParentViewBehaviour>& type) {
    type.Base<BaseParentViewBehaviour>()
        .Field<&ParentViewBehaviour::_linkType>("_linkType")
        .Field<&ParentViewBehaviour::_parentType>("_parentType")
        .Field<&ParentViewBehaviour::RelinkOnParentChange>("RelinkOnParentChange");
}
void ParentViewBehaviour::OnWake() {
    Init();
    if (_linkType == ViewBehaviourLinkType::Dynamic) FindAndLinkToParentBehaviourExclusive(_parentType);
}
void ParentViewBehaviour::OnParentChanged() {
    if (RelinkOnParentChange && _linkType == ViewBehaviourLinkType::Dynamic) Relink(*this, GetParentViewBehaviourExclusive(_parentType));
}

}  // namespace Orvik::View
