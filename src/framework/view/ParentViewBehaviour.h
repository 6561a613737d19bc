#pragma once
#include "framework/view/ViewBehaviour.h"

namespace Orvik::View {

void Relink(ABaseViewBehaviour& view, IParentViewBehaviour* parent);  // from its old parent to this one; none: only unlinked

// Children are shown and hidden in the order they were linked, before its own OnShow and OnHide. Whoever is linked while a change runs
// is reached by it; otherwise it is brought into line at once.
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
    bool ChangeWithin(DelayToken& token, bool shows, BaseParentViewBehaviour* parentView) override;
    void OnShowInternal() override;
    void OnHideInternal() override;
    void Init();  // links the authored children; once

private:
    void TellChildren(bool shows);
    void EndSpreadChange();
    void OnLinkedBehaviorDestroyed(ABaseViewBehaviour& child);

    std::vector<Engine::Ref<ABaseViewBehaviour>> _manualChildViewBehaviours, _linkedViewBehaviors;
    std::ptrdiff_t _currentIndex = 0;  // below 0 once the first child has gone in its own hook
    std::size_t _delayedIndex = 0;
    Engine::Ref<DelayToken> _currentToken;  // of a change that goes on in the next frame
    std::optional<bool> _spreadChange;      // shows or hides; some children may know of it, and this one does not yet
    bool _initialized = false, _stateChangeInProgress = false;
};

class ParentViewBehaviour : public BaseParentViewBehaviour, public IViewBehaviour {  // a parent that is itself a child
public:
    static void Describe(Engine::TypeBuilder<ParentViewBehaviour>& type);

protected:
    void OnWake() override;
    void OnParentChanged() override;

private:
    bool RelinkOnParentChange = true;
};

}  // namespace Orvik::View
