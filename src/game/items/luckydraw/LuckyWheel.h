#pragma once
#include "framework/currency/pockets/CurrencyPocket.h"
#include "framework/rewards/model/RewardDefinitions.h"
#include "framework/view/ParentViewBehaviour.h"
#include "game/items/rewards/PurchasePrice.h"
#include "game/meta/kit/ModularWindow.h"

namespace Engine {
class Animator;
class CanvasGroup;
class RectTransform;
class TweenSequence;
}  // namespace Engine
namespace Kelmar::Rewards::PriceDisplays {
class PriceButton;
}
namespace Kelmar::UI {
class RadialLayoutRotator;
}
namespace Orvik::Rewards::Displays {
class RewardInstanceDisplayController;
}

// A lucky wheel with skins for the player's weapons. The winning segment is chosen at random before the spin.
namespace Kelmar::Rewards::WeaponSkinsLuckyWheel {
using Orvik::CurrencySystem::IUpdateCurrencyDisplayValue;
using Orvik::Rewards::IRewardDefinition;
using Orvik::Rewards::IRewardInstance;

struct WeaponSkinsPool {
    // Returns `numRewards` rewards. Each reward is a skin that one of the player's weapons does not have yet. If there are too few of these
    // skins, some are repeated. If there are none, returns fallback rewards.
    static std::vector<IRewardInstance::Ptr> Build(int numRewards, const std::vector<IRewardDefinition::Ptr>& fallbackRewards);
};

class LuckyWheelSegment : public Orvik::View::ParentViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<LuckyWheelSegment>& type);
    const IRewardInstance::Ptr& CurrentReward() const { return _currentReward; }
    void SetReward(IRewardInstance::Ptr reward);
    void PlaySelectionAnimation();

private:
    Engine::Ref<Engine::Animator> animator;
    Engine::Ref<Orvik::Rewards::Displays::RewardInstanceDisplayController> rewardDisplay;
    IRewardInstance::Ptr _currentReward;
};

class LuckyWheelWindowAnimatorHandler : public Engine::Component {  // dispatches signals for the events of the wheel's animation clips
public:
    static void Describe(Engine::TypeBuilder<LuckyWheelWindowAnimatorHandler>& type);
    void DispatchFinishedSpinning() { FinishedSpinning.Dispatch(); }
    void DispatchPerformRewardFlyIn() { PerformRewardFlyIn.Dispatch(); }
    Engine::Signal<> FinishedSpinning, PerformRewardFlyIn;
};

// Shows the reward that the player has won.
class LuckyWheelPrize : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<LuckyWheelPrize>& type);
    void Show(IRewardInstance& reward);
    void Hide() { GetSceneObject().SetActive(false); }

private:
    Engine::Ref<Orvik::Rewards::Displays::RewardInstanceDisplayController> _RewardDisplay;
};

class LuckyWheelController : public AModularViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<LuckyWheelController>& type);
    static int NumTimesWeaponSkinsLuckyWheelUsed();
    static void SetNumTimesWeaponSkinsLuckyWheelUsed(int count);
    static bool IsFirstTime() { return NumTimesWeaponSkinsLuckyWheelUsed() < 1; }
    void SetSpinButtonInteractable(bool interactable);

protected:
    void OnWake() override;
    void OnShow() override;
    void InitializeWithContext(const Engine::Value& context) override;
    void OnParentClosed(IModularView& parentView) override;

private:
    void SetInitialVisualState();
    void InitializeNewWheel();
    void GenerateRewards();
    void ReportOfferedRewards() const;
    void OpenWindowSequence();
    Engine::TweenSequence PlayWheelPopIn();
    void Spin();
    Engine::Routine TurnWheel();  // waits until no other window covers the wheel
    void ClaimReward(IRewardInstance& reward);
    void OnWheelFinishedSpinning();
    void OnWheelPerformFlyIn();
    void AnimateAnyUnclaimedCurrencies();
    void ProceedToNextWheel();  // hides the current wheel, then calls ShowNextWheel()
    void ShowNextWheel();

    Engine::Ref<Engine::CanvasGroup> _BackgroundTintAlphaCanvasGroup;
    Engine::Ref<Engine::Animator> _WheelAnimator;
    Engine::Ref<Engine::RectTransform> _WheelTransform;
    Engine::Ref<LuckyWheelWindowAnimatorHandler> _AnimatorHandler;
    Engine::Ref<UI::RadialLayoutRotator> _WheelRotator;
    std::vector<Engine::Ref<LuckyWheelSegment>> _WheelSegments;
    Engine::Ref<PriceDisplays::PriceButton> _SpinButton;
    Engine::Ref<LuckyWheelPrize> _Prize;          // optional
    Engine::Ref<Engine::SceneObject> _skinsHint;  // optional; visible while the rewards are skins for weapons
    PurchasePrice::Ptr _FirstEverSpinPrice, _DefaultSpinPrice;
    std::vector<IRewardDefinition::Ptr> _FallbackRewards;
    float _InitialDelay = 1.8f, _BackgroundFadeDuration = 1;

    std::vector<IRewardInstance::Ptr> _currentRewards;  // one for each segment
    IRewardInstance::Ptr _currentTargetReward;
    Engine::Ref<LuckyWheelSegment> _currentTargetSegment;
    // The player has already won these amounts, but the currency bars do not show them yet.
    std::vector<IUpdateCurrencyDisplayValue::Ptr> _unclaimedCurrencyDisplayValues;
    PurchasePrice::Ptr _currentPrice;
    Engine::RoutineHandle _turnRoutine;
    int _pickOrder = 0;  // number of spins during this visit
};

}  // namespace Kelmar::Rewards::WeaponSkinsLuckyWheel
