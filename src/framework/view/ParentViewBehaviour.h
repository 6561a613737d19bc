#pragma once
#include "framework/view/ViewBehaviour.h"

namespace Orvik::View {

// Unlinks the view from its current parent and links it to the given one, unless that is null.
void Relink(ABaseViewBehaviour& view, IParentViewBehaviour* parent);

// A view with children. Showing or hiding it first shows or hides the children, in the order they were linked, then calls its own OnShow
// or OnHide. A new child is shown or hidden as soon as it is linked or, during a change, by that change. Link children before OnShow,
// though: a child that is linked in OnShow may stay hidden until the next change.
class BaseParentViewBehaviour : public ABaseViewBehaviour, public virtual IParentViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<BaseParentViewBehaviour>& type);

    bool LinkViewBehavior(ABaseViewBehaviour& viewBehaviour) override;
    bool UnlinkViewBehavior(ABaseViewBehaviour& viewBehaviour) override;
    bool IsViewBehaviorLinked(const ABaseViewBehaviour& viewBehaviour) const override;
    const std::vector<Engine::Ref<ABaseViewBehaviour>>& ManualChildViewBehaviours() const override { return _manualChildViewBehaviours; }
    void SetManualChildViewBehaviours(std::vector<Engine::Ref<ABaseViewBehaviour>> children) override {
        _manualChildViewBehaviours = std::move(children);
    }
    using ABaseViewBehaviour::OnHideView;
    using ABaseViewBehaviour::OnShowView;
    void OnShowView(BaseParentViewBehaviour* parentView) override;
    void OnHideView(BaseParentViewBehaviour* parentView) override;
    bool IsExecutionDelayed() const override { return true; }
    void SendGameEvent_Internal(const std::string& eventID, const Engine::Value& param) override;

protected:
    void OnWake() override { Init(); }
    void OnEnable() override;
    void OnDestroy() override;
    bool SetVisibleIncrementally(DelayToken& token, bool visible, BaseParentViewBehaviour* parentView) override;
    void OnShowInternal() override;
    void OnHideInternal() override;
    void Init();  // links ManualChildViewBehaviours(); only the first call has an effect

private:
    void SetChildrenVisible(bool visible);
    void EndDelayedChange();
    void OnLinkedBehaviorDestroyed(ABaseViewBehaviour& child);

    std::vector<Engine::Ref<ABaseViewBehaviour>> _manualChildViewBehaviours, _linkedViewBehaviors;
    std::ptrdiff_t _currentIndex = 0;        // of the child being shown or hidden; -1 if the first child has just unlinked itself
    std::size_t _nextDelayedIndex = 0;       // of the next child in a delayed change
    Engine::Ref<DelayToken> _currentToken;   // of the last delayed change
    std::optional<bool> _delayedVisibility;  // what an unfinished delayed change sets; empty if there is none
    bool _initialized = false, _stateChangeInProgress = false;
};

class ParentViewBehaviour : public BaseParentViewBehaviour, public IViewBehaviour {  // a parent that links itself to a parent of its own
public:
    static void Describe(Engine::TypeBuilder<ParentViewBehaviour>& type);

protected:
    void OnWake() override;
    void OnParentChanged() override;

private:
    bool RelinkOnParentChange = true;
};

}  // namespace Orvik::View
