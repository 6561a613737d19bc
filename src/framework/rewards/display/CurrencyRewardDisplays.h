#pragma once
#include "framework/rewards/currency/CurrencyRewards.h"
#include "framework/rewards/display/RewardDefinitionDisplays.h"
#include "framework/rewards/display/RewardDisplayControllers.h"

namespace Orvik::CurrencySystem::View {
class CurrencyDefinitionDisplay;
class CurrencyDisplay;
}  // namespace Orvik::CurrencySystem::View

// Displays of currency rewards.
namespace Orvik::Rewards::Displays {
using CurrencyRewards::ABaseCurrencyDefinition;
using CurrencyRewards::ICurrencyAmount;

class CurrencyRewardDefinitionDisplay : public RandomRewardDefinitionDisplay {
public:
    static void Describe(Engine::TypeBuilder<CurrencyRewardDefinitionDisplay>& type);
    bool CanDisplay(const IRewardDefinition& rewardDefinition) const override;
    void DisplayRewardDefinition(const IRewardDefinition& rewardDefinition, float totalWeight) override;

private:
    void DisplayAmount(const CurrencyRewards::ACurrencyRewardDefinition& rewardDefinition);
    void DisplayAmountRange(const CurrencyRewards::ACurrencyRewardDefinition& rewardDefinition);  // shows a fixed amount as one number

    Engine::Ref<CurrencySystem::View::CurrencyDisplay> CurrencyDisplay;       // if null, no amount is shown
    Engine::Ref<CurrencySystem::View::CurrencyDisplay> CurrencyValueDisplay;  // may be null
    DoubleMinMaxDisplay RandomAmountDisplay;
};
// A display preset that can be limited to some currencies.
class CurrencyRewardDefinitionDisplayPreset : public RewardDefinitionDisplayPreset {
public:
    enum class CurrencyFilterMode : int { NoFilter = 0, Whitelist = 1, Blacklist = 2 };
    friend std::array<Engine::EnumName, 3> EnumNames(CurrencyFilterMode) { return {{{"NoFilter", 0}, {"Whitelist", 1}, {"Blacklist", 2}}}; }
    static void Describe(Engine::TypeBuilder<CurrencyRewardDefinitionDisplayPreset>& type);
    bool CanDisplayRewardDefinition(const IRewardDefinition& rewardDefinition) const override;

private:
    CurrencyFilterMode FilterMode = CurrencyFilterMode::NoFilter;
    std::vector<Engine::Ref<ABaseCurrencyDefinition>> Currencies;
};
// Shows the probability and the amount, but not the currency, which is only chosen when the reward is created.
class RandomMultiCurrencyRewDefDisplay : public RandomAmountRewardDefinitionDisplay {
public:
    static void Describe(Engine::TypeBuilder<RandomMultiCurrencyRewDefDisplay>& type) { type.Base<RandomAmountRewardDefinitionDisplay>(); }
    bool CanDisplay(const IRewardDefinition& rewardDefinition) const override;
};

class CurrencyRewardInstanceDisplay : public ABaseRewardInstanceDisplay {
public:
    static void Describe(Engine::TypeBuilder<CurrencyRewardInstanceDisplay>& type);
    bool CanDisplay(IRewardInstance& rewardInstance) const override;
    void DisplayRewardInstance(IRewardInstance& rewardInstance) override;

private:
    Engine::Ref<CurrencySystem::View::CurrencyDefinitionDisplay> CurrencyDefinitionDisplay;
    Engine::Ref<CurrencySystem::View::CurrencyDisplay> CurrencyDisplay;
};

// Shows currency rewards, also those inside a multi reward. Each element of RewardDisplays shows one reward; further rewards stay hidden.
class CurrencyRIDisplayController : public AListRewardInstanceDisplayController {
public:
    struct CurrencyRewardInstanceDisplays {  // the components that together show a single reward
        static void Describe(Engine::TypeBuilder<CurrencyRewardInstanceDisplays>& type);
        void SetVisibility(bool visible) const;
        void SetCurrencyAmount(const ICurrencyAmount& currencyAmount) const;
        void SetAsLastSibling() const;

        Engine::Ref<Engine::Transform> RootTransform;
        Engine::Ref<CurrencySystem::View::CurrencyDisplay> CurrencyDisplay, CurrencyDefinitionDisplay, CurrencyValueDisplay;
        Engine::Ref<StateControls::Toggle::AToggleableBehaviour> VisibilityToggle;
    };

    static void Describe(Engine::TypeBuilder<CurrencyRIDisplayController>& type);
    void SetRewardInstance(IRewardInstance* rewardInstance) override;
    void Hide() override;
    void CleanDisplay() override {}
    bool TryDisplayReward(IRewardInstance* rewardInstance) override;
    virtual bool DisplayCurrencyReward(const ICurrencyAmount& currencyAmount);  // returns false if all RewardDisplays are in use

private:
    std::vector<CurrencyRewardInstanceDisplays> RewardDisplays;
    std::size_t CurrencyDisplayIndex = 0;  // number of elements of RewardDisplays that are in use
};

}  // namespace Orvik::Rewards::Displays
