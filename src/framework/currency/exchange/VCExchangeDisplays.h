#pragma once
#include "framework/rewards/offers/Offers.h"
#include "framework/view/ParentViewBehaviour.h"

namespace Orvik::CurrencySystem::View {
class CurrencyDisplay;
}
namespace Orvik::Rewards::Displays {
class ARewardDefinitionDisplayController;
class ARewardInstanceDisplayController;
}  // namespace Orvik::Rewards::Displays
namespace Orvik::StateControls::Toggle {
class AToggleableBehaviour;
}

// Displays that show a reward or an offer together with its price. SetOffer() selects an offer by its ID:
//
//     display.SetOffer("gems_small", /*createAndShowInstance=*/false, /*updateGraphic=*/true);
//
// A display contains other displays, for example for the price. If one of them is null, this part is not shown.
// The buttons that sell the reward derive from these displays (VCExchangeButtons.h).
namespace Orvik::Purchasing::Display {
using CurrencySystem::ICurrencyAmount;
using Rewards::IRewardDefinition;
using Rewards::IRewardInstance;

class ABaseVCExchangeDisplay : public View::ParentViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ABaseVCExchangeDisplay>& type);
    const ICurrencyAmount::Ptr& Price() const { return _price; }
    void SetPrice(ICurrencyAmount::Ptr currencyAmount, bool updateGraphic = true);  // ignores null

protected:
    virtual void UpdatePriceGraphic();
    virtual void ShowRewardInstanceGraphic(IRewardInstance* rewardInstance);
    virtual void ShowRewardDefinitionGraphic(const IRewardDefinition* rewardDefinition);
    virtual void HideRewardInstanceGraphic();
    virtual void HideRewardDefinitionGraphic();
    void ClearDisplays();

private:
    Engine::Ref<CurrencySystem::View::CurrencyDisplay> PriceCurrencyDisplay;
    Engine::Ref<StateControls::Toggle::AToggleableBehaviour> FreeToggle;  // on if the price is zero
    Engine::Ref<Rewards::Displays::ARewardInstanceDisplayController> RewardInstanceDisplay;
    Engine::Ref<Rewards::Displays::ARewardDefinitionDisplayController> RewardDefinitionDisplay;
    ICurrencyAmount::Ptr _price;
};

// Shows a reward that is set from code, either an instance or a definition.
class BaseVCExchangeDisplay : public ABaseVCExchangeDisplay {
public:
    static void Describe(Engine::TypeBuilder<BaseVCExchangeDisplay>& type) { type.Base<ABaseVCExchangeDisplay>(); }
    const IRewardInstance::Ptr& RewardInstance() const { return _rewardInstance; }
    const IRewardDefinition::Ptr& RewardDefinition() const { return _rewardDefinition; }
    void SetReward(IRewardInstance::Ptr rewardInstance, bool updateGraphic);
    void SetReward(IRewardDefinition::Ptr rewardDefinition, bool updateGraphic);

private:
    IRewardInstance::Ptr _rewardInstance;
    IRewardDefinition::Ptr _rewardDefinition;
};

class VCOfferExchangeDisplay : public ABaseVCExchangeDisplay {
public:
    using IVirtualCurrencyOfferDefinition = Offers::Definitions::IVirtualCurrencyOfferDefinition;
    using DefinitionPtr = std::shared_ptr<IVirtualCurrencyOfferDefinition>;
    using InstancePtr = std::shared_ptr<Offers::IVirtualCurrencyOfferInstance>;

    static void Describe(Engine::TypeBuilder<VCOfferExchangeDisplay>& type);
    std::string ExchangeOfferID() const;  // empty if no offer is set
    const DefinitionPtr& OfferDefinition() const { return _offerDefinition; }
    const InstancePtr& OfferInstance() const { return _offerInstance; }
    void SetOfferInstance(InstancePtr offerInstance) { _offerInstance = std::move(offerInstance); }

    void SetOffer(DefinitionPtr offerDefinition, bool createAndShowInstance, bool updateGraphic);
    void SetOffer(InstancePtr offerInstance, bool updateGraphic);
    // Returns false if the offer does not exist.
    bool SetOffer(const std::string& exchangeOfferID, bool createAndShowInstance, bool updateGraphic);
    static DefinitionPtr GetOfferDefinition(const std::string& exchangeOfferID);

protected:
    void OnShow() override;
    virtual void UpdateOffer();
    virtual void CreateOfferInstance();
    // true: the display creates an instance of the offer and shows the reward of the instance; false: the display shows all possible
    // rewards
    bool CreateAndShowInstance = false;
    bool RecreateInstance = false;  // true: each update generates a new instance; false: an existing instance is kept

private:
    void ShowOfferInstance();
    void ShowOfferDefinition();

    std::string _exchangeOfferID;
    DefinitionPtr _offerDefinition;
    InstancePtr _offerInstance;
};

}  // namespace Orvik::Purchasing::Display
