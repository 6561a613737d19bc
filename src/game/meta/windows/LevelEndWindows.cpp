#include "game/meta/windows/LevelEndWindows.h"

#include "engine/audio/AudioManager.h"
#include "engine/motion/TransformTweens.h"
#include "engine/motion/Tweens.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "engine/ui/Controls.h"
#include "framework/currency/view/CurrencyDisplay.h"
#include "framework/rewards/display/CurrencyRewardDisplays.h"
#include "game/flow/LevelIdentifiers.h"
#include "game/flow/flows/GameProgressManager.h"
#include "game/flow/manager/GameplayManager.h"
#include "game/items/rewards/GlobalRewardClaimer.h"
#include "services/ads/game/KelmarAds.h"

using namespace Engine;
using Orvik::Core::AGame;

namespace Kelmar {
namespace Windows::Controllers {

void LevelSuccessWindowController::Describe(TypeBuilder<LevelSuccessWindowController>& type) {
    type.Base<KelmarWindowController>()
        .Field<&LevelSuccessWindowController::_LevelNumberDisplay>("_LevelNumberDisplay")
        .Field<&LevelSuccessWindowController::_ButtonProceedToNextLevel>("_ButtonProceedToNextLevel")
        .Field<&LevelSuccessWindowController::_ButtonNoThanks>("_ButtonNoThanks")
        .Field<&LevelSuccessWindowController::_ButtonClaimBonus>("_ButtonClaimBonus")
        .Field<&LevelSuccessWindowController::_BonusRewardDisplay>("_BonusRewardDisplay")
        .Field<&LevelSuccessWindowController::_BonusReward>("_BonusReward");
}
void LevelSuccessWindowController::PrepareToOpenWindow(const ContextPtr& context) {
    if (!context) return;
    const bool hasBonus = context->OptionalRewardAvailable;
    _bonusClaimed = hasBonus ? std::optional(false) : std::nullopt;
    _LevelNumberDisplay->SetLevel(*context->LevelIdentifier());
    _ButtonClaimBonus->GetSceneObject().SetActive(hasBonus);
    _ButtonNoThanks->GetSceneObject().SetActive(hasBonus);
    _ButtonProceedToNextLevel->GetSceneObject().SetActive(!hasBonus);
    _BonusRewardDisplay->SetRewardDefinition(_BonusReward, 0);
    if (!hasBonus) return;
    Transform& noThanks = _ButtonNoThanks->GetTransform();  // appears later than the button for the bonus
    noThanks.SetLocalScale({});
    Tweens::Scale(noThanks, 1, 0.3f).SetEase(Ease::InOutCubic).SetDelay(2).SetUnscaled();
}
void LevelSuccessWindowController::OnShow() {
    KelmarWindowController::OnShow();
    ListenWhileShown(_ButtonProceedToNextLevel->SignalClicked(), {this, &LevelSuccessWindowController::OnProceedToNextLevelClicked});
    ListenWhileShown(_ButtonNoThanks->SignalClicked(), {this, &LevelSuccessWindowController::OnProceedToNextLevelClicked});
    _ButtonClaimBonus->SignalVideoWatched.AddListener({this, &LevelSuccessWindowController::OnOptionalRewardClaimWatched});
}
void LevelSuccessWindowController::OnOptionalRewardClaimWatched() {
    if (_bonusClaimed == true) return;
    _bonusClaimed = true;
    const auto reward = _BonusReward.CreateReward();
    Rewards::IGlobalRewardClaimer::Updates updates;
    AGame::RequiredService<Rewards::IGlobalRewardClaimer>().TryClaimSilently(
        reward.get(), Rewards::RewardSource::LevelOptionalReward,
        Rewards::PurchasePrice::SingleRewardedVideo(_ButtonClaimBonus->LocationID()), {}, true, updates);
    for (const auto& update : updates) update->Animate(*_ButtonClaimBonus);
    AudioManager::Play("diamonds");
    _ButtonClaimBonus->GetSceneObject().SetActive(false);
    _ButtonNoThanks->GetSceneObject().SetActive(false);
    _ButtonProceedToNextLevel->GetSceneObject().SetActive(true);
}
void LevelSuccessWindowController::OnProceedToNextLevelClicked() {
    CloseWindow(Value(Results::LevelSuccessWindowResult{TypedContext(), _bonusClaimed}));
}

void LevelFailWindowController::Describe(TypeBuilder<LevelFailWindowController>& type) {
    type.Base<KelmarWindowController>()
        .Field<&LevelFailWindowController::_LevelNumberDisplay>("_LevelNumberDisplay")
        .Field<&LevelFailWindowController::_ButtonRestartFromCheckpoint>("_ButtonRestartFromCheckpoint")
        .Field<&LevelFailWindowController::_SkipLevelVideoButton>("_SkipLevelVideoButton")
        .Field<&LevelFailWindowController::_ButtonLeaveSecretLevel>("_ButtonLeaveSecretLevel");
}
void LevelFailWindowController::PrepareToOpenWindow(const ContextPtr& context) {
    if (!context) return;
    _LevelNumberDisplay->SetLevel(*context->LevelIdentifier());
    _SkipLevelVideoButton->GetSceneObject().SetActive(context->SkipAvailable);
    const bool isSecret =
        std::dynamic_pointer_cast<const Level::Identification::LevelIdentifierSecret>(context->LevelIdentifier()) != nullptr;
    _ButtonLeaveSecretLevel->GetSceneObject().SetActive(isSecret);
}
void LevelFailWindowController::OnShow() {
    KelmarWindowController::OnShow();
    ListenWhileShown(_ButtonRestartFromCheckpoint->SignalClicked(), {this, &LevelFailWindowController::OnRestartFromCheckpointClicked});
    _SkipLevelVideoButton->SignalVideoWatched.AddListener({this, &LevelFailWindowController::OnSkipLevelWatched});
    ListenWhileShown(_ButtonLeaveSecretLevel->ClickEvent, {this, &LevelFailWindowController::OnLeaveSecretLevelClicked});
}
void LevelFailWindowController::OnRestartFromCheckpointClicked() {
    if (auto* interstitials = AGame::Service<Mobile::InterstitialDisplayManager>()) interstitials->ShowInterstitialIfReady("LevelFail");
    CloseWithResult(false);
    if (auto* gameplay = AGame::Service<Gameplay::GameplayManager>()) {
        gameplay->TerminateLevel();
        gameplay->InitializeLevel();
    }
}
void LevelFailWindowController::OnSkipLevelWatched() {
    // The end of the video may be reported late, when the player has already won this level and is in another one.
    const int failedLevel = TypedContext()->LevelIdentifier()->GetFlowLevelIndex();
    if (AGame::RequiredService<Worlds::GameProgressManager>().Main().CurrentLevelIndex() == failedLevel)
        AGame::RequiredService<Gameplay::GameplayManager>().SkipLevel();
    CloseWithResult(true);
}
void LevelFailWindowController::CloseWithResult(bool skipLevelUsed) {
    CloseWindow(Value(Results::LevelFailedWindowResult{TypedContext(), skipLevelUsed}));
}

}  // namespace Windows::Controllers
namespace View::Windows::Elements {

void LevelRewardDisplay::Describe(TypeBuilder<LevelRewardDisplay>& type) {
    type.Base<AModularViewBehaviourOf>()
        .Field<&LevelRewardDisplay::currencyDisplay>("currencyDisplay")
        .Field<&LevelRewardDisplay::TweenDuration>("TweenDuration");
}
void LevelRewardDisplay::InitializeWithContext(const ContextPtr& context) {
    _isClaimed = false;
    ShowAmount(0);
    Tweens::Run(*this, 0.f, static_cast<float>(context->LevelReward->Value()), TweenDuration, [this](float amount) { ShowAmount(amount); })
        .SetEase(Ease::Linear)
        .SetUnscaled()
        .OnComplete({this, &LevelRewardDisplay::ClaimReward});
}
void LevelRewardDisplay::ShowAmount(float amount) {
    currencyDisplay->SetAmount(
        Orvik::CurrencySystem::CurrencyAmountInt(Context()->LevelReward->CurrencyDefinition(), static_cast<int>(amount)));
}
void LevelRewardDisplay::ClaimReward() {
    if (!Context() || _isClaimed) return;
    _isClaimed = true;
    for (const auto& update : Context()->ClaimedCurrenciesToAnimate)
        if (update && update->IsValid()) update->Animate(*this);
    AudioManager::Play("diamonds");
}
void LevelRewardDisplay::OnHide() {
    ClaimReward();  // the window may close while the amount is still counting up
    AModularViewBehaviourOf::OnHide();
}

void NumEnemiesKilledDisplay::Describe(TypeBuilder<NumEnemiesKilledDisplay>& type) {
    type.Base<AModularViewBehaviourOf>()
        .Field<&NumEnemiesKilledDisplay::textField>("textField")
        .Field<&NumEnemiesKilledDisplay::prefix>("prefix");
}
void NumEnemiesKilledDisplay::InitializeWithContext(const ContextPtr& context) {
    textField->SetText(prefix + std::to_string(context->NumEnemiesKilled));
}

}  // namespace View::Windows::Elements
}  // namespace Kelmar
