#include "framework/currency/exchange/VCExchangeDisplays.h"

#include "framework/currency/view/CurrencyDisplay.h"
#include "framework/rewards/display/RewardDisplayControllers.h"
#include "framework/rewards/offers/OfferManager.h"

using namespace Engine;

namespace Orvik::Purchasing::Display {

void ABaseVCExchangeDisplay::Describe(TypeBuilder<ABaseVCExchangeDisplay>& type) {
    type.Base<ParentViewBehaviour>()
        .Field<&ABaseVCExchangeDisplay::PriceCurrencyDisplay>("PriceCurrencyDisplay")
        .Field<&ABaseVCExchangeDisplay::FreeToggle>("FreeToggle")
        .Field<&ABaseVCExchangeDisplay::RewardInstanceDisplay>("RewardInstanceDisplay")
        .Field<&ABaseVCExchangeDisplay::RewardDefinitionDisplay>("RewardDefinitionDisplay");
}
void ABaseVCExchangeDisplay::SetPrice(ICurrencyAmount::Ptr currencyAmount, bool updateGraphic) {
    if (!currencyAmount) return;
    if (FreeToggle) FreeToggle->SetState(currencyAmount->IsFree());
    _price = std::move(currencyAmount);
    if (updateGraphic) UpdatePriceGraphic();
}
void ABaseVCExchangeDisplay::UpdatePriceGraphic() {
    if (_price && PriceCurrencyDisplay) PriceCurrencyDisplay->SetAmount(*_price);
}
void ABaseVCExchangeDisplay::ShowRewardInstanceGraphic(IRewardInstance* rewardInstance) {
    if (rewardInstance && RewardInstanceDisplay) RewardInstanceDisplay->SetRewardInstance(rewardInstance);
}
void ABaseVCExchangeDisplay::ShowRewardDefinitionGraphic(const IRewardDefinition* rewardDefinition) {
    if (rewardDefinition && RewardDefinitionDisplay) RewardDefinitionDisplay->SetRewardDefinition(rewardDefinition);
}
void ABaseVCExchangeDisplay::HideRewardInstanceGraphic() {
    if (RewardInstanceDisplay) RewardInstanceDisplay->Hide();
}
void ABaseVCExchangeDisplay::HideRewardDefinitionGraphic() {
    if (RewardDefinitionDisplay) RewardDefinitionDisplay->Hide();
}
void ABaseVCExchangeDisplay::ClearDisplays() {
    if (RewardInstanceDisplay) RewardInstanceDisplay->CleanDisplay();
    if (RewardDefinitionDisplay) RewardDefinitionDisplay->CleanDisplay();
}

void BaseVCExchangeDisplay::SetReward(IRewardInstance::Ptr rewardInstance, bool updateGraphic) {
    _rewardInstance = std::move(rewardInstance);
    _rewardDefinition = nullptr;
    if (!updateGraphic) return;
    ShowRewardInstanceGraphic(_rewardInstance.get());
    HideRewardDefinitionGraphic();
}
void BaseVCExchangeDisplay::SetReward(IRewardDefinition::Ptr rewardDefinition, bool updateGraphic) {
    _rewardDefinition = std::move(rewardDefinition);
    _rewardInstance = nullptr;
    if (!updateGraphic) return;
    ShowRewardDefinitionGraphic(_rewardDefinition.get());
    HideRewardInstanceGraphic();
}

// ---- Offers

void VCOfferExchangeDisplay::Describe(TypeBuilder<VCOfferExchangeDisplay>& type) {
    type.Base<ABaseVCExchangeDisplay>()
        .Field<&VCOfferExchangeDisplay::_exchangeOfferID>("_exchangeOfferID")
        .Field<&VCOfferExchangeDisplay::CreateAndShowInstance>("CreateAndShowInstance")
        .Field<&VCOfferExchangeDisplay::RecreateInstance>("RecreateInstance");
}
std::string VCOfferExchangeDisplay::ExchangeOfferID() const {
    if (!_exchangeOfferID.empty()) return _exchangeOfferID;
    if (_offerDefinition) return _offerDefinition->OfferID();
    if (_offerInstance) return _offerInstance->OfferID();
    return {};
}
void VCOfferExchangeDisplay::SetOffer(DefinitionPtr offerDefinition, bool createAndShowInstance, bool updateGraphic) {
    _exchangeOfferID.clear();
    _offerInstance = nullptr;
    _offerDefinition = std::move(offerDefinition);
    CreateAndShowInstance = createAndShowInstance;
    if (updateGraphic) UpdateOffer();
}
void VCOfferExchangeDisplay::SetOffer(InstancePtr offerInstance, bool updateGraphic) {
    _exchangeOfferID.clear();
    _offerDefinition = nullptr;
    _offerInstance = std::move(offerInstance);
    if (updateGraphic) UpdateOffer();
}
bool VCOfferExchangeDisplay::SetOffer(const std::string& exchangeOfferID, bool createAndShowInstance, bool updateGraphic) {
    DefinitionPtr definition = GetOfferDefinition(exchangeOfferID);
    if (!definition) return false;
    SetOffer(std::move(definition), createAndShowInstance, updateGraphic);
    return true;
}
VCOfferExchangeDisplay::DefinitionPtr VCOfferExchangeDisplay::GetOfferDefinition(const std::string& exchangeOfferID) {
    const auto* offers = Core::AGame::Service<Offers::IOfferManager>();
    return offers ? offers->GetVirtualCurrencyOffer(exchangeOfferID) : nullptr;
}

void VCOfferExchangeDisplay::OnShow() {
    ABaseVCExchangeDisplay::OnShow();
    if (!_exchangeOfferID.empty()) UpdateOffer();
}
void VCOfferExchangeDisplay::UpdateOffer() {
    if (!_exchangeOfferID.empty() && !_offerDefinition) _offerDefinition = GetOfferDefinition(_exchangeOfferID);

    if (_offerDefinition && !CreateAndShowInstance) {
        ShowOfferDefinition();
        return;
    }
    if (_offerDefinition) CreateOfferInstance();
    if (_offerInstance) ShowOfferInstance();
}
void VCOfferExchangeDisplay::CreateOfferInstance() {
    const bool canKeepInstance = _offerInstance && !RecreateInstance;
    if (canKeepInstance) return;
    _offerInstance = std::dynamic_pointer_cast<Offers::IVirtualCurrencyOfferInstance>(_offerDefinition->CreateOfferInstance());
}
void VCOfferExchangeDisplay::ShowOfferInstance() {
    ClearDisplays();
    ShowRewardInstanceGraphic(_offerInstance->RewardInstance().get());
    SetPrice(_offerInstance->GetPrice());
    HideRewardDefinitionGraphic();
}
void VCOfferExchangeDisplay::ShowOfferDefinition() {
    ClearDisplays();
    ShowRewardDefinitionGraphic(_offerDefinition->RewardDefinition().get());
    SetPrice(_offerDefinition->GetPrice());
    HideRewardInstanceGraphic();
}

}  // namespace Orvik::Purchasing::Display
