#include "framework/currency/definitions/CurrencyAmount.h"

#include "framework/currency/definitions/CurrencyDefinitions.h"

using namespace Engine;

namespace Orvik::CurrencySystem {

using Definitions::ABaseCurrencyDefinition;
using Definitions::ACurrencyDefinition;

std::string CurrencyIDOf(const Ref<ABaseCurrencyDefinition>& definition) { return definition ? definition->UniqueID : "_undef"; }

void CurrencyAmountInt::Describe(TypeBuilder<CurrencyAmountInt>& type) { type.Base<CurrencyAmount>().JsonName("CAInt"); }
CurrencyAmountInt::CurrencyAmountInt(std::string_view uniqueID, int value)
    : CurrencyAmount(ABaseCurrencyDefinition::FromSaveIDAs<ACurrencyDefinition<int>>(uniqueID), value) {}

void CurrencyAmountDouble::Describe(TypeBuilder<CurrencyAmountDouble>& type) { type.Base<CurrencyAmount>().JsonName("CADbl"); }
CurrencyAmountDouble::CurrencyAmountDouble(std::string_view uniqueID, double value)
    : CurrencyAmount(ABaseCurrencyDefinition::FromSaveIDAs<ACurrencyDefinition<double>>(uniqueID), value) {}

}  // namespace Orvik::CurrencySystem
