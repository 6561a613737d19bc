#pragma once
#include "framework/rewards/currency/CurrencyRewards.h"
#include "framework/rewards/display/RewardDefinitionDisplays.h"
#include "framework/rewards/display/RewardDisplayControllers.h"

namespace Orvik::CurrencySystem::View {
class CurrencyDefinitionDisplay;
class CurrencyDisplay;
}  // namespace Orvik::CurrencySystem::View

// Money among the rewards.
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

    Engine::Ref<CurrencySystem::View::CurrencyDisplay> CurrencyDisplay, CurrencyValueDisplay;  // without the first no amount is shown
    DoubleMinMaxDisplay RandomAmountDisplay;
};
class CurrencyRewardDefinitionDisplayPreset : public RewardDefinitionDisplayPreset {  // only for some currencies
public:
    enum class CurrencyFilterMode : int { NoFilter = 0, Whitelist = 1, Blacklist = 2 };
    friend std::array<Engine::EnumName, 3> EnumNames(CurrencyFilterMode) { return {{{"NoFilter", 0}, {"Whitelist", 1}, {"Blacklist", 2}}}; }
    static void Describe(Engine::TypeBuilder<CurrencyRewardDefinitionDisplayPreset>& type);
    bool CanDisplayRewardDefinition(const IRewardDefinition& rewardDefinition) const override;

private:
    CurrencyFilterMode FilterMode = CurrencyFilterMode::NoFilter;
    std::vector<Engine::Ref<ABaseCurrencyDefinition>> Currencies;
};
class RandomMultiCurrencyRewDefDisplay : public RandomAmountRewardDefinitionDisplay {  // how much, but not of what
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

// All money of a reward, also of one inside another, in slots that stand there already. The rest is left out.
class CurrencyRIDisplayController : public AListRewardInstanceDisplayController {
public:
    struct CurrencyRewardInstanceDisplays {  // a slot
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
    virtual bool DisplayCurrencyReward(const ICurrencyAmount& currencyAmount);  // false: no slot is left

private:
    std::vector<CurrencyRewardInstanceDisplays> RewardDisplays;
    std::size_t CurrencyDisplayIndex = 0;
};

}  // namespace Orvik::Rewards::Displays
