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

// What the player can have for his money, and its price. An offer is named by its id in a template, or set from code:
//
//     display.SetOffer("gems_small", false, true);
//
// Parts that an author leaves out are skipped. The buttons that take the money derive from these (VCExchangeButtons.h).
namespace Orvik::Purchasing::Display {
using CurrencySystem::ICurrencyAmount;
using Rewards::IRewardDefinition;
using Rewards::IRewardInstance;

class ABaseVCExchangeDisplay : public View::ParentViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ABaseVCExchangeDisplay>& type);
    const ICurrencyAmount::Ptr& Price() const { return _price; }
    void SetPrice(ICurrencyAmount::Ptr currencyAmount, bool updateGraphic = true);  // none changes nothing

protected:
    virtual void UpdatePriceGraphic();
    virtual void ShowRewardInstanceGraphic(IRewardInstance* rewardInstance);
    virtual void ShowRewardDefinitionGraphic(const IRewardDefinition* rewardDefinition);
    virtual void HideRewardInstanceGraphic();
    virtual void HideRewardDefinitionGraphic();
    void ClearDisplays();

private:
    Engine::Ref<CurrencySystem::View::CurrencyDisplay> PriceCurrencyDisplay;
    Engine::Ref<StateControls::Toggle::AToggleableBehaviour> FreeToggle;  // on: it costs nothing
    Engine::Ref<Rewards::Displays::ARewardInstanceDisplayController> RewardInstanceDisplay;
    Engine::Ref<Rewards::Displays::ARewardDefinitionDisplayController> RewardDefinitionDisplay;
    ICurrencyAmount::Ptr _price;
};

class BaseVCExchangeDisplay : public ABaseVCExchangeDisplay {  // a reward from code: an instance or a definition, the last one set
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
    std::string ExchangeOfferID() const;  // empty: it has no offer
    const DefinitionPtr& OfferDefinition() const { return _offerDefinition; }
    const InstancePtr& OfferInstance() const { return _offerInstance; }
    void SetOfferInstance(InstancePtr offerInstance) { _offerInstance = std::move(offerInstance); }

    void SetOffer(DefinitionPtr offerDefinition, bool createAndShowInstance, bool updateGraphic);
    void SetOffer(InstancePtr offerInstance, bool updateGraphic);
    bool SetOffer(const std::string& exchangeOfferID, bool createAndShowInstance, bool updateGraphic);  // false: nobody offers it
    static DefinitionPtr GetOfferDefinition(const std::string& exchangeOfferID);

protected:
    void OnShow() override;
    virtual void UpdateOffer();
    virtual void CreateOfferInstance();
    bool CreateAndShowInstance = false;  // one draw of the offer instead of all that it may give
    bool RecreateInstance = false;       // a new draw each time

private:
    void ShowOfferInstance();
    void ShowOfferDefinition();

    std::string _exchangeOfferID;
    DefinitionPtr _offerDefinition;
    InstancePtr _offerInstance;
};

}  // namespace Orvik::Purchasing::Display
