#pragma once
#include <array>
#include <limits>
#include <optional>
#include <utility>

#include "engine/core/Callback.h"
#include "engine/core/EnumName.h"
#include "engine/core/Type.h"
#include "engine/scene/SceneObject.h"
#include "framework/view/EventBehaviour.h"

// The tree of views. A parent view shows and hides the child views that are linked to it. A view is visible while its parent shows it, its
// scene object is active and the view is not force-hidden. OnShow() is called when a view becomes visible. OnHide() is called when a view
// is hidden, even if it has never been visible.
namespace Orvik::View {
class ABaseViewBehaviour;
class BaseParentViewBehaviour;

enum class ShowState : int { Undefined = 0, Hidden = 1, Showing = 2, Shown = 3, Hiding = 4 };  // Showing and Hiding are unused

// Dynamic: when the view wakes, it finds its parent view and links itself. Manual: the parent view or other code links the view.
enum class ViewBehaviourLinkType : int { Dynamic = 0, Manual = 1 };
inline std::array<Engine::EnumName, 2> EnumNames(ViewBehaviourLinkType) { return {{{"Dynamic", 0}, {"Manual", 1}}}; }
// The parent view that a view looks for. Immediate: the nearest IParentViewBehaviour. Root: the nearest IRootParentBehaviour.
enum class ViewBehaviourParentType : int { Immediate = 0, Root = 1 };
inline std::array<Engine::EnumName, 2> EnumNames(ViewBehaviourParentType) { return {{{"Immediate", 0}, {"Root", 1}}}; }

// Spreads the work of showing or hiding many views over several frames. The first `forcedExecutions` views are changed without a time
// limit; parent views do not count. After that, the work pauses until the next frame whenever the current frame has lasted for
// MaxFrameTime.
struct DelayToken : Engine::RefTarget {
    DelayToken() = default;  // no limit
    DelayToken(int forcedExecutions, float maxFrameTime) : RemainingForcedExecutions(forcedExecutions), MaxFrameTime(maxFrameTime) {}
    bool ShouldExecute() const;
    int DecrementForcedExecutions() { return --RemainingForcedExecutions; }

    int RemainingForcedExecutions = std::numeric_limits<int>::max();
    float MaxFrameTime = std::numeric_limits<float>::max();  // seconds
};

class IParentViewBehaviour {
public:
    virtual ~IParentViewBehaviour() = default;
    virtual bool LinkViewBehavior(ABaseViewBehaviour& viewBehaviour) = 0;
    virtual bool UnlinkViewBehavior(ABaseViewBehaviour& viewBehaviour) = 0;  // does not hide the view
    virtual bool IsViewBehaviorLinked(const ABaseViewBehaviour& viewBehaviour) const = 0;
    // The views in this list are linked when the parent view wakes, or earlier if another view is linked first. Later changes of the list
    // are ignored.
    virtual const std::vector<Engine::Ref<ABaseViewBehaviour>>& ManualChildViewBehaviours() const = 0;
    virtual void SetManualChildViewBehaviours(std::vector<Engine::Ref<ABaseViewBehaviour>> children) = 0;
};
// The parent views that ViewBehaviourParentType::Root refers to: controllers of windows and screens, and parent views on root objects of a
// screen's scene.
class IRootParentBehaviour : public virtual IParentViewBehaviour {};

class IViewBehaviour {  // settings that determine how a view is linked to its parent view
public:
    virtual ~IViewBehaviour() = default;
    ViewBehaviourLinkType LinkType() const { return _linkType; }
    void SetLinkType(ViewBehaviourLinkType type) { _linkType = type; }
    ViewBehaviourParentType ParentType() const { return _parentType; }
    void SetParentType(ViewBehaviourParentType type) { _parentType = type; }

protected:
    ViewBehaviourLinkType _linkType = ViewBehaviourLinkType::Dynamic;
    ViewBehaviourParentType _parentType = ViewBehaviourParentType::Immediate;
};

class ABaseViewBehaviour : public EventBehaviour {
public:
    static constexpr std::string_view UNLINK_VIEW_REQUEST_EVENT = "__VIEW_UNLINK__";
    static void Describe(Engine::TypeBuilder<ABaseViewBehaviour>& type);

    // parentView may be null. OnHideView() is also called when the view is destroyed while it is shown by its parent.
    virtual void OnShowView(BaseParentViewBehaviour* parentView);
    virtual void OnHideView(BaseParentViewBehaviour* parentView);
    // With a token, these functions stop and return false when the token allows no more changes in this frame. Then call the function again
    // in the next frame, with the same token.
    bool OnShowView(BaseParentViewBehaviour* parentView, DelayToken& token) { return SetVisibleIncrementally(token, true, parentView); }
    bool OnHideView(BaseParentViewBehaviour* parentView, DelayToken& token) { return SetVisibleIncrementally(token, false, parentView); }
    virtual bool IsExecutionDelayed() const { return false; }  // true if showing or hiding with a DelayToken may take several frames
    virtual void OnLinked(IParentViewBehaviour& parent);
    virtual void OnUnlinked();

    bool IsViewVisible() const { return _isViewVisible; }  // true if the parent shows the view, even if it is force-hidden or inactive
    void SetIsViewVisible(bool visible) { _isViewVisible = visible; }
    bool IsVisible() const { return _showState == View::ShowState::Shown; }
    View::ShowState ShowState() const { return _showState; }
    bool IsLinked() const { return _isLinked; }
    bool ForceHide() const { return _isForceHidden; }
    void SetForceHidden(bool hidden);

    void UnlinkFromParentBehaviour();
    // These functions look for a parent view on this scene object and its ancestors. "Exclusive" skips this scene object.
    IParentViewBehaviour* GetParentViewBehaviour(ViewBehaviourParentType parentType) const;
    IParentViewBehaviour* GetParentViewBehaviourExclusive(ViewBehaviourParentType parentType) const;
    bool FindAndLinkToParentBehaviour(ViewBehaviourParentType parentType);
    bool FindAndLinkToParentBehaviourExclusive(ViewBehaviourParentType parentType);
    template <class T> T* GetRootParentViewBehaviour() const {
        auto* root = GetSceneObject().FindUpwards<IRootParentBehaviour>(/*includeInactive=*/true);
        T* typedRoot = dynamic_cast<T*>(root);
        if (root && !typedRoot) ThrowWrongRootType();
        return typedRoot;
    }
    Engine::CallbackList<ABaseViewBehaviour&>& OnDestroyed() { return _onDestroyed; }

protected:
    virtual bool SetVisibleIncrementally(DelayToken& token, bool visible, BaseParentViewBehaviour* parentView);
    virtual void OnShow() {}
    virtual void OnHide() {}
    virtual void OnShowInternal() { OnShow(); }
    virtual void OnHideInternal() { OnHide(); }
    void OnEnable() override { UpdateVisibility(View::ShowState::Shown); }
    void OnDisable() override { UpdateVisibility(View::ShowState::Hidden); }
    void OnDestroy() override;
    void UpdateVisibility(View::ShowState desiredState);
    bool CanBeShown() const { return !_isForceHidden && GetSceneObject().IsActiveInHierarchy(); }

    // For use in OnShow(): the listener is called until the view is hidden.
    template <class TSignal> void ListenWhileShown(TSignal& signal, typename TSignal::Listener listener) {
        signal.AddListener(WhileShown(std::move(listener)));
    }
    template <class... A>
    void ListenWhileShown(Engine::CallbackList<A...>& event, std::type_identity_t<Engine::Callback<void(A...)>> listener) {
        event.Add(WhileShown(std::move(listener)));
    }

private:
    struct ListenerOwner : Engine::RefTarget {};  // when the owner is destroyed, its callbacks are no longer called
    template <class... A> Engine::Callback<void(A...)> WhileShown(Engine::Callback<void(A...)> listener) {
        if (!_listenerOwner) _listenerOwner.emplace();
        return {&*_listenerOwner, [listener = std::move(listener)](A... arguments) { listener(std::forward<A>(arguments)...); }};
    }
    [[noreturn]] static void ThrowWrongRootType();

    View::ShowState _showState = View::ShowState::Undefined;
    bool _isViewVisible = false, _isForceHidden = false, _isLinked = false;
    std::optional<ListenerOwner> _listenerOwner;  // owner of the ListenWhileShown() callbacks; destroyed when the view is hidden
    Engine::CallbackList<ABaseViewBehaviour&> _onDestroyed;
};

class AViewBehaviour : public ABaseViewBehaviour, public IViewBehaviour {  // a view without child views
public:
    static void Describe(Engine::TypeBuilder<AViewBehaviour>& type);

protected:
    void OnWake() override;
    void OnParentChanged() override;

    bool RelinkOnParentChange = false;
};

}  // namespace Orvik::View
