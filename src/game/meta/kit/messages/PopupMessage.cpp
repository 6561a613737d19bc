#include "game/meta/kit/messages/PopupMessage.h"

#include <array>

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
    // Otherwise the sequencer would still wait for a tap on this message, and block all messages behind it.
    for (const auto& queued : _actions)
        if (const auto action = queued.lock()) action->Kill();
}

void APopupMessageController::Initialize(const APopupMessageContext& context) {
    SetInitialState(context);
    Append(std::make_shared<PopupMessageSequenceAction>(AnimateIn(context), 0), "PopUpMessageAnimateIn");
    Append(std::make_shared<WaitForTapSequenceAction>(), "PopUpMessageWaitForTap");
    Append(std::make_shared<PopupMessageSequenceAction>(AnimateOut(context), 0), "PopUpMessageAnimateOut");
}
void APopupMessageController::Append(std::shared_ptr<Orvik::SequenceActions::ASequenceAction> action, const char* id) {
    action->StringID = id;
    _actions.emplace_back(action);
    Orvik::Core::AGame::RequiredService<Orvik::SequenceActions::ISequencer>().Append(std::move(action), SequencerTrackID::POP_UPS);
}
void APopupMessageController::SetInitialState(const APopupMessageContext&) {
    _BackgroundCanvasGroup->SetAlpha(0);
    SetBlocksInput(false);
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
    TweenSequence sequence = Tweens::Sequence(*this);
    sequence.InsertCallback(0, {this, [this] { SetBlocksInput(true); }});
    sequence.Insert(0, Tweens::Fade(*_BackgroundCanvasGroup, 1, Frame(30)));
    sequence.Insert(0, Tweens::Scale(*_BackgroundPanelTransform, _backgroundPanelScale, Frame(20)));
    sequence.Insert(Frame(20), Tweens::Scale(*_IconRoot, _iconScale, Frame(19)));
    sequence.Insert(Frame(30), Tweens::Scale(*_TitleRoot, _titleScale, Frame(20)));
    sequence.Insert(Frame(35), Tweens::Scale(*_SubtitleRoot, _subtitleScale, Frame(20)));
    sequence.Append(Tweens::Fade(*_TapToContinueText, 1, 0.33f));
    return sequence;
}
TweenSequence APopupMessageController::AnimateOut(const APopupMessageContext& context) {
    TweenSequence sequence = Tweens::Sequence(*this);
    sequence.Insert(0, Tweens::Fade(*_TapToContinueText, 0, 0.1f));
    sequence.Insert(Frame(5), Tweens::Fade(*_BackgroundCanvasGroup, 0, Frame(21)));
    sequence.InsertCallback(Frame(26), {this, [this] { SetBlocksInput(false); }});
    sequence.Insert(Frame(5), Tweens::ScaleY(*_BackgroundPanelTransform, 0, Frame(9)));
    sequence.Insert(0, Tweens::ScaleY(*_TitleRoot, 0, Frame(9)));
    sequence.Insert(0, Tweens::ScaleY(*_SubtitleRoot, 0, Frame(9)));
    if (context.FlyInTarget) FlyIcon(sequence, context);
    sequence.AppendCallback({this, &APopupMessageController::OnAnimatedOut});
    return sequence;
}
void APopupMessageController::FlyIcon(TweenSequence& sequence, const APopupMessageContext& context) {
    // Called when the icon takes off: the target may still be moving while the sequence is built.
    const auto targetPosition = [this, target = context.FlyInTarget] {
        return target ? Vec2(RectTransformExtensions::GetCanvasPosition(*target)) : _IconRoot->AnchoredPosition();
    };
    const auto findEnds = [this, targetPosition] { return std::array{_IconRoot->AnchoredPosition(), targetPosition()}; };
    const auto moveIcon = [this](const std::array<Vec2, 2>& ends, float progress) {
        _IconRoot->SetAnchoredPosition(glm::mix(ends[0], ends[1], progress));
    };
    sequence.Insert(0, Tweens::Custom(*_IconRoot, findEnds, moveIcon, Frame(20)).SetEase(Ease::InCubic));
    sequence.Insert(0, Tweens::Scale(*_IconRoot, 0.3f, Frame(17)));
    sequence.InsertCallback(Frame(20), {this, [target = context.FlyInTarget, reached = context.FlyInTargetReachedCallback] {
                                            reached();
                                            if (!target) return;  // destroyed together with its screen
                                            target->SetLocalScale(Vec3(0));
                                            Tweens::Scale(*target, 1, 0.3f).SetEase(Ease::OutBack);
                                        }});
    sequence.InsertCallback(Frame(23), {this, [this] { _IconRoot->SetLocalScale(Vec3(0)); }});
    sequence.InsertCallback(0, {this, [this, targetPosition] { _GlowRoot->SetAnchoredPosition(targetPosition()); }});
    sequence.Insert(Frame(30), Tweens::Scale(*_GlowRoot, 1.2f, Frame(4)));
    sequence.Insert(Frame(30), Tweens::Fade(*_GlowImage, 1, Frame(4)));
    sequence.Insert(Frame(34), Tweens::Scale(*_GlowRoot, 2, Frame(18)));
    sequence.Insert(Frame(34), Tweens::Fade(*_GlowImage, 0, Frame(18)));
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
void PopupMessageController::Fill(const PopupMessageContext& context) {
    if (context.TitleLocalized.HasValue()) _TitleText->SetText(context.TitleLocalized.ToText());
    if (context.SubTitleLocalized.HasValue()) _SubtitleText->SetText(context.SubTitleLocalized.ToText());
    if (context.Icon) _IconImage->SetSprite(context.Icon);
}

}  // namespace Kelmar::UI
