#pragma once
#include "game/items/rewards/SpendButtons.h"

namespace Kelmar::Adverts {

// Shows a rewarded video when it is tapped, and tells how it ended. What was promised for it is given by whoever listens.
class VideoButton : public Rewards::PriceDisplays::ASpendButton {
public:
    enum class VideoButtonState : int { Unavailable = 0, Loading = 1, Ready = 2 };
    friend std::array<Engine::EnumName, 3> EnumNames(VideoButtonState) { return {{{"Unavailable", 0}, {"Loading", 1}, {"Ready", 2}}}; }
    static void Describe(Engine::TypeBuilder<VideoButton>& type);

    const std::string& LocationID() const { return uniqueLocationID; }  // which button it was; a number when nobody named it
    void SetLocationID(std::string locationID) { uniqueLocationID = std::move(locationID); }
    void UpdateReadyState() override;

    Engine::Signal<> SignalVideoNotAvailable, SignalVideoStarted, SignalVideoWatched, SignalVideoCanceled;

protected:
    void OnWake() override;
    void OnShow() override;
    void OnHide() override;
    void OnClick() override;

private:
    void SetReadyState(bool ready);
    void OnAvailabilityChanged(bool) { UpdateReadyState(); }
    void OnRewardedVideoResult(const std::string& locationID, bool finished);

    std::string uniqueLocationID;
    Engine::Ref<Rewards::PriceDisplays::AMultiStateBehaviour> availabilityState;
};

}  // namespace Kelmar::Adverts
namespace Kelmar::Rewards::PriceDisplays {

class PriceButton : public Orvik::View::AViewBehaviour {  // takes any price: it shows the half that the price needs
public:
    static void Describe(Engine::TypeBuilder<PriceButton>& type);
    const PurchasePrice::Ptr& CurrentPrice() const { return _currentPrice; }
    void SetPrice(PurchasePrice::Ptr price);  // a rising one again after each purchase
    void SetInteractable(bool interactable);
    Engine::Signal<> SignalSuccess;  // paid either way

protected:
    void OnShow() override;
    void OnHide() override;

private:
    void OnSpendSuccess();
    void OnSuccess();

    Engine::Ref<Adverts::VideoButton> videoPriceButton;
    Engine::Ref<CurrencySpendButton> currencySpendButton;
    Engine::Ref<AMultiStateBehaviour> buttonTypeState;
    PurchasePrice::Ptr _currentPrice;
};

}  // namespace Kelmar::Rewards::PriceDisplays
