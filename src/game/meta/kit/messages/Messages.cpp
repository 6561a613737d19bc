#include "game/meta/kit/messages/Messages.h"

#include "engine/core/Resettable.h"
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

static constexpr const char* HintPoolName = "hintMessages";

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
bool AlertMessageDisplay::IsCurrentlyShown() const {
    const Vec3 scale = box->LocalScale();
    return scale.x * scale.y * scale.z > 0;  // a hidden box has a scale of 0
}
Tween AlertMessageDisplay::ShowMessage(Ref<AlertMessagePreset> message) {
    Tweens::Kill(*box);
    TweenSequence sequence = Tweens::Sequence(*box);
    sequence.SetUnscaled();

    // Hide the previous message before the text changes.
    if (IsCurrentlyShown()) sequence.Append(HideAnimation());

    const auto setText = [this, message] {
        textFieldLocalize->SetTerm(message->message.Term);
        textField->SetColor(message->textColor);
    };
    sequence.AppendCallback({this, setText});
    AppendShowAnimation(sequence);
    return sequence;
}
void AlertMessageDisplay::AppendShowAnimation(TweenSequence& sequence) {
    // The box grows. The text fades in during the second half.
    const float halfDuration = tweenDuration * 0.5f;
    sequence.Append(Tweens::Scale(*box, 1, tweenDuration).SetEase(Ease::OutBack));
    sequence.Join(Tweens::Fade(*textCanvasGroup, 1, halfDuration).SetEase(Ease::InOutCubic).SetDelay(halfDuration));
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
    static constinit Resettable<Signal<HintMessageController&>> signal;
    return *signal;
}
void HintMessageController::SetTerm(const std::string& term) {
    if (MessageLocalize) MessageLocalize->SetTerm(term);
}
void HintMessageController::SetColor(Color color) {
    if (MessageText) MessageText->SetColor(color);
}
void HintMessageController::SetSortingLayer(int layer) { MessageCanvas->SetSortingLayer(layer); }
void HintMessageController::HideAndFoldText() {
    GetTransform().SetLocalScale({1, 1, 1});
    MessageTransform->SetLocalScale({0, 1, 1});
    MessageTransform->SetAnchoredPosition({});
    Orvik::Utils::GraphicExtensionMethods::SetAlpha(*MessageText, 0);
}

void HintMessageController::Play() {
    HideAndFoldText();  // the message comes from a pool and may have been shown before

    // The text unfolds at the button, rises and moves to the horizontal center of the screen. It fades out during the last part of this
    // movement.
    constexpr float UnfoldSeconds = 1 / 3.f, FadeInSeconds = 1 / 6.f, MoveSeconds = 1;
    constexpr float FadeOutStart = 7 / 12.f, FadeOutSeconds = 5 / 12.f;  // ends together with the movement
    constexpr float RiseHeight = 66, ScreenCenterX = 0;
    TweenSequence sequence = Tweens::Sequence(*this);
    sequence.SetUnscaled();
    sequence.Insert(0, Tweens::ScaleX(*MessageTransform, 1, UnfoldSeconds).SetEase(Ease::OutBack));
    sequence.Insert(0, Tweens::Fade(*MessageText, 1, FadeInSeconds).SetEase(Ease::InOutCubic));
    sequence.Insert(0, Tweens::AnchoredMoveY(*MessageTransform, RiseHeight, MoveSeconds).SetEase(Ease::OutQuint));
    sequence.Insert(0, Tweens::MoveX(*MessageTransform, ScreenCenterX, MoveSeconds).SetEase(Ease::OutCubic));
    sequence.Insert(FadeOutStart, Tweens::Fade(*MessageText, 0, FadeOutSeconds).SetEase(Ease::InOutCubic));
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
    auto* pool = KelmarGame::ObjectPools().CreatePool(HintPoolName, &hintMessageTemplate->GetSceneObject(), Capacity, InstantiateNow,
                                                      &GetTransform());
    if (pool) pool->RecycleToParentTransform = true;
}
const std::string& HintMessagesManager::NoAdvertTerm() const {
    return IsNetworkReachable() ? TryAgainLaterTerm() : UnavailableOfflineTerm();
}
void HintMessagesManager::SpawnMessage(const std::string& term, Color color, Vec3 position, Canvas& canvas) const {
    constexpr bool WorldPositionStays = true;
    SceneObject& message = KelmarGame::ObjectPools().GetPool(HintPoolName)->TakeOut(&canvas.GetTransform(), WorldPositionStays);
    message.GetTransform().SetPosition(position);
    const Ref<HintMessageController> controller = message.Get<HintMessageController>();
    controller->SetTerm(term);
    controller->SetColor(color);
    controller->SetSortingLayer(canvas.SortingLayer());
    controller->Play();
}
void HintMessagesManager::SpawnNegativeMessage(const std::string& term, const Component& button) const {
    auto* canvas = button.GetSceneObject().FindUpwards<Canvas>();
    if (canvas) SpawnMessage(term, colorNegative, button.GetTransform().Position(), *canvas);
}
void HintMessagesManager::DespawnMessage(HintMessageController& controller) {
    KelmarGame::ObjectPools().GetPool(HintPoolName)->Recycle(controller.GetSceneObject());
}

}  // namespace Kelmar::UI
