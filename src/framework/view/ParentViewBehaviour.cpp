#include "framework/view/ParentViewBehaviour.h"

#include <algorithm>

#include "engine/core/Error.h"
#include "engine/core/ScopeExit.h"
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

bool BaseParentViewBehaviour::IsViewBehaviorLinked(const ABaseViewBehaviour& view) const {
    for (const Ref<ABaseViewBehaviour>& child : _linkedViewBehaviors)
        if (child.Get() == &view) return true;
    return false;
}

bool BaseParentViewBehaviour::LinkViewBehavior(ABaseViewBehaviour& child) {
    Init();  // links the views in _manualChildViewBehaviours, so that they come first
    if (IsViewBehaviorLinked(child)) return false;

    AddChildBehaviour(child);
    _linkedViewBehaviors.push_back(&child);
    child.OnDestroyed().Add({this, &BaseParentViewBehaviour::OnLinkedBehaviorDestroyed});
    child.OnLinked(*this);
    ShowOrHideNewChild(child);
    return true;
}

// Gives the child the visibility of this view.
void BaseParentViewBehaviour::ShowOrHideNewChild(ABaseViewBehaviour& child) {
    // While this view is being shown or hidden, SetChildrenVisible() usually reaches the new child, too. But if OnShow() or OnHide() of
    // this view is already running, the child stays as it is until the next change.
    if (_stateChangeInProgress) return;

    if (ShowState() == View::ShowState::Shown) child.OnShowView(this);

    // Check the state again: if the child has just hidden this view in OnShowView(), the child must be hidden, too.
    if (ShowState() == View::ShowState::Hidden) child.OnHideView(this);
}

bool BaseParentViewBehaviour::UnlinkViewBehavior(ABaseViewBehaviour& child) {
    const auto found = std::find(_linkedViewBehaviors.begin(), _linkedViewBehaviors.end(), Ref(&child));
    if (found == _linkedViewBehaviors.end()) return false;

    const auto childIndex = static_cast<std::size_t>(found - _linkedViewBehaviors.begin());
    AdjustLoopIndices(childIndex);
    child.OnDestroyed().Remove({this, &BaseParentViewBehaviour::OnLinkedBehaviorDestroyed});
    _linkedViewBehaviors.erase(found);
    RemoveChildBehaviour(&child);
    child.OnUnlinked();
    return true;
}

// When a child is removed from the list, all following children move forward by one index. The loops that are showing or hiding children
// must move with them. Otherwise, they would skip a child.
void BaseParentViewBehaviour::AdjustLoopIndices(std::size_t removedIndex) {
    const bool hasLoopReachedChild = static_cast<std::ptrdiff_t>(removedIndex) <= _currentIndex;
    if (hasLoopReachedChild) --_currentIndex;
    const bool hasDelayedLoopPassedChild = removedIndex < _nextDelayedChildIndex;
    if (hasDelayedLoopPassedChild) --_nextDelayedChildIndex;
}

void BaseParentViewBehaviour::OnLinkedBehaviorDestroyed(ABaseViewBehaviour& child) {
    if (child.IsViewVisible()) child.OnHideView(this);
    UnlinkViewBehavior(child);
}

void BaseParentViewBehaviour::OnShowView(BaseParentViewBehaviour* parentView) {
    const ScopedValue changeInProgress(_stateChangeInProgress, !_linkedViewBehaviors.empty());
    ABaseViewBehaviour::OnShowView(parentView);
    EndDelayedChange();
}
void BaseParentViewBehaviour::OnHideView(BaseParentViewBehaviour* parentView) {
    const ScopedValue changeInProgress(_stateChangeInProgress, !_linkedViewBehaviors.empty());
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

    // Usually, an inactive child has already been hidden by its OnDisable(). But OnDisable() is not called if a hook deactivates the
    // child's object before the child was enabled.
    for (std::size_t i = 0; i < _linkedViewBehaviors.size(); ++i)  // not range-based, because hiding a child may change the list
        HideChildIfInactive(_linkedViewBehaviors[i]);
}

void BaseParentViewBehaviour::HideChildIfInactive(Ref<ABaseViewBehaviour> child) {
    if (!child) return;
    const bool isVisibleButInactive = child->IsVisible() && !child->GetSceneObject().IsActiveInHierarchy();
    if (!isVisibleButInactive) return;

    // OnHideView() also sets the child's IsViewVisible() to false. If this view is visible, undo this, so that the child appears when its
    // object is activated.
    child->OnHideView(this);
    if (child) child->SetIsViewVisible(IsVisible());
}

// Called after this view was shown or hidden. Ends a delayed change by updating all children at once.
void BaseParentViewBehaviour::EndDelayedChange() {
    if (!_targetVisibility) return;
    _targetVisibility.reset();
    SetChildrenVisible(IsVisible());
}

// Continues to show or hide the child, as far as the time budget allows. Returns true if the child is finished.
static bool ShowOrHideChild(ABaseViewBehaviour& child, DelayToken& timeBudget, bool visible, BaseParentViewBehaviour* parentView) {
    const bool isParentView = child.IsExecutionDelayed();
    const bool isFinished = visible ? child.OnShowView(parentView, timeBudget) : child.OnHideView(parentView, timeBudget);
    if (!isParentView) timeBudget.DecrementForcedExecutions();  // parent views do not count, only the views inside them
    return isFinished;
}

void BaseParentViewBehaviour::StartOrContinueDelayedChange(DelayToken& timeBudget, bool visible) {
    // Start with the first child, unless this call continues an unfinished change.
    const bool continuesLastChange = _currentToken.Get() == &timeBudget && _targetVisibility == visible;
    if (!continuesLastChange) _nextDelayedChildIndex = 0;
    _currentToken = &timeBudget;
    _targetVisibility = visible;
}

// Lets the delayed change continue with the child after the given one. If the given child has unlinked itself, _nextDelayedChildIndex
// already refers to the following child.
void BaseParentViewBehaviour::ContinueAfterChild(const ABaseViewBehaviour* child) {
    const bool isStillLinked =
        _nextDelayedChildIndex < _linkedViewBehaviors.size() && _linkedViewBehaviors[_nextDelayedChildIndex].Get() == child;
    if (isStillLinked) ++_nextDelayedChildIndex;
}

// Shows or hides the next children, as many as the time budget of this frame allows.
BaseParentViewBehaviour::ChildrenProgress BaseParentViewBehaviour::ShowOrHideNextChildren(DelayToken& timeBudget, bool visible) {
    while (_nextDelayedChildIndex < _linkedViewBehaviors.size()) {
        const bool hasTimeLeft = timeBudget.ShouldExecute();
        if (!hasTimeLeft) return ChildrenProgress::Unfinished;

        ABaseViewBehaviour* child = _linkedViewBehaviors[_nextDelayedChildIndex].Get();
        const bool isChildFinished = !child || ShowOrHideChild(*child, timeBudget, visible, this);

        const bool hasChildChangedThisView = _targetVisibility != visible;
        if (hasChildChangedThisView) return ChildrenProgress::Cancelled;
        if (!isChildFinished) return ChildrenProgress::Unfinished;
        ContinueAfterChild(child);
    }
    return ChildrenProgress::Finished;
}

// Shows or hides first the children, then this view itself. Returns false if the time budget of this frame is used up. Then the function
// has to be called again in the next frame.
bool BaseParentViewBehaviour::SetVisibleIncrementally(DelayToken& timeBudget, bool visible, BaseParentViewBehaviour* parentView) {
    // While this view is inactive or force-hidden, its children stay hidden, too. Then there is nothing to spread over several frames.
    const bool staysHidden = visible && !CanBeShown();
    if (!staysHidden) {
        StartOrContinueDelayedChange(timeBudget, visible);
        const ChildrenProgress progress = ShowOrHideNextChildren(timeBudget, visible);
        if (progress == ChildrenProgress::Unfinished) return false;  // the next frame continues
        if (progress == ChildrenProgress::Cancelled) return true;    // a child has shown or hidden this view, so nothing is left to do
    }

    // The base class shows or hides this view itself.
    return ABaseViewBehaviour::SetVisibleIncrementally(timeBudget, visible, parentView);
}
void BaseParentViewBehaviour::OnShowInternal() {
    SetChildrenVisible(true);
    if (IsVisible()) OnShow();  // not called if a child has hidden this view again
}
void BaseParentViewBehaviour::OnHideInternal() {
    SetChildrenVisible(false);
    if (!IsVisible()) OnHide();  // not called if a child has shown this view again
}

void BaseParentViewBehaviour::SendGameEvent_Internal(const std::string& eventID, const Value& param) {
    if (eventID != UNLINK_VIEW_REQUEST_EVENT) {
        ABaseViewBehaviour::SendGameEvent_Internal(eventID, param);
        return;
    }

    // A child view asks to be unlinked.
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
