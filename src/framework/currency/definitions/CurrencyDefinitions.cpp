#include "framework/currency/definitions/CurrencyDefinitions.h"

using namespace Engine;

namespace Orvik::CurrencySystem::Definitions {

void ABaseCurrencyDefinition::Describe(TypeBuilder<ABaseCurrencyDefinition>& type) {
    type.Base<ASavedDefinition>()
        .Field<&ABaseCurrencyDefinition::UniqueID>("UniqueID")
        .Field<&ABaseCurrencyDefinition::_currencySkin>("_currencySkin");
}
ABaseCurrencyDefinition* ABaseCurrencyDefinition::FromSaveID(std::string_view saveID) {
    auto* definitions = Data::GlobalData::Get<CurrencyDefinitions>();
    return definitions ? definitions->GetDefinition(saveID) : nullptr;
}

void CurrencyDefinitionInt::Describe(TypeBuilder<CurrencyDefinitionInt>& type) { type.Base<ACurrencyDefinition<int>>(); }
void CurrencyDefinitionDouble::Describe(TypeBuilder<CurrencyDefinitionDouble>& type) { type.Base<ACurrencyDefinition<double>>(); }

void CurrencyDefinitions::Describe(TypeBuilder<CurrencyDefinitions>& type) { type.Base<ADefinitionsTranslator<ABaseCurrencyDefinition>>(); }
ABaseCurrencyDefinition& CurrencyDefinitions::CreateInvalidatedDefinition(std::string saveID) {
    auto& placeholder = Content::Make<CurrencyDefinitionInt>();
    placeholder.Invalidate(std::move(saveID));
    return placeholder;
}

}  // namespace Orvik::CurrencySystem::Definitions
