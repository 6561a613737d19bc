#include "framework/view/EventBehaviour.h"

#include <algorithm>

#include "engine/core/Error.h"
#include "engine/core/TypeBuilder.h"

using namespace Engine;

namespace Orvik::View {

void EventBehaviour::Describe(TypeBuilder<EventBehaviour>& type) { type.Base<Component>(); }

bool EventBehaviour::AddChildBehaviour(EventBehaviour& child) {
    const auto existingChild = std::find(_childEventBehaviors.begin(), _childEventBehaviors.end(), Ref(&child));
    if (existingChild != _childEventBehaviors.end()) return false;
    child._onGameEvent.Add({this, &EventBehaviour::SendGameEvent_Internal});
    _childEventBehaviors.push_back(&child);
    return true;
}

void EventBehaviour::RemoveChildBehaviour(Ref<EventBehaviour> child) {
    if (!child) return;
    const bool wasChild = std::erase(_childEventBehaviors, child) > 0;
    if (wasChild) child->_onGameEvent.Remove({this, &EventBehaviour::SendGameEvent_Internal});
}

void EventBehaviour::RemoveFromParent() { _onGameEvent(std::string(UNLINK_REQUEST_EVENT), Value(this)); }

void EventBehaviour::SendGameEvent(const std::string& eventID, const Value& param, bool skipSelfHandle) {
    if (skipSelfHandle)
        _onGameEvent(eventID, param);
    else
        SendGameEvent_Internal(eventID, param);
}

void EventBehaviour::SendGameEvent_Internal(const std::string& eventID, const Value& param) {
    if (eventID == UNLINK_REQUEST_EVENT) {
        HandleUnlinkRequest(param);
        return;
    }

    bool stopPropagation = false;
    HandleGameEvent(eventID, stopPropagation, param);
    if (!stopPropagation) _onGameEvent(eventID, param);  // passes the event to the parent
}

// Removes the child that has sent the request. The child is the parameter of the event.
void EventBehaviour::HandleUnlinkRequest(const Value& param) {
    auto* child = const_cast<EventBehaviour*>(param.As<EventBehaviour>());  // Value::As() always returns a const pointer
    if (!child && !param.IsNull()) throw InvalidCastError("the parameter of an unlink request is not an event behaviour");
    RemoveChildBehaviour(child);
}

void EventBehaviour::HandleGameEvent(const std::string&, bool& stopPropagation, const Value&) { stopPropagation = false; }

void EventBehaviour::OnDestroy() {
    RemoveFromParent();
    const std::vector<Ref<EventBehaviour>> children = std::exchange(_childEventBehaviors, {});
    for (const Ref<EventBehaviour>& child : children)
        if (child) child->_onGameEvent.Remove({this, &EventBehaviour::SendGameEvent_Internal});
}

}  // namespace Orvik::View
