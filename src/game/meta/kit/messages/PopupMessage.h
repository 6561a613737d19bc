#pragma once
#include <memory>
#include <vector>

#include "engine/core/MathTypes.h"
#include "engine/core/Signal.h"
#include "engine/motion/Tween.h"
#include "engine/scene/Component.h"
#include "engine/text/Localization.h"

namespace Engine {
class CanvasGroup;
class Image;
class RectTransform;
class RichTextLabel;
class Sprite;
}  // namespace Engine
namespace Orvik::SequenceActions {
class ASequenceAction;
}

// Announcements that cover the whole screen until the player taps. They are shown one after the other. While a window is open, their
// animations are paused.
//
//     AGame::Service<ViewExtensions>()->ShowPopupMessage(_FeatureUnlocked, PopupMessageContext{.TitleLocalized = ...});
namespace Kelmar::UI {

struct APopupMessageContext {
    Engine::Ref<Engine::RectTransform> FlyInTarget = {};  // the icon flies to this target when the message disappears; may be null
    Engine::Callback<void()> FlyInTargetReachedCallback = {};
};
// If a field is empty, the message shows the text or icon of its template.
struct PopupMessageContext : APopupMessageContext {
    Engine::LocalizedString TitleLocalized = {}, SubTitleLocalized = {};
    Engine::Ref<Engine::Sprite> Icon = {};
};

class APopupMessageController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<APopupMessageController>& type);
    // Converts a frame number at 60 frames per second to seconds.
    static constexpr float Frame(int frameIndex) { return static_cast<float>(frameIndex) / 60; }

    Engine::Signal<> CompletedSignal;  // dispatched _DestroyDelay seconds after the message has disappeared

protected:
    void OnWake() override;
    void OnDestroy() override;
    void Initialize(const APopupMessageContext& context);  // queues the message, which stays invisible until its turn
    virtual void SetInitialState(const APopupMessageContext& context);
    virtual Engine::TweenSequence AnimateIn(const APopupMessageContext& context);
    virtual Engine::TweenSequence AnimateOut(const APopupMessageContext& context);

private:
    void SetBlocksInput(bool blocks);
    void AddIconFlight(Engine::TweenSequence& sequence, const APopupMessageContext& context);
    Engine::Tween MoveIconTo(const Engine::Ref<Engine::RectTransform>& target, float duration);
    void AddGlow(Engine::TweenSequence& sequence, const Engine::Ref<Engine::RectTransform>& target);
    Engine::Vec2 GetTargetPosition(
        const Engine::Ref<Engine::RectTransform>& target) const;  // returns the position of the icon if `target` is null
    void OnAnimatedOut();
    void QueueAction(std::shared_ptr<Orvik::SequenceActions::ASequenceAction> action, const char* id);

    float _DestroyDelay = 1;
    Engine::Ref<Engine::CanvasGroup> _BackgroundCanvasGroup;
    Engine::Ref<Engine::RectTransform> _BackgroundPanelTransform, _TitleRoot, _SubtitleRoot;
    // The icon and the glow must be anchored to the center of the canvas, because they move to the canvas position of the target.
    Engine::Ref<Engine::RectTransform> _IconRoot, _GlowRoot;
    Engine::Ref<Engine::Image> _GlowImage;
    Engine::Ref<Engine::RichTextLabel> _TapToContinueText;
    Engine::Vec3 _backgroundPanelScale{1}, _titleScale{1}, _subtitleScale{1}, _iconScale{1};
    std::vector<std::weak_ptr<Orvik::SequenceActions::ASequenceAction>> _queuedActions;
};
template <class TContext> class APopupMessageControllerOf : public APopupMessageController {
public:
    using Context = TContext;
    static void Describe(Engine::TypeBuilder<APopupMessageControllerOf>& type) {
        type.template Name<TContext>("Kelmar.UI.APopupMessageController").template Base<APopupMessageController>();
    }
    void Initialize(const TContext& context) { APopupMessageController::Initialize(context); }

protected:
    virtual void ApplyContext(const TContext& context) = 0;  // sets the texts and images of the message
    void SetInitialState(const APopupMessageContext& context) override {
        APopupMessageController::SetInitialState(context);
        ApplyContext(static_cast<const TContext&>(context));
    }
};

class PopupMessageController : public APopupMessageControllerOf<PopupMessageContext> {
public:
    static void Describe(Engine::TypeBuilder<PopupMessageController>& type);

protected:
    void ApplyContext(const PopupMessageContext& context) override;

private:
    Engine::Ref<Engine::RichTextLabel> _TitleText, _SubtitleText;
    Engine::Ref<Engine::Image> _IconImage;
};

}  // namespace Kelmar::UI
