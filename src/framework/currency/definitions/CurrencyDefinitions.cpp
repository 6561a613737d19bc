#include "framework/currency/definitions/CurrencyDefinitions.h"

#include "engine/core/Log.h"
#include "framework/currency/pockets/CurrencyPocket.h"

using namespace Engine;

namespace Orvik::CurrencySystem::Definitions {

using namespace Pockets;

void ABaseCurrencyDefinition::Describe(TypeBuilder<ABaseCurrencyDefinition>& type) {
    type.Base<ASavedDefinition>()
        .Field<&ABaseCurrencyDefinition::UniqueID>("UniqueID")
        .Field<&ABaseCurrencyDefinition::_currencySkin>("_currencySkin");
}
Ref<ICurrencySkin> ABaseCurrencyDefinition::CurrencySkin() const {
    if (const Ref<ICurrencySkin> skin = _currencySkin.Value()) return skin;
    if (!_emptySkin) {
        _emptySkin = &Content::Make<Definitions::CurrencySkin>();
        if (IsValid()) Log::Error("The currency '" + UniqueID + "' has no _currencySkin: it shows as \"missing\"", this);
    }
    return _emptySkin;
}
ABaseCurrencyDefinition* ABaseCurrencyDefinition::FromSaveID(std::string_view saveID) {
    auto* definitions = Data::GlobalData::Get<CurrencyDefinitions>();
    return definitions ? definitions->GetDefinition(saveID) : nullptr;
}

template <class T> bool ACurrencyDefinition<T>::CanInitializeFrom(const ACurrencyPocketSO& currencyPocketSO) const {
    return dynamic_cast<const CurrencyPocketSO<T>*>(&currencyPocketSO);
}
template <class T>
std::unique_ptr<ACurrencyPocket> ACurrencyDefinition<T>::InitCurrencyPocket(std::shared_ptr<ACurrencyPocketSO> currencyPocketSO,
                                                                            SaveObject saveObject) {
    auto typed = std::dynamic_pointer_cast<CurrencyPocketSO<T>>(std::move(currencyPocketSO));
    return typed ? std::make_unique<CurrencyPocket<T>>(this, std::move(typed), saveObject) : nullptr;
}
template <class T> std::unique_ptr<ACurrencyPocket> ACurrencyDefinition<T>::CreateNewCurrencyPocket(SaveObject saveObject) {
    return InitCurrencyPocket(std::make_shared<CurrencyPocketSO<T>>(UniqueID, InitialAmount), saveObject);
}
template <class T>
std::unique_ptr<ACurrencyPocket> ACurrencyDefinition<T>::CreateNewCurrencyPocket(SaveObject saveObject, T initialAmount) {
    std::unique_ptr<ACurrencyPocket> pocket = CreateNewCurrencyPocket(saveObject);
    pocket->PocketSO()->OverrideWith(CurrencyPocketSO<T>(UniqueID, initialAmount));
    return pocket;
}
template <class T> std::shared_ptr<ICurrencyAmount> ACurrencyDefinition<T>::GetEmptyCurrencyAmount() {
    return std::make_shared<CurrencyAmountOf<T>>(this, T(0));
}
template class ACurrencyDefinition<int>;
template class ACurrencyDefinition<double>;

void CurrencyDefinitionInt::Describe(TypeBuilder<CurrencyDefinitionInt>& type) { type.Base<ACurrencyDefinition<int>>(); }
void CurrencyDefinitionDouble::Describe(TypeBuilder<CurrencyDefinitionDouble>& type) { type.Base<ACurrencyDefinition<double>>(); }

void CurrencyDefinitions::Describe(TypeBuilder<CurrencyDefinitions>& type) { type.Base<ADefinitionsTranslator<ABaseCurrencyDefinition>>(); }
ABaseCurrencyDefinition& CurrencyDefinitions::CreateInvalidatedDefinition(std::string saveID) {
    auto& placeholder = Content::Make<CurrencyDefinitionInt>();
    placeholder.Invalidate(std::move(saveID));
    return placeholder;
}

}  // namespace Orvik::CurrencySystem::Definitions
