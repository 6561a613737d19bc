#include "game/meta/windows/LevelEndWindows.h"

#include <algorithm>

#include "engine/audio/AudioManager.h"
#include "engine/motion/Animator.h"
#include "engine/motion/TransformTweens.h"
#include "engine/motion/Tweens.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "engine/ui/Controls.h"
#include "framework/currency/view/CurrencyDisplay.h"
#include "framework/rewards/display/CurrencyRewardDisplays.h"
#include "framework/ui/states/ToggleableBehaviour.h"
#include "game/flow/LevelIdentifiers.h"
#include "game/flow/flows/GameProgressManager.h"
#include "game/flow/manager/GameplayManager.h"
#include "game/items/rewards/GlobalRewardClaimer.h"
#include "game/items/visuals/OutfitDisplay.h"
#include "game/playback/characters/BossCharacterController.h"
#include "game/playback/characters/HostageCharacterController.h"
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
static void ShowLater(Transform& button) {
    constexpr float DelaySeconds = 2, ScaleSeconds = 0.3f;
    button.SetLocalScale({});
    Tweens::Scale(button, 1, ScaleSeconds).SetEase(Ease::InOutCubic).SetDelay(DelaySeconds).SetUnscaled();
}

void LevelSuccessWindowController::PrepareToOpenWindow(const ContextPtr& context) {
    if (!context) return;
    const bool hasBonus = context->OptionalRewardAvailable;
    _bonusState = hasBonus ? BonusState::Unclaimed : BonusState::NotOffered;

    // The player either chooses whether to claim the bonus, or just continues.
    _LevelNumberDisplay->SetLevel(*context->LevelIdentifier());
    _ButtonClaimBonus->GetSceneObject().SetActive(hasBonus);
    _ButtonNoThanks->GetSceneObject().SetActive(hasBonus);
    _ButtonProceedToNextLevel->GetSceneObject().SetActive(!hasBonus);
    _BonusRewardDisplay->SetRewardDefinition(_BonusReward, /*totalWeight=*/0);
    if (hasBonus) ShowLater(_ButtonNoThanks->GetTransform());  // at first, the player sees only the button that claims the bonus
}
void LevelSuccessWindowController::OnShow() {
    KelmarWindowController::OnShow();
    ListenWhileShown(_ButtonProceedToNextLevel->SignalClicked(), {this, &LevelSuccessWindowController::OnProceedToNextLevelClicked});
    ListenWhileShown(_ButtonNoThanks->SignalClicked(), {this, &LevelSuccessWindowController::OnProceedToNextLevelClicked});
    _ButtonClaimBonus->SignalVideoWatched.AddListener({this, &LevelSuccessWindowController::OnOptionalRewardClaimWatched});
}
void LevelSuccessWindowController::OnOptionalRewardClaimWatched() {
    if (_bonusState == BonusState::Claimed) return;
    _bonusState = BonusState::Claimed;
    ClaimBonus();

    // Replace the buttons for the bonus by the button for the next level.
    _ButtonClaimBonus->GetSceneObject().SetActive(false);
    _ButtonNoThanks->GetSceneObject().SetActive(false);
    _ButtonProceedToNextLevel->GetSceneObject().SetActive(true);
}

void LevelSuccessWindowController::ClaimBonus() {
    // Claim the bonus without changing the displayed balances yet. The player has paid for the bonus by watching a video.
    const auto reward = _BonusReward.CreateReward();
    const auto price = Rewards::PurchasePrice::SingleRewardedVideo(_ButtonClaimBonus->LocationID());
    auto& claimer = AGame::RequiredService<Rewards::IGlobalRewardClaimer>();
    const auto currencyGains = claimer.ClaimSilently(reward.get(), {.Source = Rewards::RewardSource::LevelOptionalReward, .Price = price});

    // Coins fly from the button to the currency bars, which then show the new balances.
    for (const auto& gain : currencyGains) gain->Animate(*_ButtonClaimBonus);
    AudioManager::Play("diamonds");
}
void LevelSuccessWindowController::OnProceedToNextLevelClicked() {
    Results::LevelSuccessWindowResult result{.Context = TypedContext(), .OptionalRewardClaimed = std::nullopt};
    if (_bonusState != BonusState::NotOffered) result.OptionalRewardClaimed = _bonusState == BonusState::Claimed;
    CloseWindow(Value(result));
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
    const auto* secretLevel = dynamic_cast<const Level::Identification::LevelIdentifierSecret*>(context->LevelIdentifier().get());
    _ButtonLeaveSecretLevel->GetSceneObject().SetActive(secretLevel != nullptr);
}
void LevelFailWindowController::OnShow() {
    KelmarWindowController::OnShow();
    ListenWhileShown(_ButtonRestartFromCheckpoint->SignalClicked(), {this, &LevelFailWindowController::OnRestartFromCheckpointClicked});
    _SkipLevelVideoButton->SignalVideoWatched.AddListener({this, &LevelFailWindowController::OnSkipLevelWatched});
    ListenWhileShown(_ButtonLeaveSecretLevel->ClickEvent, {this, &LevelFailWindowController::OnLeaveSecretLevelClicked});
}
void LevelFailWindowController::OnRestartFromCheckpointClicked() {
    if (auto* interstitials = AGame::Service<Mobile::InterstitialDisplayManager>()) interstitials->ShowInterstitialIfReady("LevelFail");
    CloseWithResult(/*skipLevelUsed=*/false);
    if (auto* gameplay = AGame::Service<Gameplay::GameplayManager>()) {
        gameplay->TerminateLevel();
        gameplay->InitializeLevel();
    }
}
void LevelFailWindowController::OnSkipLevelWatched() {
    // The end of the video may be reported late, when the player is already in another level. That level must not be skipped.
    const int failedLevelIndex = TypedContext()->LevelIdentifier()->GetFlowLevelIndex();
    const int currentLevelIndex = AGame::RequiredService<Worlds::GameProgressManager>().Main().CurrentLevelIndex();
    if (currentLevelIndex == failedLevelIndex) AGame::RequiredService<Gameplay::GameplayManager>().SkipLevel();
    CloseWithResult(/*skipLevelUsed=*/true);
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
    const auto finalAmount = static_cast<float>(context->LevelReward->Value());
    Tween counting = Tweens::Run(*this, 0.f, finalAmount, TweenDuration, [this](float amount) { ShowAmount(amount); });
    counting.SetEase(Ease::Linear).SetUnscaled().OnComplete({this, &LevelRewardDisplay::ClaimReward});
}
void LevelRewardDisplay::ShowAmount(float amount) {
    const auto& currency = Context()->LevelReward->CurrencyDefinition();
    currencyDisplay->SetAmount(Orvik::CurrencySystem::CurrencyAmountInt(currency, static_cast<int>(amount)));
}
void LevelRewardDisplay::ClaimReward() {
    if (_isClaimed) return;
    _isClaimed = true;
    for (const auto& update : Context()->ClaimedCurrenciesToAnimate)
        if (update && update->IsValid()) update->Animate(*this);
    AudioManager::Play("diamonds");
}
void LevelRewardDisplay::OnHide() {
    ClaimReward();  // if the window closes while the amount is counting up, the coins fly now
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

void BeatenBossDisplay::Describe(TypeBuilder<BeatenBossDisplay>& type) {
    type.Base<AModularViewBehaviourOf>().Field<&BeatenBossDisplay::figure>("figure").Field<&BeatenBossDisplay::decoration>("decoration");
}
void BeatenBossDisplay::InitializeWithContext(const ContextPtr& /*context*/) {
    const auto* boss = Scenes::FindFirst<BossCharacterController>();
    Items::Outfits::OutfitItem* outfit = boss ? boss->Outfit() : nullptr;
    figure->LinkItem(outfit);  // hides the figure if there is no boss
    // As in the fight, the boss wears the original colours of the outfit, not those that the player has chosen.
    if (outfit) figure->ApplyOutfitColors(outfit->Definition(), nullptr);
    decoration->SetState(boss != nullptr);
}

void DefeatReasonDisplay::Describe(TypeBuilder<DefeatReasonDisplay>& type) {
    type.Base<AModularViewBehaviourOf>()
        .Field<&DefeatReasonDisplay::text>("text")
        .Field<&DefeatReasonDisplay::figure>("figure")
        .Field<&DefeatReasonDisplay::heroShot>("heroShot")
        .Field<&DefeatReasonDisplay::hostageShot>("hostageShot");
}
void DefeatReasonDisplay::InitializeWithContext(const ContextPtr& /*context*/) {
    std::vector<HostageCharacterController*> hostages;
    Scenes::FindAll(hostages);
    const bool isHostageDown = std::ranges::any_of(hostages, [](const auto* hostage) { return !hostage->IsAlive(); });
    text->SetTerm((isHostageDown ? hostageShot : heroShot).Term);
    figure->SetBool("Guilty", isHostageDown);
}

}  // namespace View::Windows::Elements
}  // namespace Kelmar
