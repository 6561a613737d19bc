#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Callback.h"
#include "engine/core/Value.h"
#include "engine/scene/Component.h"

namespace Orvik::View {

// Sends and handles game events. An event goes from its sender to the parent, then to the parent's parent and so on, until a handler sets
// stopPropagation. AddChildBehaviour() makes an EventBehaviour the parent of another one.
class EventBehaviour : public Engine::Component {
public:
    static constexpr std::string_view UNLINK_REQUEST_EVENT = "__UNLINK__";
    using GameEventAction = Engine::Callback<void(const std::string& eventID, const Engine::Value& param)>;

    static void Describe(Engine::TypeBuilder<EventBehaviour>& type);

    bool AddChildBehaviour(EventBehaviour& child);  // returns false if `child` was already added
    void RemoveChildBehaviour(Engine::Ref<EventBehaviour> child);
    template <class T> T* GetLastChildBehaviourOfType() const {
        for (std::size_t i = _childEventBehaviors.size(); i-- > 0;)
            if (T* found = Engine::Cast<T>(_childEventBehaviors[i].Get())) return found;
        return nullptr;
    }
    const std::vector<Engine::Ref<EventBehaviour>>& ChildEventBehaviors() const { return _childEventBehaviors; }
    void RemoveFromParent();
    // If skipSelfHandle is true, the event goes directly to the parent.
    void SendGameEvent(const std::string& eventID, const Engine::Value& param = {}, bool skipSelfHandle = false);

    virtual void SendGameEvent_Internal(const std::string& eventID, const Engine::Value& param);

protected:
    virtual void HandleGameEvent(const std::string& eventID, bool& stopPropagation, const Engine::Value& param);
    void OnDestroy() override;

private:
    void HandleUnlinkRequest(const Engine::Value& param);

    std::vector<Engine::Ref<EventBehaviour>> _childEventBehaviors;
    Engine::CallbackList<const std::string&, const Engine::Value&> _onGameEvent;  // calls SendGameEvent_Internal() of the parent
};

}  // namespace Orvik::View
