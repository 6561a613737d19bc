#include "framework/currency/definitions/CurrencyAmount.h"

#include "engine/core/Text.h"
#include "engine/text/Localization.h"
#include "framework/currency/definitions/CurrencyDefinitions.h"
#include "framework/data/NumberText.h"

using namespace Engine;

namespace Orvik::CurrencySystem {

using Definitions::ABaseCurrencyDefinition;
using Definitions::ACurrencyDefinition;
using Utils::FormatHelper;

std::string CurrencyIDOf(const Ref<ABaseCurrencyDefinition>& definition) { return definition ? definition->UniqueID : "_undef"; }

// Returns "1,234.5" or, in languages with a decimal comma, "1.234,5".
template <class T> static std::string FormatWithSeparators(T amount) {
    std::string text = FormatHelper::FormatLargeNumber(amount);
    const bool usesDecimalComma = Localization::DecimalMark() == ',';
    if (!usesDecimalComma) return text;

    for (char& character : text) {
        if (character == ',')
            character = '.';
        else if (character == '.')
            character = ',';
    }
    return text;
}

std::string GenericCurrencyUtility::FormatNumber(int amount, bool useThousandsSeparator) {
    return useThousandsSeparator ? FormatWithSeparators(amount) : std::to_string(amount);
}
std::string GenericCurrencyUtility::FormatNumber(float amount, bool useThousandsSeparator) {
    return useThousandsSeparator ? FormatWithSeparators(amount) : Text::FormatNumber(amount);
}
std::string GenericCurrencyUtility::FormatNumber(double amount, bool useThousandsSeparator) {
    return useThousandsSeparator ? FormatWithSeparators(amount) : Text::FormatNumber(amount);
}

void CurrencyAmountInt::Describe(TypeBuilder<CurrencyAmountInt>& type) { type.Base<CurrencyAmount>().JsonName("CAInt"); }
CurrencyAmountInt::CurrencyAmountInt(std::string_view uniqueID, int value)
    : CurrencyAmount(ABaseCurrencyDefinition::FromSaveIDAs<ACurrencyDefinition<int>>(uniqueID), value) {}
std::string CurrencyAmountInt::ToCustomString() const { return GetID() + ":" + std::to_string(Value()); }

void CurrencyAmountDouble::Describe(TypeBuilder<CurrencyAmountDouble>& type) { type.Base<CurrencyAmount>().JsonName("CADbl"); }
CurrencyAmountDouble::CurrencyAmountDouble(std::string_view uniqueID, double value)
    : CurrencyAmount(ABaseCurrencyDefinition::FromSaveIDAs<ACurrencyDefinition<double>>(uniqueID), value) {}

}  // namespace Orvik::CurrencySystem
