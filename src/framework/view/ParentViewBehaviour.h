#pragma once
#include "framework/view/ViewBehaviour.h"

namespace Orvik::View {

// Moves the view from its current parent view to `parent`. If `parent` is null, the view has no parent afterwards.
void Relink(ABaseViewBehaviour& view, IParentViewBehaviour* parent);

// A view with child views. When the parent is shown or hidden, its children are shown or hidden before OnShow() or OnHide() of the parent
// is called. Link children before OnShow() is called: a child that is linked in OnShow() may stay hidden until the parent is shown again.
class BaseParentViewBehaviour : public ABaseViewBehaviour, public virtual IParentViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<BaseParentViewBehaviour>& type);

    bool LinkViewBehavior(ABaseViewBehaviour& child) override;
    bool UnlinkViewBehavior(ABaseViewBehaviour& child) override;
    bool IsViewBehaviorLinked(const ABaseViewBehaviour& view) const override;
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
    bool SetVisibleIncrementally(DelayToken& timeBudget, bool visible, BaseParentViewBehaviour* parentView) override;
    void OnShowInternal() override;
    void OnHideInternal() override;
    void Init();  // links ManualChildViewBehaviours(); later calls do nothing

private:
    void ShowOrHideNewChild(ABaseViewBehaviour& child);
    void HideChildIfInactive(Engine::Ref<ABaseViewBehaviour> child);
    void SetChildrenVisible(bool visible);
    void AdjustLoopIndices(std::size_t removedIndex);
    void StartOrContinueDelayedChange(DelayToken& timeBudget, bool visible);
    enum class ChildrenProgress { Unfinished, Finished, Cancelled };  // Cancelled: a child has shown or hidden this view in the meantime
    ChildrenProgress ShowOrHideNextChildren(DelayToken& timeBudget, bool visible);
    void ContinueAfterChild(const ABaseViewBehaviour* child);
    void EndDelayedChange();
    void OnLinkedBehaviorDestroyed(ABaseViewBehaviour& child);

    std::vector<Engine::Ref<ABaseViewBehaviour>> _manualChildViewBehaviours, _linkedViewBehaviors;
    // Index of the child that SetChildrenVisible() is showing or hiding. If the first child unlinks itself, the index becomes -1 until the
    // loop continues.
    std::ptrdiff_t _currentIndex = 0;
    bool _initialized = false, _stateChangeInProgress = false;

    // State of a delayed change, which uses a DelayToken to show or hide the children over several frames.
    std::size_t _nextDelayedChildIndex = 0;  // index of the next child to show or hide
    Engine::Ref<DelayToken> _currentToken;
    std::optional<bool> _targetVisibility;  // the visibility that the delayed change gives to the children; empty if no change is running
};

// A parent view that can itself be the child of another parent view.
class ParentViewBehaviour : public BaseParentViewBehaviour, public IViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ParentViewBehaviour>& type);

protected:
    void OnWake() override;
    void OnParentChanged() override;

private:
    bool RelinkOnParentChange = true;
};

}  // namespace Orvik::View
