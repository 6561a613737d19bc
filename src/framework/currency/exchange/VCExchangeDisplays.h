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

// Displays that show a reward or an offer together with its price. An offer is set by its ID, in the template or from code:
//
//     display.SetOffer("gems_small", /*createAndShowInstance=*/false, /*updateGraphic=*/true);
//
// Fields that are not set in the content are skipped. The buttons that sell the reward derive from these displays (VCExchangeButtons.h).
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
    std::string ExchangeOfferID() const;  // empty without an offer
    const DefinitionPtr& OfferDefinition() const { return _offerDefinition; }
    const InstancePtr& OfferInstance() const { return _offerInstance; }
    void SetOfferInstance(InstancePtr offerInstance) { _offerInstance = std::move(offerInstance); }

    void SetOffer(DefinitionPtr offerDefinition, bool createAndShowInstance, bool updateGraphic);
    void SetOffer(InstancePtr offerInstance, bool updateGraphic);
    bool SetOffer(const std::string& exchangeOfferID, bool createAndShowInstance, bool updateGraphic);  // false if there is no such offer
    static DefinitionPtr GetOfferDefinition(const std::string& exchangeOfferID);

protected:
    void OnShow() override;
    virtual void UpdateOffer();
    virtual void CreateOfferInstance();
    bool CreateAndShowInstance = false;  // shows a generated instance instead of everything that the offer may contain
    bool RecreateInstance = false;       // generates a new instance at each update

private:
    void ShowOfferInstance();
    void ShowOfferDefinition();

    std::string _exchangeOfferID;
    DefinitionPtr _offerDefinition;
    InstancePtr _offerInstance;
};

}  // namespace Orvik::Purchasing::Display
