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
    const Ref<ICurrencySkin> skin = _currencySkin.Value();
    if (skin) return skin;
    if (!_placeholderSkin) CreatePlaceholderSkin();
    return _placeholderSkin;
}
void ABaseCurrencyDefinition::CreatePlaceholderSkin() const {
    _placeholderSkin = &Content::Make<Definitions::CurrencySkin>();
    const bool existsInContent = IsValid();  // false for a currency that was removed from the game, but is still in a save file
    if (existsInContent) Log::Error("The currency '" + UniqueID + "' has no _currencySkin, so views show it as \"missing\"", this);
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
    auto savedBalance = std::dynamic_pointer_cast<CurrencyPocketSO<T>>(std::move(currencyPocketSO));
    if (!savedBalance) return nullptr;
    return std::make_unique<CurrencyPocket<T>>(this, std::move(savedBalance), saveObject);
}
template <class T> std::unique_ptr<ACurrencyPocket> ACurrencyDefinition<T>::CreateNewCurrencyPocket(SaveObject saveObject) {
    return InitCurrencyPocket(std::make_shared<CurrencyPocketSO<T>>(UniqueID, InitialAmount), saveObject);
}
template <class T>
std::unique_ptr<ACurrencyPocket> ACurrencyDefinition<T>::CreateNewCurrencyPocket(SaveObject saveObject, T initialAmount) {
    std::unique_ptr<ACurrencyPocket> pocket = CreateNewCurrencyPocket(saveObject);
    const CurrencyPocketSO<T> initialBalance(UniqueID, initialAmount);
    pocket->PocketSO()->OverrideWith(initialBalance);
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
