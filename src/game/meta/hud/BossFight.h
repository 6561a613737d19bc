#pragma once
#include "engine/ui/Image.h"

namespace Engine {
class CanvasGroup;
}
namespace Kelmar {
class BossCharacterController;
}
namespace Kelmar::Events {
struct EventBossFightStarted;
struct EventLevelFailed;
}  // namespace Kelmar::Events
namespace Kelmar::Gameplay {
class GameplayManager;
}

namespace Kelmar::UI {
class AlertMessagePreset;

class BossHealthBar : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<BossHealthBar>& type);
    void LinkBoss(Engine::Ref<BossCharacterController> boss);  // null unlinks the previous boss, and the bar keeps its last value
    void AnimateVisibility(bool isVisible);

protected:
    void OnWake() override;

private:
    void UpdateGauge();

    Engine::Ref<Engine::CanvasGroup> canvasGroup;
    Engine::Ref<Engine::Image> gauge;
    Engine::Ref<BossCharacterController> _linkedBoss;
};

// Shows a warning when a boss fight starts, then the boss's health bar until the fight is won, lost or left.
class BossFightUIController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<BossFightUIController>& type);

protected:
    void OnWake() override;

private:
    void OnGameplayManager(Engine::Ref<Gameplay::GameplayManager> manager);
    void OnBossSpawned(BossCharacterController& boss);
    void OnBossFightStarted(const Events::EventBossFightStarted&);
    void OnLevelFailed(const Events::EventLevelFailed&) { EndFight(); }
    void OnBossDied(BossCharacterController&) { EndFight(); }
    void EndFight();
    void ShowWarning();
    void HideWarning();

    Engine::Ref<BossHealthBar> _BossHealthBar;
    Engine::Ref<AlertMessagePreset> _BossMessagePreset;
    Engine::Ref<BossCharacterController> _linkedBoss;
    bool _isWarningShown = false;
};

}  // namespace Kelmar::UI
