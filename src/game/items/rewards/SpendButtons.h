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

// Buttons with which the player pays a price.
namespace Kelmar::Rewards::PriceDisplays {
using Orvik::StateControls::StateChange::AMultiStateBehaviour;

class ASpendButton : public Orvik::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ASpendButton>& type);
    Engine::Button* Button() const;
    virtual void UpdateReadyState() = 0;
    void ShowMessage(const std::string& term);  // shows a short hint at the button

    // For VideoButton: a bypassed button gives the reward without a video. A disabled button shows a message instead of a video.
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
    Engine::Ref<Engine::Button> button;  // if null, the Button on the same object is used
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

    Engine::Signal<> SignalOnSpendSuccess;
    // Dispatched if the player clicks the button but cannot pay the price, or if the currency bars show a balance that is too low.
    Engine::Signal<> SignalOnNotEnoughCurrency;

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
};

}  // namespace Kelmar::Rewards::PriceDisplays
