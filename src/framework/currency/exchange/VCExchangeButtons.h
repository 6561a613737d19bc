#pragma once
#include "framework/currency/exchange/VCExchangeDisplays.h"

namespace Engine {
class Button;
}
namespace Orvik::View::Window {
class WindowDefinition;
}

// Buttons that take money out of the global wallet and put what was offered into it. Whoever has too little keeps it and is shown the offer
// that comes closest to what he lacks. Price and goods are written together at the end of the frame: a game that is killed has both
// or neither.
namespace Orvik::Purchasing::Display::Buttons {

struct OfferConsumedArgs {
    std::string OfferID;
};
class IOfferConsumer {
public:
    virtual ~IOfferConsumer() = default;
    Engine::CallbackList<IOfferConsumer&, const OfferConsumedArgs&> OnOfferConsumedEvent;  // after each exchange
};

// What the buttons for rewards and for offers share: TDisplay shows the price.
template <class TDisplay> class AExchangeButton : public TDisplay {
public:
    static void Describe(Engine::TypeBuilder<AExchangeButton>& type);
    Engine::Button* Button() const { return _button.Get(); }

protected:
    void OnWake() override;
    void OnShow() override;
    void OnHide() override;
    void ReplaceButton(Engine::Ref<Engine::Button> button);  // clicks go with it
    virtual void HandleHasEnoughCurrency() = 0;
    virtual void HandleNotEnoughCurrency();
    virtual bool CanBeFullyClaimed(IRewardInstance& rewardInstance) const = 0;

private:
    void OnClick();
    void ListenToClicks(bool listen);

    Engine::Ref<Engine::Button> _button;  // none: the one on its object
    bool _isListening = false;
};
extern template class AExchangeButton<BaseVCExchangeDisplay>;
extern template class AExchangeButton<VCOfferExchangeDisplay>;

class ABaseVCExchangeButton : public AExchangeButton<BaseVCExchangeDisplay> {  // one reward, once
public:
    static void Describe(Engine::TypeBuilder<ABaseVCExchangeButton>& type) { type.Base<AExchangeButton<BaseVCExchangeDisplay>>(); }
    void UpdateGraphic();

protected:
    virtual void HandleExchange(IRewardInstance& rewardInstance, const ICurrencyAmount::Ptr& price) = 0;
    void HandleHasEnoughCurrency() override;
};

class AVCOfferExchangeButton : public AExchangeButton<VCOfferExchangeDisplay>,
                               public virtual IOfferConsumer {  // as often as it can be paid
public:
    static void Describe(Engine::TypeBuilder<AVCOfferExchangeButton>& type);

protected:
    virtual void HandleExchange(const DefinitionPtr& offerDefinition, const InstancePtr& offerInstance) = 0;  // the former may be none
    virtual void OnOfferConsumed();
    void HandleHasEnoughCurrency() override;
    void UpdatePriceGraphic() override;
    void UpdateOffer() override;

private:
    Engine::Ref<Engine::Button> Free;  // takes the other one's place for good once the price is nothing
};

class VCOfferExchangeButton : public AVCOfferExchangeButton {  // what was claimed is shown in a window, else at once
public:
    static void Describe(Engine::TypeBuilder<VCOfferExchangeButton>& type);

protected:
    void HandleExchange(const DefinitionPtr& offerDefinition, const InstancePtr& offerInstance) override;
    bool CanBeFullyClaimed(IRewardInstance& rewardInstance) const override;

private:
    bool OpenClaimWindow = true;
    Engine::Ref<View::Window::WindowDefinition> ClaimWindowDefinition;  // its context: IGlobalCurrencyClaimer::Updates
};

// What a caller may hand around about an exchange.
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
