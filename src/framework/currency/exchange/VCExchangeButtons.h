#pragma once
#include "framework/currency/exchange/VCExchangeDisplays.h"

namespace Engine {
class Button;
}
namespace Orvik::Rewards::CurrencyRewards {
class IGlobalCurrencyClaimer;
}
namespace Orvik::View::Window {
class WindowDefinition;
}

// Buttons that sell a reward. If the player cannot pay, the button asks the IOfferManager to display an offer for the missing amount.
namespace Orvik::Purchasing::Display::Buttons {

struct OfferConsumedArgs {
    std::string OfferID;
};
class IOfferConsumer {
public:
    virtual ~IOfferConsumer() = default;
    Engine::CallbackList<IOfferConsumer&, const OfferConsumedArgs&> OnOfferConsumedEvent;  // called after each exchange
};

// Common base class of the buttons for rewards and for offers. TDisplay shows the price.
template <class TDisplay> class AExchangeButton : public TDisplay {
public:
    static void Describe(Engine::TypeBuilder<AExchangeButton>& type);
    Engine::Button* Button() const { return _button.Get(); }

protected:
    void OnWake() override;
    void OnShow() override;
    void OnHide() override;
    void ReplaceButton(Engine::Ref<Engine::Button> button);  // also moves the click listener
    // One of the two Handle functions is called after a click. The first sells the reward.
    virtual void HandleHasEnoughCurrency() = 0;
    virtual void HandleNotEnoughCurrency();
    virtual bool CanBeFullyClaimed(IRewardInstance& rewardInstance) const = 0;

private:
    void OnClick();
    void SetListeningToClicks(bool listen);

    Engine::Ref<Engine::Button> _button;  // if this is null, OnWake() finds the button on the same object
    bool _isListening = false;
};
extern template class AExchangeButton<BaseVCExchangeDisplay>;
extern template class AExchangeButton<VCOfferExchangeDisplay>;

class ABaseVCExchangeButton : public AExchangeButton<BaseVCExchangeDisplay> {  // sells a reward once
public:
    static void Describe(Engine::TypeBuilder<ABaseVCExchangeButton>& type) { type.Base<AExchangeButton<BaseVCExchangeDisplay>>(); }
    void UpdateGraphic();

protected:
    virtual void HandleExchange(IRewardInstance& rewardInstance, const ICurrencyAmount::Ptr& price) = 0;
    void HandleHasEnoughCurrency() override;
};

// Sells an offer. An offer that is set as a definition can be bought again, an offer instance is sold once.
class AVCOfferExchangeButton : public AExchangeButton<VCOfferExchangeDisplay>, public virtual IOfferConsumer {
public:
    static void Describe(Engine::TypeBuilder<AVCOfferExchangeButton>& type);

protected:
    // `offerDefinition` is null if the button was given an offer instance without a definition.
    virtual void HandleExchange(const DefinitionPtr& offerDefinition, const InstancePtr& offerInstance) = 0;
    virtual void OnOfferConsumed();
    void HandleHasEnoughCurrency() override;
    void UpdatePriceGraphic() override;
    void UpdateOffer() override;

private:
    void SellIfClaimable(const InstancePtr& offerInstance);
    void RenewOfferInstance();

    Engine::Ref<Engine::Button> Free;  // replaces the normal button as soon as an offer is free, and stays for all later offers
};

// After the exchange, a window shows the claimed reward and then updates the display values of the currencies. If there is no window, the
// display values change immediately.
class VCOfferExchangeButton : public AVCOfferExchangeButton {
public:
    static void Describe(Engine::TypeBuilder<VCOfferExchangeButton>& type);

protected:
    void HandleExchange(const DefinitionPtr& offerDefinition, const InstancePtr& offerInstance) override;
    bool CanBeFullyClaimed(IRewardInstance& rewardInstance) const override;

private:
    void ClaimWithWindow(Rewards::CurrencyRewards::IGlobalCurrencyClaimer& claimer, IRewardInstance* reward);
    bool TryOpenClaimWindow(const Engine::Value& context);

    bool OpenClaimWindow = true;
    // This window receives the IGlobalCurrencyClaimer::DisplayUpdates when it is opened.
    Engine::Ref<View::Window::WindowDefinition> ClaimWindowDefinition;
};

// The framework does not use the following types. Game code can use them to pass on the data of an exchange, for example to a window.
struct BaseExchangeButtonParams {
    IRewardInstance::Ptr RewardInstance;
    ICurrencyAmount::Ptr Price;
};
struct OfferExchangeButtonParams {
    std::shared_ptr<Offers::Definitions::VirtualCurrencyOfferDefinition> CurrentOfferDefinition;
    IRewardInstance::Ptr RewardInstance;
};
enum class BonusClaimForAdType : int { none = 0, doubleCurrencies = 1, doubleAll = 2, getFromPool = 3 };
struct ClaimRewardParams {
    Offers::Definitions::IOfferDefinition::Ptr OfferDefinition;
    IRewardInstance::Ptr OfferInstance;
    bool CanClaimAgain = false;
    IRewardInstance::Ptr OriginalReward;
    std::shared_ptr<CurrencySystem::CurrencyAmountInt> KeysUnlockPrice;
    BonusClaimForAdType BonusType = BonusClaimForAdType::none;
    std::string BonusAdID;
};

}  // namespace Orvik::Purchasing::Display::Buttons
