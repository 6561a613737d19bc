#include "framework/view/ParentViewBehaviour.h"

#include <algorithm>

#include "engine/core/Error.h"
#include "engine/core/Guarded.h"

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
    if (ShowState() == View::ShowState::Hidden)  // perhaps only since then
        viewBehaviour.OnHideView(this);
    return true;
}

bool BaseParentViewBehaviour::UnlinkViewBehavior(ABaseViewBehaviour& viewBehaviour) {
    const auto found = std::find(_linkedViewBehaviors.begin(), _linkedViewBehaviors.end(), Ref(&viewBehaviour));
    if (found == _linkedViewBehaviors.end()) return false;
    const std::ptrdiff_t index = found - _linkedViewBehaviors.begin();
    if (index <= _currentIndex) --_currentIndex;  // a change that runs skips nobody
    if (static_cast<std::size_t>(index) < _delayedIndex) --_delayedIndex;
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
struct ChangeInProgress {  // also over when a hook throws
    ChangeInProgress(bool& flag, bool value) : Flag(flag), Before(std::exchange(flag, value)) {}
    ~ChangeInProgress() { Flag = Before; }
    bool& Flag;
    bool Before;
};
}  // namespace

void BaseParentViewBehaviour::OnShowView(BaseParentViewBehaviour* parentView) {
    const ChangeInProgress change(_stateChangeInProgress, !_linkedViewBehaviors.empty());
    ABaseViewBehaviour::OnShowView(parentView);
    EndSpreadChange();
}
void BaseParentViewBehaviour::OnHideView(BaseParentViewBehaviour* parentView) {
    const ChangeInProgress change(_stateChangeInProgress, !_linkedViewBehaviors.empty());
    ABaseViewBehaviour::OnHideView(parentView);
    EndSpreadChange();
}

void BaseParentViewBehaviour::TellChildren(bool shows) {
    for (_currentIndex = 0; _currentIndex < std::ssize(_linkedViewBehaviors); ++_currentIndex) {
        ABaseViewBehaviour* child = _linkedViewBehaviors[static_cast<std::size_t>(_currentIndex)].Get();
        if (!child) continue;
        Guarded([&] { shows ? child->OnShowView(this) : child->OnHideView(this); }, child);
    }
}

// It is enabled before everything below it, so what a hook switches off meanwhile does not hear of that.
void BaseParentViewBehaviour::OnEnable() {
    ABaseViewBehaviour::OnEnable();
    for (std::size_t i = 0; i < _linkedViewBehaviors.size(); ++i) {
        const Ref<ABaseViewBehaviour> child = _linkedViewBehaviors[i];
        if (!child || !child->IsVisible() || child->GetSceneObject().IsActiveInHierarchy()) continue;
        child->OnHideView(this);
        if (child) child->SetIsViewVisible(IsVisible());  // it comes back with its object
    }
}

void BaseParentViewBehaviour::EndSpreadChange() {  // whoever knows of one that ends half-way follows the parent again
    if (std::exchange(_spreadChange, {})) TellChildren(IsVisible());
}
// The children come first, as many as the token allows; once all are told, it changes itself, which tells them nothing new.
bool BaseParentViewBehaviour::ChangeWithin(DelayToken& token, bool shows, BaseParentViewBehaviour* parentView) {
    if (shows && !MayBeShown()) return ABaseViewBehaviour::ChangeWithin(token, shows, parentView);
    if (_currentToken.Get() != &token || _spreadChange != shows) _delayedIndex = 0;
    _currentToken = &token;
    _spreadChange = shows;
    while (_delayedIndex < _linkedViewBehaviors.size()) {
        if (!token.ShouldExecute()) return false;
        ABaseViewBehaviour* child = _linkedViewBehaviors[_delayedIndex].Get();
        bool isTold = true;
        if (child && child->IsExecutionDelayed()) {
            isTold = shows ? child->OnShowView(this, token) : child->OnHideView(this, token);
        } else if (child) {
            if (shows)
                child->OnShowView(this);
            else
                child->OnHideView(this);
            token.DecrementForcedExecutions();
        }
        if (_spreadChange != shows) return true;  // a hook has changed this one as a whole
        if (!isTold) return false;
        if (_delayedIndex < _linkedViewBehaviors.size() && _linkedViewBehaviors[_delayedIndex].Get() == child) ++_delayedIndex;
    }
    return ABaseViewBehaviour::ChangeWithin(token, shows, parentView);
}
void BaseParentViewBehaviour::OnShowInternal() {
    TellChildren(true);
    if (IsVisible()) OnShow();  // else a child has hidden it again
}
void BaseParentViewBehaviour::OnHideInternal() {
    TellChildren(false);
    if (!IsVisible()) OnHide();
}

void BaseParentViewBehaviour::SendGameEvent_Internal(const std::string& eventID, const Value& param) {
    if (eventID != UNLINK_VIEW_REQUEST_EVENT) return ABaseViewBehaviour::SendGameEvent_Internal(eventID, param);
    auto* child = const_cast<ABaseViewBehaviour*>(param.As<ABaseViewBehaviour>());
    if (!child && !param.IsNone()) throw InvalidCastError("an unlink request names no view behaviour");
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
