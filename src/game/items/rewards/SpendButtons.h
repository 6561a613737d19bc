#pragma once
#include "engine/core/Signal.h"
#include "framework/view/ViewBehaviour.h"
#include "game/items/rewards/PurchasePrice.h"

namespace Engine {
class Button;
}
namespace Orvik::CurrencySystem::Pockets {
class ACurrencyPocket;
class ICurrencyChange;
}  // namespace Orvik::CurrencySystem::Pockets
namespace Orvik::CurrencySystem::View {
class CurrencyDisplay;
}
namespace Orvik::StateControls::StateChange {
class AMultiStateBehaviour;
}

// Buttons that show a price and take it.
namespace Kelmar::Rewards::PriceDisplays {
using Orvik::StateControls::StateChange::AMultiStateBehaviour;

class ASpendButton : public Orvik::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ASpendButton>& type);
    Engine::Button* Button() const;
    virtual void UpdateReadyState() = 0;
    void ShowMessage(const std::string& term);  // a hint that rises from the button

    // Only VideoButton supports these two modes: a bypassed button succeeds without a video, a suppressed button only shows a message.
    bool IsBypassed() const { return _isBypassed; }
    void SetIsBypassed(bool bypassed) { _isBypassed = bypassed; }
    bool IsDisabledWithMessage() const { return _isDisabledWithMessage; }
    const std::string& DisabledMessageTerm() const { return _disabledMessageTerm; }
    void SuppressWithMessage(std::string messageTerm);
    void ResetSuppression();

protected:
    void OnWake() override;
    void OnShow() override;
    virtual void OnClick() = 0;

private:
    Engine::Ref<Engine::Button> button;  // if null, the Button on the same object
    bool _isBypassed = false, _isDisabledWithMessage = false;
    std::string _disabledMessageTerm;
};

class CurrencySpendButton : public ASpendButton {
public:
    enum class CurrencySpendButtonState : int { Unavailable = 0, Unaffordable = 1, Ready = 2, Free = 3 };
    friend std::array<Engine::EnumName, 4> EnumNames(CurrencySpendButtonState) {
        return {{{"Unavailable", 0}, {"Unaffordable", 1}, {"Ready", 2}, {"Free", 3}}};
    }
    static void Describe(Engine::TypeBuilder<CurrencySpendButton>& type);

    const ICurrencyAmount::Ptr& CurrentPrice() const { return _currentPrice; }  // null if there is nothing to buy
    void SetPrice(ICurrencyAmount::Ptr amount);
    void UpdateReadyState() override;

    // A purchase may start a limited offer, whose window opens at once. If delayed, it only opens with OpenDelayedOfferWindow().
    void SetDelaysOfferWindow(bool delays) { _delaysOfferWindow = delays; }
    void OpenDelayedOfferWindow();

    Engine::Signal<> SignalOnSpendSuccess;
    Engine::Signal<> SignalOnNotEnoughCurrency;  // also if the currency bar does not show enough money yet

protected:
    void OnShow() override;
    void OnClick() override;

private:
    CurrencySpendButtonState State() const;
    bool TrySpend();
    void UpdatePriceDisplay();
    void OnCurrencyChanged(Orvik::CurrencySystem::Pockets::ACurrencyPocket& pocket,
                           const Orvik::CurrencySystem::Pockets::ICurrencyChange& change);

    Engine::Ref<Orvik::CurrencySystem::View::CurrencyDisplay> currencyPriceDisplay;
    Engine::Ref<AMultiStateBehaviour> availabilityState;
    ICurrencyAmount::Ptr _currentPrice;
    bool _delaysOfferWindow = false, _hasDelayedOffer = false;
};

}  // namespace Kelmar::Rewards::PriceDisplays
