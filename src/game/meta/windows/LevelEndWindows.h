#pragma once
#include "framework/rewards/currency/CurrencyRewards.h"
#include "game/flow/manager/LevelContexts.h"
#include "game/items/rewards/VideoButton.h"
#include "game/meta/kit/ModularWindow.h"
#include "game/meta/windows/LevelNumber.h"

namespace Engine {
class Animator;
}
namespace Orvik::CurrencySystem::View {
class CurrencyDisplay;
}
namespace Orvik::Rewards::Displays {
class CurrencyRewardDefinitionDisplay;
}
namespace Orvik::StateControls::Toggle {
class AToggleableBehaviour;
}
namespace Kelmar::Items::Outfits {
class ABaseOutfitDisplay;
}
namespace Kelmar::Worlds::View {
class ButtonChangeGameFlow;
}

// The windows at the end of a level, and the views in them.
namespace Kelmar::Windows::Controllers {

// Shows the reward of the level, which the player already has. The window may also offer a bonus for watching a video. When the window is
// closed with a LevelSuccessWindowResult, the GameplayManager starts the next level.
class LevelSuccessWindowController : public KelmarWindowController<Contexts::LevelSuccessContext> {
public:
    static void Describe(Engine::TypeBuilder<LevelSuccessWindowController>& type);
    using KelmarWindowController::PrepareToOpenWindow;
    void PrepareToOpenWindow(const ContextPtr& context) override;

protected:
    void OnShow() override;

private:
    enum class BonusState { NotOffered, Unclaimed, Claimed };
    void OnOptionalRewardClaimWatched();
    void ClaimBonus();
    void OnProceedToNextLevelClicked();

    Engine::Ref<UI::LevelNumberLocalizeDisplay> _LevelNumberDisplay;
    Engine::Ref<Engine::Button> _ButtonProceedToNextLevel, _ButtonNoThanks;
    Engine::Ref<Adverts::VideoButton> _ButtonClaimBonus;
    Engine::Ref<Orvik::Rewards::Displays::CurrencyRewardDefinitionDisplay> _BonusRewardDisplay;
    Orvik::Rewards::CurrencyRewards::CurrencyIntRewardDefinition _BonusReward;
    BonusState _bonusState = BonusState::NotOffered;
};

// Offers to restart the level, and in some cases to skip the level or to leave a secret level.
class LevelFailWindowController : public KelmarWindowController<Contexts::LevelFailContext> {
public:
    static void Describe(Engine::TypeBuilder<LevelFailWindowController>& type);
    using KelmarWindowController::PrepareToOpenWindow;
    void PrepareToOpenWindow(const ContextPtr& context) override;

protected:
    void OnShow() override;

private:
    void OnRestartFromCheckpointClicked();
    void OnSkipLevelWatched();
    void OnLeaveSecretLevelClicked() { CloseWithResult(/*skipLevelUsed=*/false); }
    void CloseWithResult(bool skipLevelUsed);

    Engine::Ref<UI::LevelNumberLocalizeDisplay> _LevelNumberDisplay;
    Engine::Ref<Engine::Button> _ButtonRestartFromCheckpoint;
    Engine::Ref<Adverts::VideoButton> _SkipLevelVideoButton;
    Engine::Ref<Worlds::View::ButtonChangeGameFlow> _ButtonLeaveSecretLevel;  // active in secret levels
};

}  // namespace Kelmar::Windows::Controllers
namespace Kelmar::View::Windows::Elements {
using Kelmar::Windows::Contexts::LevelFailContext;
using Kelmar::Windows::Contexts::LevelSuccessContext;

// Counts up to the reward of the level. Then the coins fly to the currency bars.
class LevelRewardDisplay : public AModularViewBehaviourOf<LevelSuccessContext> {
public:
    static void Describe(Engine::TypeBuilder<LevelRewardDisplay>& type);

protected:
    using AModularViewBehaviourOf::InitializeWithContext;
    void InitializeWithContext(const ContextPtr& context) override;
    void OnHide() override;

private:
    void ShowAmount(float amount);
    void ClaimReward();  // animates the coins to the currency bars; the player already has the reward

    Engine::Ref<Orvik::CurrencySystem::View::CurrencyDisplay> currencyDisplay;
    float TweenDuration = 2;
    bool _isClaimed = true;  // also true until InitializeWithContext() receives a reward
};

// Shows the number of killed enemies, e.g. "x12".
class NumEnemiesKilledDisplay : public AModularViewBehaviourOf<LevelSuccessContext> {
public:
    static void Describe(Engine::TypeBuilder<NumEnemiesKilledDisplay>& type);

protected:
    using AModularViewBehaviourOf::InitializeWithContext;
    void InitializeWithContext(const ContextPtr& context) override;

private:
    Engine::Ref<Engine::RichTextLabel> textField;
    std::string prefix = "x";
};

// After a boss fight, `figure` shows the beaten boss, and `decoration` is on. After other levels, both are off.
class BeatenBossDisplay : public AModularViewBehaviourOf<LevelSuccessContext> {
public:
    static void Describe(Engine::TypeBuilder<BeatenBossDisplay>& type);

protected:
    using AModularViewBehaviourOf::InitializeWithContext;
    void InitializeWithContext(const ContextPtr& context) override;

private:
    Engine::Ref<Items::Outfits::ABaseOutfitDisplay> figure;
    Engine::Ref<Orvik::StateControls::Toggle::AToggleableBehaviour> decoration;
};

// Says why the level was lost, and how to avoid it. If a hostage is down, the animator parameter "Guilty" of the figure is set.
class DefeatReasonDisplay : public AModularViewBehaviourOf<LevelFailContext> {
public:
    static void Describe(Engine::TypeBuilder<DefeatReasonDisplay>& type);

protected:
    using AModularViewBehaviourOf::InitializeWithContext;
    void InitializeWithContext(const ContextPtr& context) override;

private:
    Engine::Ref<Engine::Localize> text;
    Engine::Ref<Engine::Animator> figure;
    Engine::LocalizedString heroShot, hostageShot;
};

}  // namespace Kelmar::View::Windows::Elements
