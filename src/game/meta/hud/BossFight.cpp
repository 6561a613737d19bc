#include "game/meta/hud/BossFight.h"

#include <algorithm>
#include <utility>

#include "engine/audio/AudioManager.h"
#include "engine/motion/UiTweens.h"
#include "engine/ui/Canvas.h"
#include "framework/core/game/KelmarGame.h"
#include "game/flow/manager/GameplayManager.h"
#include "game/meta/kit/messages/Messages.h"
#include "game/playback/characters/BossCharacterController.h"

using namespace Engine;
using Kelmar::Gameplay::GameplayManager;
using Orvik::Core::AGame;

namespace Kelmar::UI {

void BossHealthBar::Describe(TypeBuilder<BossHealthBar>& type) {
    type.Base<Component>().Field<&BossHealthBar::canvasGroup>("canvasGroup").Field<&BossHealthBar::gauge>("gauge");
}
void BossHealthBar::OnWake() { canvasGroup->SetAlpha(0); }
void BossHealthBar::LinkBoss(Ref<BossCharacterController> boss) {
    if (_linkedBoss) _linkedBoss->SignalHPChanged.RemoveListener({this, &BossHealthBar::UpdateGauge});
    _linkedBoss = boss;
    if (!boss) return;
    boss->SignalHPChanged.AddListener({this, &BossHealthBar::UpdateGauge});
    UpdateGauge();
}
void BossHealthBar::UpdateGauge() {
    const int maxHP = std::max(_linkedBoss->StartingHP(), 1);
    gauge->SetFillAmount(static_cast<float>(_linkedBoss->CurrentHP()) / static_cast<float>(maxHP));
}
void BossHealthBar::AnimateVisibility(bool isVisible) {
    constexpr float FadeSeconds = 1;
    const float alpha = isVisible ? 1 : 0;
    Tweens::Kill(*canvasGroup);
    Tweens::Fade(*canvasGroup, alpha, FadeSeconds).SetUnscaled();
}

void BossFightUIController::Describe(TypeBuilder<BossFightUIController>& type) {
    type.Base<Component>()
        .Field<&BossFightUIController::_BossHealthBar>("_BossHealthBar")
        .Field<&BossFightUIController::_BossMessagePreset>("_BossMessagePreset");
}
void BossFightUIController::OnWake() {
    AGame::WhenService<GameplayManager>().Then({this, &BossFightUIController::OnGameplayManager});
    auto& bus = KelmarGame::EventAggregator();
    bus.Register<Events::EventBossFightStarted>({this, &BossFightUIController::OnBossFightStarted});
    bus.Register<Events::EventLevelFailed>({this, &BossFightUIController::OnLevelFailed});
}
void BossFightUIController::OnGameplayManager(Ref<GameplayManager> manager) {
    manager->SignalBossSpawned.AddListener({this, &BossFightUIController::OnBossSpawned});
    manager->SignalBossDied.AddListener({this, &BossFightUIController::OnBossDied});
    manager->SignalLevelWillTerminate.AddListener({this, &BossFightUIController::EndFight});
}
void BossFightUIController::OnBossSpawned(BossCharacterController& boss) {
    _linkedBoss = &boss;
    _BossHealthBar->LinkBoss(&boss);
}
void BossFightUIController::OnBossFightStarted(const Events::EventBossFightStarted&) {
    constexpr float SecondsBeforeWarning = 0.66f, WarningSeconds = 2.4f, SecondsBeforeHealthBar = 0.7f;
    TweenSequence sequence = Tweens::Sequence(*this);
    sequence.SetUnscaled();
    sequence.InsertCallback(SecondsBeforeWarning, {this, &BossFightUIController::ShowWarning});
    sequence.AppendInterval(WarningSeconds);
    sequence.AppendCallback({this, &BossFightUIController::HideWarning});
    sequence.AppendInterval(SecondsBeforeHealthBar);
    sequence.AppendCallback({this, [this] { _BossHealthBar->AnimateVisibility(true); }});
}
void BossFightUIController::ShowWarning() {
    AudioManager::Play("boss_warn");
    _isWarningShown = true;
    if (auto* banner = AGame::Service<AlertMessageDisplay>()) banner->ShowMessage(_BossMessagePreset);
}
void BossFightUIController::HideWarning() {
    if (!std::exchange(_isWarningShown, false)) return;
    if (auto* banner = AGame::Service<AlertMessageDisplay>()) banner->HideMessage();
}
void BossFightUIController::EndFight() {
    if (!_linkedBoss) return;
    _linkedBoss = {};
    _BossHealthBar->LinkBoss({});
    Tweens::Kill(*this);
    HideWarning();
    _BossHealthBar->AnimateVisibility(false);
}

}  // namespace Kelmar::UI
