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

// The tree of views. A parent shows and hides the children that are linked to it. A view is visible if its parent shows it, its object is
// active and it is not force-hidden. OnShow and OnHide are called once for each change; a view that starts hidden also gets an OnHide.
namespace Orvik::View {
class ABaseViewBehaviour;
class BaseParentViewBehaviour;

enum class ShowState : int { Undefined = 0, Hidden = 1, Showing = 2, Shown = 3, Hiding = 4 };  // Showing and Hiding are never set

// Dynamic: the view finds its parent and links itself when it wakes. Manual: its parent or other code links it.
enum class ViewBehaviourLinkType : int { Dynamic = 0, Manual = 1 };
inline std::array<Engine::EnumName, 2> EnumNames(ViewBehaviourLinkType) { return {{{"Dynamic", 0}, {"Manual", 1}}}; }
// The parent to find: the nearest IParentViewBehaviour, or the nearest IRootParentBehaviour.
enum class ViewBehaviourParentType : int { Immediate = 0, Root = 1 };
inline std::array<Engine::EnumName, 2> EnumNames(ViewBehaviourParentType) { return {{{"Immediate", 0}, {"Root", 1}}}; }

// Spreads the showing or hiding of many views over several frames. In each frame, views are changed as long as forced executions remain
// or the frame is younger than MaxFrameTime.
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
    virtual const std::vector<Engine::Ref<ABaseViewBehaviour>>& ManualChildViewBehaviours() const = 0;  // linked when the parent wakes
    virtual void SetManualChildViewBehaviours(std::vector<Engine::Ref<ABaseViewBehaviour>> children) = 0;
};
class IRootParentBehaviour : public virtual IParentViewBehaviour {};  // implemented by windows, screens and screen roots

class IViewBehaviour {  // says how a view is linked to a parent, and to which one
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

    // Called by the parent or, for a view without parent, by its owner. parentView may be null.
    virtual void OnShowView(BaseParentViewBehaviour* parentView);
    virtual void OnHideView(BaseParentViewBehaviour* parentView);
    // Like the two above, but within the limits of the token. If they return false, call them again in a later frame with the same token.
    bool OnShowView(BaseParentViewBehaviour* parentView, DelayToken& token) { return SetVisibleIncrementally(token, true, parentView); }
    bool OnHideView(BaseParentViewBehaviour* parentView, DelayToken& token) { return SetVisibleIncrementally(token, false, parentView); }
    virtual bool IsExecutionDelayed() const { return false; }  // true if a change with a DelayToken may take several frames
    virtual void OnLinked(IParentViewBehaviour& parent);
    virtual void OnUnlinked();

    bool IsViewVisible() const { return _isViewVisible; }  // shown by its parent, but perhaps force-hidden or inactive
    void SetIsViewVisible(bool visible) { _isViewVisible = visible; }
    bool IsVisible() const { return _showState == View::ShowState::Shown; }
    View::ShowState ShowState() const { return _showState; }
    bool IsLinked() const { return _isLinked; }
    bool ForceHide() const { return _isForceHidden; }
    void SetForceHidden(bool hidden);

    void UnlinkFromParentBehaviour();
    // Search the object and all objects above it; Exclusive leaves out the object itself.
    IParentViewBehaviour* GetParentViewBehaviour(ViewBehaviourParentType parentType) const;
    IParentViewBehaviour* GetParentViewBehaviourExclusive(ViewBehaviourParentType parentType) const;
    bool FindAndLinkToParentBehaviour(ViewBehaviourParentType parentType);
    bool FindAndLinkToParentBehaviourExclusive(ViewBehaviourParentType parentType);
    template <class T> T* GetRootParentViewBehaviour() const {
        auto* root = GetSceneObject().FindUpwards<IRootParentBehaviour>(true);
        T* typed = dynamic_cast<T*>(root);
        if (root && !typed) ThrowWrongRootType();
        return typed;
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

    // For use in OnShow: adds a listener that is no longer called once the view is hidden.
    template <class TSignal> void ListenWhileShown(TSignal& signal, typename TSignal::Listener listener) {
        signal.AddListener(WhileShown(std::move(listener)));
    }
    template <class... A>
    void ListenWhileShown(Engine::CallbackList<A...>& event, std::type_identity_t<Engine::Callback<void(A...)>> listener) {
        event.Add(WhileShown(std::move(listener)));
    }

private:
    struct ListenerOwner : Engine::RefTarget {};  // a callback is only called while its owner exists
    template <class... A> Engine::Callback<void(A...)> WhileShown(Engine::Callback<void(A...)> listener) {
        if (!_listenerOwner) _listenerOwner.emplace();
        return {&*_listenerOwner, [listener = std::move(listener)](A... arguments) { listener(std::forward<A>(arguments)...); }};
    }
    [[noreturn]] static void ThrowWrongRootType();

    View::ShowState _showState = View::ShowState::Undefined;
    bool _isViewVisible = false, _isForceHidden = false, _isLinked = false;
    std::optional<ListenerOwner> _listenerOwner;  // destroyed when the view is hidden
    Engine::CallbackList<ABaseViewBehaviour&> _onDestroyed;
};

class AViewBehaviour : public ABaseViewBehaviour, public IViewBehaviour {  // base class of most views without children
public:
    static void Describe(Engine::TypeBuilder<AViewBehaviour>& type);

protected:
    void OnWake() override;
    void OnParentChanged() override;

    bool RelinkOnParentChange = false;
};

}  // namespace Orvik::View
