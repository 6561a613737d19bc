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
    const std::vector<Ref<ABaseViewBehaviour>> children = std::exchange(_manualChildViewBehaviours, {});
    for (const Ref<ABaseViewBehaviour>& child : children)
        if (child) LinkViewBehavior(*child);
}

bool BaseParentViewBehaviour::IsViewBehaviorLinked(const ABaseViewBehaviour& viewBehaviour) const {
    for (const Ref<ABaseViewBehaviour>& child : _linkedViewBehaviors)
        if (child.Get() == &viewBehaviour) return true;
    return false;
}

bool BaseParentViewBehaviour::LinkViewBehavior(ABaseViewBehaviour& viewBehaviour) {
    Init();  // the views in _manualChildViewBehaviours come first
    if (IsViewBehaviorLinked(viewBehaviour)) return false;

    AddChildBehaviour(viewBehaviour);
    _linkedViewBehaviors.push_back(&viewBehaviour);
    viewBehaviour.OnDestroyed().Add({this, &BaseParentViewBehaviour::OnLinkedBehaviorDestroyed});
    viewBehaviour.OnLinked(*this);

    // While this view is being shown or hidden, SetChildrenVisible() usually reaches the new child, too. But if OnShow() or OnHide() of
    // this view is already running, the child stays as it is until the next change.
    if (_stateChangeInProgress) return true;

    // Show or hide the child like this view. ShowState() is read twice, because the child may hide this view in OnShowView(). Then the
    // child must be hidden, too.
    if (ShowState() == View::ShowState::Shown) viewBehaviour.OnShowView(this);
    if (ShowState() == View::ShowState::Hidden) viewBehaviour.OnHideView(this);
    return true;
}

bool BaseParentViewBehaviour::UnlinkViewBehavior(ABaseViewBehaviour& viewBehaviour) {
    const auto found = std::find(_linkedViewBehaviors.begin(), _linkedViewBehaviors.end(), Ref(&viewBehaviour));
    if (found == _linkedViewBehaviors.end()) return false;
    const std::ptrdiff_t index = found - _linkedViewBehaviors.begin();

    // All following children move forward by one index. Adjust the loops that are showing or hiding children, so that they skip no child.
    if (index <= _currentIndex) --_currentIndex;
    if (static_cast<std::size_t>(index) < _nextDelayedChildIndex) --_nextDelayedChildIndex;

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
struct ScopedFlag {  // sets a flag, and restores its previous value at the end of the scope
    ScopedFlag(bool& flag, bool value) : Flag(flag), Previous(std::exchange(flag, value)) {}
    ~ScopedFlag() { Flag = Previous; }
    bool& Flag;
    bool Previous;
};
}  // namespace

void BaseParentViewBehaviour::OnShowView(BaseParentViewBehaviour* parentView) {
    const ScopedFlag changeInProgress(_stateChangeInProgress, !_linkedViewBehaviors.empty());
    ABaseViewBehaviour::OnShowView(parentView);
    EndDelayedChange();
}
void BaseParentViewBehaviour::OnHideView(BaseParentViewBehaviour* parentView) {
    const ScopedFlag changeInProgress(_stateChangeInProgress, !_linkedViewBehaviors.empty());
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

void BaseParentViewBehaviour::OnEnable() {
    ABaseViewBehaviour::OnEnable();

    // Hide child views whose objects are inactive. Usually, OnDisable() of the child does this. But OnDisable() is not called if a hook
    // deactivates the child's object before the child was enabled.
    for (std::size_t i = 0; i < _linkedViewBehaviors.size(); ++i) {  // not range-based, because OnHideView() may change the list
        const Ref<ABaseViewBehaviour> child = _linkedViewBehaviors[i];
        if (!child) continue;
        const bool isVisibleButInactive = child->IsVisible() && !child->GetSceneObject().IsActiveInHierarchy();
        if (!isVisibleButInactive) continue;

        // OnHideView() also sets IsViewVisible() to false. Set the value again, so that the child appears when its object is activated.
        child->OnHideView(this);
        if (child) child->SetIsViewVisible(IsVisible());
    }
}

// Called after this view was shown or hidden. Ends a delayed change by updating all children at once.
void BaseParentViewBehaviour::EndDelayedChange() {
    if (!_delayedVisibility) return;
    _delayedVisibility.reset();
    SetChildrenVisible(IsVisible());
}

// Continues to show or hide the child, as far as the token allows. Returns true if the child is finished.
static bool ContinueChange(ABaseViewBehaviour& child, DelayToken& token, bool visible, BaseParentViewBehaviour* parentView) {
    const bool isParentView = child.IsExecutionDelayed();
    const bool isFinished = visible ? child.OnShowView(parentView, token) : child.OnHideView(parentView, token);
    if (!isParentView) token.DecrementForcedExecutions();  // the token does not count parent views, only the views inside them
    return isFinished;
}

void BaseParentViewBehaviour::StartOrContinueDelayedChange(DelayToken& token, bool visible) {
    // Start with the first child, unless this call continues an unfinished change.
    const bool continuesLastChange = _currentToken.Get() == &token && _delayedVisibility == visible;
    if (!continuesLastChange) _nextDelayedChildIndex = 0;
    _currentToken = &token;
    _delayedVisibility = visible;
}

// Shows or hides as many children as the token allows in this frame. After the last child, shows or hides this view. Returns true if no
// further call is needed.
bool BaseParentViewBehaviour::SetVisibleIncrementally(DelayToken& token, bool visible, BaseParentViewBehaviour* parentView) {
    if (visible && !CanBeShown()) return ABaseViewBehaviour::SetVisibleIncrementally(token, visible, parentView);

    StartOrContinueDelayedChange(token, visible);
    while (_nextDelayedChildIndex < _linkedViewBehaviors.size()) {
        if (!token.ShouldExecute()) return false;

        ABaseViewBehaviour* child = _linkedViewBehaviors[_nextDelayedChildIndex].Get();
        const bool isChildFinished = !child || ContinueChange(*child, token, visible, this);

        // If the child has shown or hidden this view, the delayed change is over.
        const bool wasInterrupted = _delayedVisibility != visible;
        if (wasInterrupted) return true;
        if (!isChildFinished) return false;

        // If the child has unlinked itself, the index already refers to the next child.
        const bool isStillLinked =
            _nextDelayedChildIndex < _linkedViewBehaviors.size() && _linkedViewBehaviors[_nextDelayedChildIndex].Get() == child;
        if (isStillLinked) ++_nextDelayedChildIndex;
    }

    return ABaseViewBehaviour::SetVisibleIncrementally(token, visible, parentView);
}
void BaseParentViewBehaviour::OnShowInternal() {
    SetChildrenVisible(true);
    if (IsVisible()) OnShow();  // not called if a child has hidden this view again
}
void BaseParentViewBehaviour::OnHideInternal() {
    SetChildrenVisible(false);
    if (!IsVisible()) OnHide();
}

void BaseParentViewBehaviour::SendGameEvent_Internal(const std::string& eventID, const Value& param) {
    if (eventID != UNLINK_VIEW_REQUEST_EVENT) {
        ABaseViewBehaviour::SendGameEvent_Internal(eventID, param);
        return;
    }
    auto* child = const_cast<ABaseViewBehaviour*>(param.As<ABaseViewBehaviour>());  // Value::As() always returns a const pointer
    if (!child && !param.IsNull()) throw InvalidCastError("the parameter of an unlink request is not a view behaviour");
    if (child) UnlinkViewBehavior(*child);
}

void BaseParentViewBehaviour::OnDestroy() {
    ABaseViewBehaviour::OnDestroy();
    const std::vector<Ref<ABaseViewBehaviour>> children = std::exchange(_linkedViewBehaviors, {});
    for (const Ref<ABaseViewBehaviour>& child : children) {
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
