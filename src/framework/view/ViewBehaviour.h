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

// The tree of everything visible. A parent tells its linked children to show and to hide; each is really shown when it was told so,
// its object is active and it is not force-hidden. OnShow and OnHide run exactly once for each change.
namespace Orvik::View {
class ABaseViewBehaviour;
class BaseParentViewBehaviour;

enum class ShowState : int { Undefined = 0, Hidden = 1, Showing = 2, Shown = 3, Hiding = 4 };  // the third and last are for subclasses

enum class ViewBehaviourLinkType : int { Dynamic = 0, Manual = 1 };  // finds its parent when it wakes; a parent or code links it
inline std::array<Engine::EnumName, 2> EnumNames(ViewBehaviourLinkType) { return {{{"Dynamic", 0}, {"Manual", 1}}}; }
enum class ViewBehaviourParentType : int { Immediate = 0, Root = 1 };  // the nearest parent; the nearest root
inline std::array<Engine::EnumName, 2> EnumNames(ViewBehaviourParentType) { return {{{"Immediate", 0}, {"Root", 1}}}; }

// Spreads a change of many views over frames: so many are told in any case, further ones while the frame is younger than the limit.
struct DelayToken : Engine::Living {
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
    virtual bool UnlinkViewBehavior(ABaseViewBehaviour& viewBehaviour) = 0;  // does not hide it
    virtual bool IsViewBehaviorLinked(const ABaseViewBehaviour& viewBehaviour) const = 0;
    virtual const std::vector<Engine::Ref<ABaseViewBehaviour>>& ManualChildViewBehaviours() const = 0;  // linked when it wakes
    virtual void SetManualChildViewBehaviours(std::vector<Engine::Ref<ABaseViewBehaviour>> children) = 0;
};
class IRootParentBehaviour : public virtual IParentViewBehaviour {};  // windows, screens, screen roots

class IViewBehaviour {  // a view that is somebody's child, and whose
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

    virtual void OnShowView(BaseParentViewBehaviour* parentView);  // by its parent, or by whoever owns a root; none is fine
    virtual void OnHideView(BaseParentViewBehaviour* parentView);
    // The same within a token's limits; false: call again in a later frame with the same token.
    bool OnShowView(BaseParentViewBehaviour* parentView, DelayToken& token) { return ChangeWithin(token, true, parentView); }
    bool OnHideView(BaseParentViewBehaviour* parentView, DelayToken& token) { return ChangeWithin(token, false, parentView); }
    virtual bool IsExecutionDelayed() const { return false; }  // it needs several frames for it
    virtual void OnLinked(IParentViewBehaviour& parent);
    virtual void OnUnlinked();

    bool IsViewVisible() const { return _isViewVisible; }  // told to be visible
    void SetIsViewVisible(bool visible) { _isViewVisible = visible; }
    bool IsVisible() const { return _showState == View::ShowState::Shown; }
    View::ShowState ShowState() const { return _showState; }
    bool IsLinked() const { return _isLinked; }
    bool ForceHide() const { return _isForceHidden; }
    void SetForceHidden(bool hidden);

    void UnlinkFromParentBehaviour();
    IParentViewBehaviour* GetParentViewBehaviour(ViewBehaviourParentType parentType) const;           // from its own object on
    IParentViewBehaviour* GetParentViewBehaviourExclusive(ViewBehaviourParentType parentType) const;  // from the parent object on
    bool FindAndLinkToParentBehaviour(ViewBehaviourParentType parentType);
    bool FindAndLinkToParentBehaviourExclusive(ViewBehaviourParentType parentType);
    template <class T> T* GetRootParentViewBehaviour() const {
        auto* root = GetSceneObject().GetAbove<IRootParentBehaviour>(true);
        T* typed = dynamic_cast<T*>(root);
        if (root && !typed) ThrowOtherRoot();
        return typed;
    }
    Engine::CallbackList<ABaseViewBehaviour&>& OnDestroyed() { return _onDestroyed; }

protected:
    virtual bool ChangeWithin(DelayToken& token, bool shows, BaseParentViewBehaviour* parentView);
    virtual void OnShow() {}
    virtual void OnHide() {}
    virtual void OnShowInternal() { OnShow(); }
    virtual void OnHideInternal() { OnHide(); }
    void OnEnable() override { UpdateVisibility(View::ShowState::Shown); }
    void OnDisable() override { UpdateVisibility(View::ShowState::Hidden); }
    void OnDestroy() override;
    void UpdateVisibility(View::ShowState desiredState);
    bool MayBeShown() const { return !_isForceHidden && GetSceneObject().IsActiveInHierarchy(); }  // once it is told to

    // What OnShow begins to hear ends when the view is hidden; OnHide has nothing to undo.
    template <class TSignal> void ListenWhileShown(TSignal& signal, typename TSignal::Listener listener) {
        signal.AddListener(WhileShown(std::move(listener)));
    }
    template <class... A>
    void ListenWhileShown(Engine::CallbackList<A...>& event, std::type_identity_t<Engine::Callback<void(A...)>> listener) {
        event.Add(WhileShown(std::move(listener)));
    }

private:
    struct Showing : Engine::Living {};  // from one OnShow to the next OnHide
    template <class... A> Engine::Callback<void(A...)> WhileShown(Engine::Callback<void(A...)> listener) {
        if (!_showing) _showing.emplace();
        return {&*_showing, [listener = std::move(listener)](A... arguments) { listener(std::forward<A>(arguments)...); }};
    }
    [[noreturn]] static void ThrowOtherRoot();

    View::ShowState _showState = View::ShowState::Undefined;
    bool _isViewVisible = false, _isForceHidden = false, _isLinked = false;
    std::optional<Showing> _showing;
    Engine::CallbackList<ABaseViewBehaviour&> _onDestroyed;
};

class AViewBehaviour : public ABaseViewBehaviour, public IViewBehaviour {  // the usual base of leaf views
public:
    static void Describe(Engine::TypeBuilder<AViewBehaviour>& type);

protected:
    void OnWake() override;
    void OnParentChanged() override;

    bool RelinkOnParentChange = false;
};

}  // namespace Orvik::View
