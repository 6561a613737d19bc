#include "framework/currency/view/CurrencyController.h"

#include "engine/audio/AudioManager.h"
#include "engine/core/Text.h"
#include "engine/core/Time.h"
#include "engine/render/Camera.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"
#include "framework/currency/manager/CurrencyManager.h"
#include "framework/currency/view/CurrencyDisplay.h"
#include "framework/data/TweenExtensions.h"
#include "framework/view/window/WindowManager.h"

using namespace Engine;

namespace Orvik::CurrencySystem::View {

using namespace Pockets;

void ACurrencyController::Describe(TypeBuilder<ACurrencyController>& type) {
    type.Base<ParentViewBehaviour>()
        .Field<&ACurrencyController::_autoUpdate>("_autoUpdate")
        .Field<&ACurrencyController::Display>("Display")
        .Field<&ACurrencyController::_currencyDefinition>("_currencyDefinition");
}
void ACurrencyController::SetAutoUpdate(bool value) {
    _autoUpdate = value;
    if (value)
        TryRegisterCallbacks();
    else
        UnregisterCallbacks();
}
void ACurrencyController::SetCurrencyDefinition(Ref<ABaseCurrencyDefinition> definition) {
    UnregisterCallbacks();
    _currencyDefinition = definition;
    OnCurrencyDefinitionChange(*this);
    TryRegisterCallbacks();
    if (IsVisible()) UpdateValue();
}
CurrencyDisplay* ACurrencyController::GetCurrencyDisplay() {
    if (!Display) Display = Get<CurrencyDisplay>();
    return Display.Get();
}
void ACurrencyController::LinkCurrencyPocket(ACurrencyPocket* pocket) {
    UnregisterCallbacks();
    _currencyPocket = pocket;
    TryRegisterCallbacks();
    if (IsVisible()) UpdateValue();
}
void ACurrencyController::UpdateValue() {
    if (!_currencyPocket) return;
    CurrencyDisplay* display = GetCurrencyDisplay();
    if (display) display->SetAmount(*_currencyPocket);
}
template <class T> void ACurrencyController::SetListening(bool listen) {
    auto* pocket = dynamic_cast<Pockets::CurrencyPocket<T>*>(_currencyPocket.Get());
    if (!pocket) return;
    auto& signal = pocket->SignalOnCurrencyDisplayValueChange;
    if (listen)
        signal.AddListener({this, &ACurrencyController::OnCurrencyDisplayValueChange<T>});
    else
        signal.RemoveListener({this, &ACurrencyController::OnCurrencyDisplayValueChange<T>});
}
void ACurrencyController::TryRegisterCallbacks() {
    const bool shouldListen = _currencyDefinition && IsVisible() && _autoUpdate;
    if (!shouldListen) return;
    // The pocket contains either ints or doubles. The call for the other type does nothing.
    SetListening<int>(true);
    SetListening<double>(true);
}
void ACurrencyController::UnregisterCallbacks() {
    SetListening<int>(false);
    SetListening<double>(false);
}
template <class T>
void ACurrencyController::OnCurrencyDisplayValueChange(Pockets::CurrencyPocket<T>& pocket, const CurrencyChange<T>& change) {
    CurrencyDisplay* display = GetCurrencyDisplay();
    if (display) display->TrySetAmount(pocket.DisplayValue());

    if constexpr (std::same_as<T, int>)
        OnIntCurrencyChange(change);
    else
        OnDoubleCurrencyChange(change);
    OnCurrencyChange(*this);
}
void ACurrencyController::OnShow() {
    ParentViewBehaviour::OnShow();
    if (!_autoUpdate) return;
    TryRegisterCallbacks();
    UpdateValue();
}
void ACurrencyController::OnHide() {
    ParentViewBehaviour::OnHide();
    UnregisterCallbacks();
}

void CurrencyController::SetWallet(CurrencySystem::Wallet* wallet) {
    LinkCurrencyPocket(wallet ? wallet->GetCurrencyPocket(CurrencyDefinition()) : nullptr);
    _wallet = wallet;
}
void CurrencyController::SetWalletAndCurrency(CurrencySystem::Wallet* wallet, Ref<ABaseCurrencyDefinition> definition) {
    StoreCurrencyDefinition(definition);
    SetWallet(wallet);
}

void GlobalCurrencyController::LinkGlobalPocket() {
    auto* manager = Core::AGame::Service<Global::ICurrencyManager>();
    if (manager && CurrencyDefinition()) LinkCurrencyPocket(manager->GetCurrencyPocket(CurrencyDefinition()));
}
void GlobalCurrencyController::SetCurrencyDefinition(Ref<ABaseCurrencyDefinition> definition) {
    LinkCurrencyPocket(nullptr);
    ACurrencyController::SetCurrencyDefinition(definition);
    LinkGlobalPocket();
}
void GlobalCurrencyController::OnShow() {
    LinkGlobalPocket();
    ACurrencyController::OnShow();
}
void GlobalCurrencyController::OnHide() {
    ACurrencyController::OnHide();
    LinkCurrencyPocket(nullptr);
}

void CurrencyDisplayPunch::Describe(TypeBuilder<CurrencyDisplayPunch>& type) {
    type.Base<Component>()
        .Field<&CurrencyDisplayPunch::AnimatedTransform>("AnimatedTransform")
        .Field<&CurrencyDisplayPunch::PunchRotationDuration>("PunchRotationDuration")
        .Field<&CurrencyDisplayPunch::PunchRotationAngle>("PunchRotationAngle")
        .Field<&CurrencyDisplayPunch::PunchRotationVibrato>("PunchRotationVibrato")
        .Field<&CurrencyDisplayPunch::PunchRotationElasticity>("PunchRotationElasticity")
        .Field<&CurrencyDisplayPunch::PunchPositionDuration>("PunchPositionDuration")
        .Field<&CurrencyDisplayPunch::PunchPositionStrength>("PunchPositionStrength")
        .Field<&CurrencyDisplayPunch::PunchPositionVibrato>("PunchPositionVibrato")
        .Field<&CurrencyDisplayPunch::PunchPositionElasticity>("PunchPositionElasticity")
        .Field<&CurrencyDisplayPunch::PunchPositionAngle>("PunchPositionAngle");
}
void CurrencyDisplayPunch::OnWake() {
    const auto* rect = RectTransform::From(AnimatedTransform.Get());
    if (rect) _restPosition = rect->AnchoredPosition();
    _controller = Get<ACurrencyController>();
    if (_controller) _controller->OnCurrencyChange.Add({this, &CurrencyDisplayPunch::HandleCurrencyChangedEvent});
}
void CurrencyDisplayPunch::OnDestroy() {
    if (_controller) _controller->OnCurrencyChange.Remove({this, &CurrencyDisplayPunch::HandleCurrencyChangedEvent});
}
void CurrencyDisplayPunch::OnDisable() {
    _punch.Kill(/*complete=*/true);
    // The punch may not end exactly at the rest position.
    auto* rect = RectTransform::From(AnimatedTransform.Get());
    if (rect) rect->SetAnchoredPosition(_restPosition);
}
void CurrencyDisplayPunch::PunchTransform() {
    using Orvik::Utils::TweenExtensions;
    _punch.Kill(/*complete=*/true);

    // Choose a random direction. An angle of 0 points up.
    const float angle = glm::radians(PunchPositionAngle.RandomValue());
    const Vec3 direction(std::sin(angle), std::cos(angle), 0);

    const Tween rotation = TweenExtensions::TweenBlendablePunchRotation(*AnimatedTransform, PunchRotationAngle, PunchRotationDuration,
                                                                        PunchRotationVibrato, PunchRotationElasticity);
    const Tween movement = TweenExtensions::TweenBlendablePunchPosition(
        *AnimatedTransform, direction * PunchPositionStrength, PunchPositionDuration, PunchPositionVibrato, PunchPositionElasticity);

    // Rotate and move at the same time.
    _punch = Tweens::Sequence(*this);
    _punch.Append(rotation);
    _punch.Join(movement);
    _punch.SetUnscaled();  // the punch also runs while the game is paused
}

void CurrencyControllerChangeSound::OnWake() {
    _currencyController = Get<ACurrencyController>();
    if (_currencyController)
        _currencyController->OnIntCurrencyChange.Add({this, &CurrencyControllerChangeSound::HandleCurrencyValueChange});
}
void CurrencyControllerChangeSound::OnDestroy() {
    if (_currencyController)
        _currencyController->OnIntCurrencyChange.Remove({this, &CurrencyControllerChangeSound::HandleCurrencyValueChange});
}
void CurrencyControllerChangeSound::HandleCurrencyValueChange(const CurrencyChange<int>& change) {
    const auto currency = _currencyController->CurrencyDefinition();
    if (!currency) return;

    // If several gains arrive in the same frame, play one sound.
    const bool isGain = change.ChangeDelta >= 0;
    if (isGain) {
        const bool wasPlayedInThisFrame = _lastGainFrame == Time::FrameNumber();
        if (wasPlayedInThisFrame) return;
        _lastGainFrame = Time::FrameNumber();
    }

    const std::string sound = isGain ? currency->IncreaseSound() : currency->DecreasedSound();
    if (!Text::IsBlank(sound)) AudioManager::Play(sound);
}

void CurrencyPocketExtensionMethods::AnimateFromWorldPos(IUpdateCurrencyDisplayValue& entry, Vec3 worldPosition, const Camera& worldCamera,
                                                         bool clampToZPlane, float delay) {
    const auto* windows = Core::AGame::Service<Orvik::View::Window::WindowManager>();
    const Vec3 screenPosition = worldCamera.WorldToScreen(worldPosition);
    const Vec3 uiPosition = windows->TransformScreenPositionToTopUI(screenPosition, clampToZPlane);
    entry.Animate(uiPosition, delay);
}

}  // namespace Orvik::CurrencySystem::View
