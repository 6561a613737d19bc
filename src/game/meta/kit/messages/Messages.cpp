#include "game/meta/kit/messages/Messages.h"

#include "engine/core/ProcessState.h"
#include "engine/motion/TransformTweens.h"
#include "engine/motion/UiTweens.h"
#include "engine/platform/Device.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "engine/ui/Canvas.h"
#include "framework/core/game/KelmarGame.h"
#include "framework/data/ObjectPools.h"
#include "framework/data/TweenExtensions.h"

using namespace Engine;

namespace Kelmar::UI {

void AlertMessagePreset::Describe(TypeBuilder<AlertMessagePreset>& type) {
    type.Base<DataAsset>().Field<&AlertMessagePreset::message>("message").Field<&AlertMessagePreset::textColor>("textColor");
}
void AlertMessageDisplay::Describe(TypeBuilder<AlertMessageDisplay>& type) {
    type.Base<AServiceManager<AlertMessageDisplay>>()
        .Field<&AlertMessageDisplay::box>("box")
        .Field<&AlertMessageDisplay::textField>("textField")
        .Field<&AlertMessageDisplay::textFieldLocalize>("textFieldLocalize")
        .Field<&AlertMessageDisplay::textCanvasGroup>("textCanvasGroup")
        .Field<&AlertMessageDisplay::tweenDuration>("tweenDuration");
}
void AlertMessageDisplay::OnStart() {
    box->SetLocalScale({});
    textCanvasGroup->SetAlpha(0);
}
Tween AlertMessageDisplay::ShowMessage(Ref<AlertMessagePreset> message) {
    Tweens::Kill(*box);
    TweenSequence sequence = Tweens::Sequence(*box);
    sequence.SetUnscaled();
    const Vec3 scale = box->LocalScale();
    const bool isShown = scale.x * scale.y * scale.z > 0;
    if (isShown) sequence.Append(HideAnimation());
    sequence.AppendCallback({this, [this, message] {
                                 textFieldLocalize->SetTerm(message->message.Term);
                                 textField->SetColor(message->textColor);
                             }});
    sequence.Append(Tweens::Scale(*box, 1, tweenDuration).SetEase(Ease::OutBack));
    sequence.Join(Tweens::Fade(*textCanvasGroup, 1, tweenDuration * 0.5f).SetEase(Ease::InOutCubic).SetDelay(tweenDuration * 0.5f));
    return sequence;
}
Tween AlertMessageDisplay::HideMessage() {
    Tweens::Kill(*box);
    return HideAnimation();
}
Tween AlertMessageDisplay::HideAnimation() {
    TweenSequence sequence = Tweens::Sequence(*box);
    sequence.SetUnscaled();
    sequence.Append(Tweens::Scale(*box, 0, tweenDuration).SetEase(Ease::InBack));
    sequence.Join(Tweens::Fade(*textCanvasGroup, 0, tweenDuration * 0.5f).SetEase(Ease::InOutCubic));
    return sequence;
}

void HintMessageController::Describe(TypeBuilder<HintMessageController>& type) {
    type.Base<Component>()
        .Field<&HintMessageController::MessageLocalize>("MessageLocalize")
        .Field<&HintMessageController::MessageText>("MessageText")
        .Field<&HintMessageController::MessageTransform>("MessageTransform")
        .Field<&HintMessageController::MessageCanvas>("MessageCanvas");
}
Signal<HintMessageController&>& HintMessageController::SignalRequestDespawn() {
    static constinit ProcessState<Signal<HintMessageController&>> signal;
    return *signal;
}
void HintMessageController::SetTerm(const std::string& term) {
    if (MessageLocalize) MessageLocalize->SetTerm(term);
}
void HintMessageController::SetColor(Color color) {
    if (MessageText) MessageText->SetColor(color);
}
void HintMessageController::SetSortingLayer(int layer) { MessageCanvas->SetSortingLayer(layer); }
void HintMessageController::Play() {
    GetTransform().SetLocalScale({1, 1, 1});
    MessageTransform->SetLocalScale({0, 1, 1});
    MessageTransform->SetAnchoredPosition({});
    Orvik::Utils::GraphicExtensionMethods::SetAlpha(*MessageText, 0);
    TweenSequence sequence = Tweens::Sequence(*this);
    sequence.SetUnscaled();
    sequence.Insert(0, Tweens::ScaleX(*MessageTransform, 1, 1 / 3.f).SetEase(Ease::OutBack));
    sequence.Insert(0, Tweens::Fade(*MessageText, 1, 1 / 6.f).SetEase(Ease::InOutCubic));
    sequence.Insert(0, Tweens::AnchoredMoveY(*MessageTransform, 66, 1).SetEase(Ease::OutQuint));
    sequence.Insert(0, Tweens::MoveX(*MessageTransform, 0, 1).SetEase(Ease::OutCubic));  // to the middle of the screen
    sequence.Insert(7 / 12.f, Tweens::Fade(*MessageText, 0, 5 / 12.f).SetEase(Ease::InOutCubic));
    sequence.OnComplete({this, &HintMessageController::RequestDespawn});
}

void HintMessagesManager::Describe(TypeBuilder<HintMessagesManager>& type) {
    type.Base<AServiceManager<HintMessagesManager>>()
        .Field<&HintMessagesManager::hintMessageTemplate>("hintMessageTemplate")
        .Field<&HintMessagesManager::tryAgainLaterTerm>("tryAgainLaterTerm")
        .Field<&HintMessagesManager::unavailableOfflineTerm>("unavailableOfflineTerm")
        .Field<&HintMessagesManager::insufficientFundsTerm>("insufficientFundsTerm")
        .Field<&HintMessagesManager::colorNegative>("colorNegative");
}
void HintMessagesManager::OnWake() {
    AServiceManager::OnWake();
    HintMessageController::SignalRequestDespawn().AddListener({this, &HintMessagesManager::DespawnMessage});
    constexpr int Capacity = 10;
    constexpr bool InstantiateNow = true;
    auto* pool = KelmarGame::ObjectPools().CreatePool("hintMessages", &hintMessageTemplate->GetSceneObject(), Capacity, InstantiateNow,
                                                      &GetTransform());
    if (pool) pool->RecycleToParentTransform = true;
}
const std::string& HintMessagesManager::NoAdvertTerm() const {
    return IsNetworkReachable() ? TryAgainLaterTerm() : UnavailableOfflineTerm();
}
void HintMessagesManager::SpawnMessage(const std::string& term, Color color, Vec3 position, Canvas& canvas) const {
    SceneObject& message = KelmarGame::ObjectPools().GetPool("hintMessages")->TakeOut(&canvas.GetTransform(), true);
    message.GetTransform().SetPosition(position);
    auto& controller = *Ref(message.Get<HintMessageController>());
    controller.SetTerm(term);
    controller.SetColor(color);
    controller.SetSortingLayer(canvas.SortingLayer());
    controller.Play();
}
void HintMessagesManager::SpawnNegativeMessage(const std::string& term, const Component& at) const {
    if (auto* canvas = at.GetSceneObject().FindUpwards<Canvas>()) SpawnMessage(term, colorNegative, at.GetTransform().Position(), *canvas);
}
void HintMessagesManager::DespawnMessage(HintMessageController& controller) {
    KelmarGame::ObjectPools().GetPool("hintMessages")->Recycle(controller.GetSceneObject());
}

}  // namespace Kelmar::UI
