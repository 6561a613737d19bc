#include "game/items/luckydraw/LuckyWheel.h"

#include "engine/audio/AudioManager.h"
#include "engine/motion/Animator.h"
#include "engine/motion/TransformTweens.h"
#include "engine/motion/UiTweens.h"
#include "engine/scene/RectTransform.h"
#include "engine/ui/Canvas.h"
#include "framework/core/game/KelmarGame.h"
#include "framework/data/RandomHelper.h"
#include "framework/rewards/display/RewardDisplayControllers.h"
#include "framework/saving/game/SaveData.h"
#include "framework/saving/game/WorldProgressSO.h"
#include "game/flow/manager/GameplayManager.h"
#include "game/items/kinds/WeaponItem.h"
#include "game/items/rewards/GlobalRewardClaimer.h"
#include "game/items/rewards/VideoButton.h"
#include "game/meta/kit/widgets/RadialLayout.h"

using namespace Engine;
using Kelmar::Data::SaveData;

namespace Kelmar::Rewards::WeaponSkinsLuckyWheel {

static constexpr float ScaleSeconds = 0.25f, NextWheelDelaySeconds = 1.5f;

void LuckyWheelSegment::Describe(TypeBuilder<LuckyWheelSegment>& type) {
    type.Base<ParentViewBehaviour>()
        .Field<&LuckyWheelSegment::animator>("animator")
        .Field<&LuckyWheelSegment::rewardDisplay>("rewardDisplay");
}
void LuckyWheelSegment::SetReward(IRewardInstance::Ptr reward) {
    _currentReward = std::move(reward);
    rewardDisplay->CleanDisplay();
    rewardDisplay->SetRewardInstance(_currentReward.get());
}
void LuckyWheelSegment::PlaySelectionAnimation() { animator->SetTrigger("Win"); }

void LuckyWheelWindowAnimatorHandler::Describe(TypeBuilder<LuckyWheelWindowAnimatorHandler>& type) {
    type.Base<Component>()
        .Callable<&LuckyWheelWindowAnimatorHandler::DispatchFinishedSpinning>("DispatchFinishedSpinning")
        .Callable<&LuckyWheelWindowAnimatorHandler::DispatchPerformRewardFlyIn>("DispatchPerformRewardFlyIn");
}

void LuckyWheelPrize::Describe(TypeBuilder<LuckyWheelPrize>& type) {
    type.Base<Component>().Field<&LuckyWheelPrize::_RewardDisplay>("_RewardDisplay");
}
void LuckyWheelPrize::Show(IRewardInstance& reward) {
    _RewardDisplay->CleanDisplay();
    _RewardDisplay->SetRewardInstance(&reward);
    GetSceneObject().SetActive(true);
}

void LuckyWheelController::Describe(TypeBuilder<LuckyWheelController>& type) {
    type.Base<AModularViewBehaviour>()
        .Field<&LuckyWheelController::_BackgroundTintAlphaCanvasGroup>("_BackgroundTintAlphaCanvasGroup")
        .Field<&LuckyWheelController::_WheelAnimator>("_WheelAnimator")
        .Field<&LuckyWheelController::_WheelTransform>("_WheelTransform")
        .Field<&LuckyWheelController::_AnimatorHandler>("_AnimatorHandler")
        .Field<&LuckyWheelController::_WheelRotator>("_WheelRotator")
        .Field<&LuckyWheelController::_WheelSegments>("_WheelSegments")
        .Field<&LuckyWheelController::_SpinButton>("_SpinButton")
        .Field<&LuckyWheelController::_Prize>("_Prize")
        .Field<&LuckyWheelController::_skinsHint>("skinsHint")
        .Field<&LuckyWheelController::_FirstEverSpinPrice>("_FirstEverSpinPrice")
        .Field<&LuckyWheelController::_DefaultSpinPrice>("_DefaultSpinPrice")
        .Field<&LuckyWheelController::_FallbackRewards>("_FallbackRewards")
        .Field<&LuckyWheelController::_InitialDelay>("_InitialDelay")
        .Field<&LuckyWheelController::_BackgroundFadeDuration>("_BackgroundFadeDuration");
}
int LuckyWheelController::NumTimesWeaponSkinsLuckyWheelUsed() { return SaveData::WorldProgress().TimesWeaponSkinsLuckyWheelUsedCount(); }
void LuckyWheelController::SetNumTimesWeaponSkinsLuckyWheelUsed(int count) {
    SaveData::WorldProgress().SetTimesWeaponSkinsLuckyWheelUsedCount(count);
}
void LuckyWheelController::SetSpinButtonInteractable(bool interactable) { _SpinButton->SetInteractable(interactable); }

void LuckyWheelController::OnWake() {
    AModularViewBehaviour::OnWake();
    _AnimatorHandler->FinishedSpinning.AddListener({this, &LuckyWheelController::OnWheelFinishedSpinning});
    _AnimatorHandler->PerformRewardFlyIn.AddListener({this, &LuckyWheelController::OnWheelPerformFlyIn});
}
void LuckyWheelController::OnShow() {
    AModularViewBehaviour::OnShow();
    // Keep this listener when the view is hidden. If the player has already paid, the wheel must still spin and give him the reward.
    _SpinButton->SignalSuccess.AddListener({this, &LuckyWheelController::Spin});
}
void LuckyWheelController::InitializeWithContext(const Value& context) {
    AModularViewBehaviour::InitializeWithContext(context);
    SetInitialVisualState();
    InitializeNewWheel();
    OpenWindowSequence();
    _pickOrder = 0;
}
void LuckyWheelController::OnParentClosed(IModularView& parentView) {
    AModularViewBehaviour::OnParentClosed(parentView);
    AnimateAnyUnclaimedCurrencies();
    _turnRoutine.Stop();
    Tweens::Kill(*this);  // stops the opening animation or the transition to the next wheel
    AudioManager::Stop("LuckyWheelSpin");
    _WheelAnimator->Reset();
}

void LuckyWheelController::SetInitialVisualState() {
    _BackgroundTintAlphaCanvasGroup->SetAlpha(0);
    _WheelTransform->SetLocalScale({});
    _SpinButton->GetTransform().SetLocalScale({});
}
void LuckyWheelController::InitializeNewWheel() {
    _WheelRotator->ResetRotation();
    if (_Prize) _Prize->Hide();
    GenerateRewards();

    _currentPrice = IsFirstTime() ? _FirstEverSpinPrice : _DefaultSpinPrice;
    _SpinButton->SetPrice(_currentPrice);
    _SpinButton->SetInteractable(true);
    AudioManager::Play("LuckyWheelAppear");
    ReportOfferedRewards();
}
void LuckyWheelController::ReportOfferedRewards() const {
    const auto* gameplayManager = KelmarGame::Service<Gameplay::GameplayManager>();
    if (!gameplayManager || !gameplayManager->CurrentRun()) return;
    Events::EventVendorLuckyWheel event;
    event.RunData = gameplayManager->CurrentRun();
    event.Rewards = _currentRewards;
    KelmarGame::EventAggregator().Trigger(event);
}
void LuckyWheelController::GenerateRewards() {
    const int segmentCount = static_cast<int>(_WheelSegments.size());
    _currentRewards = WeaponSkinsPool::Build(segmentCount, _FallbackRewards);
    for (std::size_t i = 0; i < _WheelSegments.size(); ++i) _WheelSegments[i]->SetReward(_currentRewards[i]);

    // Either all rewards are skins, or none of them is a skin.
    const bool hasSkins = dynamic_cast<Items::Weapons::WeaponSkinRewardInstance*>(_currentRewards.front().get());
    if (_skinsHint) _skinsHint->SetActive(hasSkins);

    const auto targetIndex = static_cast<std::size_t>(Orvik::Utils::RandomHelper::GlobalRng().NextInt(0, segmentCount));
    _currentTargetReward = _currentRewards[targetIndex];
    _currentTargetSegment = _WheelSegments[targetIndex];
}

void LuckyWheelController::OpenWindowSequence() {
    TweenSequence opening = Tweens::Sequence(*this);
    opening.AppendInterval(_InitialDelay);
    opening.Append(Tweens::Fade(*_BackgroundTintAlphaCanvasGroup, 1, _BackgroundFadeDuration));
    opening.Join(PlayWheelPopIn());
    opening.SetUnscaled();
}
TweenSequence LuckyWheelController::PlayWheelPopIn() {
    TweenSequence popIn = Tweens::Sequence(*this);
    popIn.Append(Tweens::Scale(*_WheelTransform, 1, ScaleSeconds).SetEase(Ease::OutBack));
    popIn.Join(Tweens::Scale(_SpinButton->GetTransform(), 1, ScaleSeconds).SetEase(Ease::OutCubic));
    popIn.SetUnscaled();
    return popIn;
}
void LuckyWheelController::ProceedToNextWheel() {
    TweenSequence transition = Tweens::Sequence(*this);
    transition.AppendInterval(NextWheelDelaySeconds);
    transition.Append(Tweens::Scale(*_WheelTransform, 0, ScaleSeconds).SetEase(Ease::InBack));
    transition.Join(Tweens::Scale(_SpinButton->GetTransform(), 0, ScaleSeconds).SetEase(Ease::InCubic));
    transition.AppendCallback({this, &LuckyWheelController::ShowNextWheel});
    transition.SetUnscaled();
}
void LuckyWheelController::ShowNextWheel() {
    InitializeNewWheel();
    PlayWheelPopIn();
}

void LuckyWheelController::Spin() {
    _SpinButton->SetInteractable(false);
    SetNumTimesWeaponSkinsLuckyWheelUsed(NumTimesWeaponSkinsLuckyWheelUsed() + 1);
    ClaimReward(*_currentTargetReward);
    _turnRoutine = StartRoutine(TurnWheel());
}
Routine LuckyWheelController::TurnWheel() {
    // The payment may have opened the window of a limited offer above the wheel. The player should see the wheel turn.
    const auto* window = GetSceneObject().FindUpwards<Orvik::View::Window::BaseWindowController>();
    while (!window->HasFocus()) co_await NextFrame();

    AudioManager::Play("LuckyWheelSpin");
    _WheelRotator->RotateToSegment(*_currentTargetSegment);
    _WheelAnimator->SetTrigger("Spin");
}
void LuckyWheelController::ClaimReward(IRewardInstance& reward) {
    auto& rewardClaimer = KelmarGame::RequiredService<IGlobalRewardClaimer>();
    const int pickOrder = _pickOrder++;
    const auto currencyGains =
        rewardClaimer.ClaimSilently(&reward, {.Source = RewardSource::VendorLuckyWheel, .Price = _currentPrice, .PickOrder = pickOrder});
    for (const auto& gain : currencyGains) _unclaimedCurrencyDisplayValues.push_back(gain);
}
void LuckyWheelController::OnWheelFinishedSpinning() {
    _currentTargetSegment->PlaySelectionAnimation();
    if (_Prize) _Prize->Show(*_currentTargetReward);
    AudioManager::Play("LuckyWheelReward");
}
void LuckyWheelController::OnWheelPerformFlyIn() {
    AnimateAnyUnclaimedCurrencies();
    ProceedToNextWheel();
}
void LuckyWheelController::AnimateAnyUnclaimedCurrencies() {
    if (_unclaimedCurrencyDisplayValues.empty()) return;
    const Component& animationOrigin = _currentTargetSegment ? static_cast<const Component&>(*_currentTargetSegment) : *_WheelTransform;
    const auto displayUpdates = std::exchange(_unclaimedCurrencyDisplayValues, {});
    for (const auto& update : displayUpdates) update->Animate(animationOrigin);
    AudioManager::Play("diamonds");
}

}  // namespace Kelmar::Rewards::WeaponSkinsLuckyWheel
