#include "game/meta/kit/messages/PopupMessage.h"

#include "engine/motion/TransformTweens.h"
#include "engine/motion/Tweens.h"
#include "engine/motion/UiTweens.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Label.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "framework/core/RectExtensions.h"
#include "framework/core/SceneExtensions.h"
#include "framework/data/TweenExtensions.h"
#include "framework/sequencing/sequencer/Sequencer.h"
#include "game/meta/kit/ModularWindow.h"
#include "game/meta/kit/messages/PopupMessageActions.h"

using namespace Engine;
using namespace Orvik::Core::ExtensionMethods;
using Orvik::Utils::GraphicExtensionMethods;

namespace Kelmar::UI {

void APopupMessageController::Describe(TypeBuilder<APopupMessageController>& type) {
    type.Base<Component>()
        .Field<&APopupMessageController::_DestroyDelay>("_DestroyDelay")
        .Field<&APopupMessageController::_BackgroundCanvasGroup>("_BackgroundCanvasGroup")
        .Field<&APopupMessageController::_BackgroundPanelTransform>("_BackgroundPanelTransform")
        .Field<&APopupMessageController::_TitleRoot>("_TitleRoot")
        .Field<&APopupMessageController::_SubtitleRoot>("_SubtitleRoot")
        .Field<&APopupMessageController::_IconRoot>("_IconRoot")
        .Field<&APopupMessageController::_GlowImage>("_GlowImage")
        .Field<&APopupMessageController::_GlowRoot>("_GlowRoot")
        .Field<&APopupMessageController::_TapToContinueText>("_TapToContinueText");
}
void APopupMessageController::OnWake() {
    _backgroundPanelScale = _BackgroundPanelTransform->LocalScale();
    _titleScale = _TitleRoot->LocalScale();
    _subtitleScale = _SubtitleRoot->LocalScale();
    _iconScale = _IconRoot->LocalScale();
}
void APopupMessageController::OnDestroy() {
    // Remove the actions from the sequencer. Otherwise, they would block all pop-ups behind this message.
    for (const auto& queuedAction : _queuedActions)
        if (const auto action = queuedAction.lock()) action->Kill();
}

void APopupMessageController::Initialize(const APopupMessageContext& context) {
    SetInitialState(context);
    constexpr float Delay = 0;
    QueueAction(std::make_shared<PopupMessageSequenceAction>(AnimateIn(context), Delay), "PopUpMessageAnimateIn");
    QueueAction(std::make_shared<WaitForTapSequenceAction>(), "PopUpMessageWaitForTap");
    QueueAction(std::make_shared<PopupMessageSequenceAction>(AnimateOut(context), Delay), "PopUpMessageAnimateOut");
}
void APopupMessageController::QueueAction(std::shared_ptr<Orvik::SequenceActions::ASequenceAction> action, const char* id) {
    action->StringID = id;
    _queuedActions.emplace_back(action);
    Orvik::Core::AGame::RequiredService<Orvik::SequenceActions::ISequencer>().Append(std::move(action), SequencerTrackID::POP_UPS);
}
void APopupMessageController::SetInitialState(const APopupMessageContext&) {
    _BackgroundCanvasGroup->SetAlpha(0);
    SetBlocksInput(false);

    // Fold the panel vertically and the texts horizontally. AnimateIn() unfolds them to their original scales.
    _BackgroundPanelTransform->SetLocalScale({_backgroundPanelScale.x, 0, _backgroundPanelScale.z});
    _TitleRoot->SetLocalScale({0, _titleScale.y, _titleScale.z});
    _SubtitleRoot->SetLocalScale({0, _subtitleScale.y, _subtitleScale.z});
    _IconRoot->SetLocalScale({0, 0, 1});

    _GlowRoot->SetLocalScale({1, 1, 1});
    GraphicExtensionMethods::SetAlpha(*_GlowImage, 0);
    GraphicExtensionMethods::SetAlpha(*_TapToContinueText, 0);
}
void APopupMessageController::SetBlocksInput(bool blocks) { _BackgroundCanvasGroup->SetBlocksRaycasts(blocks); }

// ---- Animations

TweenSequence APopupMessageController::AnimateIn(const APopupMessageContext&) {
    // The background appears first, then the icon, the title and the subtitle.
    TweenSequence sequence = Tweens::Sequence(*this);
    sequence.InsertCallback(0, {this, [this] { SetBlocksInput(true); }});
    sequence.Insert(0, Tweens::Fade(*_BackgroundCanvasGroup, 1, Frame(30)));
    sequence.Insert(0, Tweens::Scale(*_BackgroundPanelTransform, _backgroundPanelScale, Frame(20)));
    sequence.Insert(Frame(20), Tweens::Scale(*_IconRoot, _iconScale, Frame(19)));
    sequence.Insert(Frame(30), Tweens::Scale(*_TitleRoot, _titleScale, Frame(20)));
    sequence.Insert(Frame(35), Tweens::Scale(*_SubtitleRoot, _subtitleScale, Frame(20)));

    // Finally, ask the player to tap.
    sequence.Append(Tweens::Fade(*_TapToContinueText, 1, 0.33f));
    return sequence;
}
TweenSequence APopupMessageController::AnimateOut(const APopupMessageContext& context) {
    // Fold the texts and the panel, and fade out the background.
    constexpr float FoldSeconds = Frame(9), BackgroundFadeSeconds = Frame(21);
    constexpr float BackgroundStartTime = Frame(5), BackgroundEndTime = Frame(26);
    TweenSequence sequence = Tweens::Sequence(*this);
    sequence.Insert(0, Tweens::Fade(*_TapToContinueText, 0, 0.1f));
    sequence.Insert(0, Tweens::ScaleY(*_TitleRoot, 0, FoldSeconds));
    sequence.Insert(0, Tweens::ScaleY(*_SubtitleRoot, 0, FoldSeconds));
    sequence.Insert(BackgroundStartTime, Tweens::ScaleY(*_BackgroundPanelTransform, 0, FoldSeconds));
    sequence.Insert(BackgroundStartTime, Tweens::Fade(*_BackgroundCanvasGroup, 0, BackgroundFadeSeconds));
    sequence.InsertCallback(BackgroundEndTime, {this, [this] { SetBlocksInput(false); }});

    if (context.FlyInTarget) AddIconFlight(sequence, context);
    sequence.AppendCallback({this, &APopupMessageController::OnAnimatedOut});
    return sequence;
}
Vec2 APopupMessageController::GetTargetPosition(const Ref<RectTransform>& target) const {
    return target ? Vec2(RectTransformExtensions::GetCanvasPosition(*target)) : _IconRoot->AnchoredPosition();
}
static void PlayPopUpAnimation(RectTransform& target) {
    target.SetLocalScale(Vec3(0));
    Tweens::Scale(target, 1, 0.3f).SetEase(Ease::OutBack);
}
void APopupMessageController::AddIconFlight(TweenSequence& sequence, const APopupMessageContext& context) {
    constexpr float ShrinkSeconds = Frame(17), ArrivalTime = Frame(20), DisappearTime = Frame(23);
    const Ref<RectTransform> target = context.FlyInTarget;
    sequence.Insert(0, MoveIconTo(target, ArrivalTime));
    sequence.Insert(0, Tweens::Scale(*_IconRoot, 0.3f, ShrinkSeconds));

    // The target pops up when the icon reaches it. Shortly afterwards, the icon disappears.
    const auto onTargetReached = [target, callback = context.FlyInTargetReachedCallback] {
        callback();
        if (target) PlayPopUpAnimation(*target);  // the target may have been destroyed
    };
    sequence.InsertCallback(ArrivalTime, {this, onTargetReached});
    sequence.InsertCallback(DisappearTime, {this, [this] { _IconRoot->SetLocalScale(Vec3(0)); }});
    AddGlow(sequence, target);
}
struct IconFlight {
    Vec2 Start, End;
};
Tween APopupMessageController::MoveIconTo(const Ref<RectTransform>& target, float duration) {
    // The target may still move, so the position of the target is read when the icon starts to fly.
    const auto startFlight = [this, target] { return IconFlight{_IconRoot->AnchoredPosition(), GetTargetPosition(target)}; };
    const auto moveIcon = [this](const IconFlight& flight, float progress) {
        _IconRoot->SetAnchoredPosition(glm::mix(flight.Start, flight.End, progress));
    };
    return Tweens::Custom(*_IconRoot, startFlight, moveIcon, duration).SetEase(Ease::InCubic);
}
// A glow appears at the target and fades out.
void APopupMessageController::AddGlow(TweenSequence& sequence, const Ref<RectTransform>& target) {
    constexpr float GlowTime = Frame(30), GlowPeakTime = Frame(34), GlowRiseSeconds = Frame(4);
    sequence.InsertCallback(0, {this, [this, target] { _GlowRoot->SetAnchoredPosition(GetTargetPosition(target)); }});
    sequence.Insert(GlowTime, Tweens::Scale(*_GlowRoot, 1.2f, GlowRiseSeconds));
    sequence.Insert(GlowTime, Tweens::Fade(*_GlowImage, 1, GlowRiseSeconds));
    sequence.Insert(GlowPeakTime, Tweens::Scale(*_GlowRoot, 2, Frame(18)));
    sequence.Insert(GlowPeakTime, Tweens::Fade(*_GlowImage, 0, Frame(18)));
}
void APopupMessageController::OnAnimatedOut() {
    _IconRoot->GetSceneObject().SetActive(false);
    ComponentExtensions::InvokeAfterTime(*this, {this, [this] { CompletedSignal.Dispatch(); }}, _DestroyDelay);
}

// ---- PopupMessageController

void PopupMessageController::Describe(TypeBuilder<PopupMessageController>& type) {
    type.Base<APopupMessageControllerOf<PopupMessageContext>>()
        .Field<&PopupMessageController::_TitleText>("_TitleText")
        .Field<&PopupMessageController::_SubtitleText>("_SubtitleText")
        .Field<&PopupMessageController::_IconImage>("_IconImage");
}
void PopupMessageController::ApplyContext(const PopupMessageContext& context) {
    if (context.TitleLocalized.HasValue()) _TitleText->SetText(context.TitleLocalized.ToText());
    if (context.SubTitleLocalized.HasValue()) _SubtitleText->SetText(context.SubTitleLocalized.ToText());
    if (context.Icon) _IconImage->SetSprite(context.Icon);
}

}  // namespace Kelmar::UI
