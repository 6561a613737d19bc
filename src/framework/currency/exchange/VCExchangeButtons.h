#pragma once
#include "framework/currency/exchange/VCExchangeDisplays.h"

namespace Engine {
class Button;
}
namespace Orvik::View::Window {
class WindowDefinition;
}

// Buttons that take a price out of the player's global wallet and claim a reward for it. A player who cannot pay is shown the offer that
// best matches the missing amount. Price and reward are saved together at the end of the frame, so that a killed game never saves only
// one of them.
namespace Orvik::Purchasing::Display::Buttons {

struct OfferConsumedArgs {
    std::string OfferID;
};
class IOfferConsumer {
public:
    virtual ~IOfferConsumer() = default;
    Engine::CallbackList<IOfferConsumer&, const OfferConsumedArgs&> OnOfferConsumedEvent;  // after each exchange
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
    virtual void HandleHasEnoughCurrency() = 0;
    virtual void HandleNotEnoughCurrency();
    virtual bool CanBeFullyClaimed(IRewardInstance& rewardInstance) const = 0;

private:
    void OnClick();
    void SetListeningToClicks(bool listen);

    Engine::Ref<Engine::Button> _button;  // if not set, the button on the same object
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

// Sells an offer as often as the player can pay for it.
class AVCOfferExchangeButton : public AExchangeButton<VCOfferExchangeDisplay>, public virtual IOfferConsumer {
public:
    static void Describe(Engine::TypeBuilder<AVCOfferExchangeButton>& type);

protected:
    virtual void HandleExchange(const DefinitionPtr& offerDefinition, const InstancePtr& offerInstance) = 0;  // offerDefinition may be null
    virtual void OnOfferConsumed();
    void HandleHasEnoughCurrency() override;
    void UpdatePriceGraphic() override;
    void UpdateOffer() override;

private:
    Engine::Ref<Engine::Button> Free;  // replaces the button, permanently, as soon as the price is zero
};

// Shows the claimed reward in a window. Without a window, the display values change at once.
class VCOfferExchangeButton : public AVCOfferExchangeButton {
public:
    static void Describe(Engine::TypeBuilder<VCOfferExchangeButton>& type);

protected:
    void HandleExchange(const DefinitionPtr& offerDefinition, const InstancePtr& offerInstance) override;
    bool CanBeFullyClaimed(IRewardInstance& rewardInstance) const override;

private:
    bool OpenClaimWindow = true;
    Engine::Ref<View::Window::WindowDefinition> ClaimWindowDefinition;  // its context is an IGlobalCurrencyClaimer::Updates
};

// Data about an exchange, for use by game code.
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
