#include "framework/currency/view/CurrencyFormatters.h"

#include "engine/core/Text.h"
#include "engine/scene/SceneObject.h"
#include "framework/currency/definitions/CurrencyDefinitions.h"
#include "framework/ui/localization/RichTextBuilder.h"

using namespace Engine;

namespace Orvik {
namespace CurrencySystem::View::Formatters {

void SimpleCurrencyFormatter::Describe(TypeBuilder<SimpleCurrencyFormatter>& type) {
    type.Base<ABaseCurrencyFormatter>().Field<&SimpleCurrencyFormatter::_UseThousandSeparator>("_UseThousandSeparator");
}
std::string SimpleCurrencyFormatter::FormatValue(const ICurrencyAmount& currencyAmount) const {
    return currencyAmount.GetFormattedValue(_UseThousandSeparator);
}

void SimpleLetterSuffixedCurrencyFormatter::Describe(TypeBuilder<SimpleLetterSuffixedCurrencyFormatter>& type) {
    type.Base<ABaseCurrencyFormatter>().Field<&SimpleLetterSuffixedCurrencyFormatter::_UseThousandSeparator>("_UseThousandSeparator");
}
template <class T> static std::string Abbreviate(T value, bool useThousandsSeparator) {
    constexpr int thousand = 1000, million = 1000000;
    if (value >= million) return GenericCurrencyUtility::FormatNumber(value / million, useThousandsSeparator) + "M";
    if (value >= thousand) return GenericCurrencyUtility::FormatNumber(value / thousand, useThousandsSeparator) + "K";
    return GenericCurrencyUtility::FormatNumber(value, useThousandsSeparator);
}
std::string SimpleLetterSuffixedCurrencyFormatter::FormatValue(const ICurrencyAmount& currencyAmount) const {
    return VisitAmount(currencyAmount, [this](const auto& amount) { return Abbreviate(amount.Value(), _UseThousandSeparator); });
}

}  // namespace CurrencySystem::View::Formatters
namespace LocalizationUtils::UniversalTranslation::CurrencySystem {

void UTCurrencyAmountParamSOPreset::Describe(TypeBuilder<UTCurrencyAmountParamSOPreset>& type) {
    type.Base<DataAsset>()
        .Field<&UTCurrencyAmountParamSOPreset::_boldText>("_boldText")
        .Field<&UTCurrencyAmountParamSOPreset::_showNumberSign>("_showNumberSign")
        .Field<&UTCurrencyAmountParamSOPreset::_changeTextColor>("_changeTextColor")
        .Field<&UTCurrencyAmountParamSOPreset::_textColorID>("_textColorID")
        .Field<&UTCurrencyAmountParamSOPreset::_spriteNameID>("_spriteNameID")
        .Field<&UTCurrencyAmountParamSOPreset::_changeIconColor>("_changeIconColor")
        .Field<&UTCurrencyAmountParamSOPreset::_iconColorID>("_iconColorID");
}
std::string UTCurrencyAmountParamSOPreset::GetParamValue(const Orvik::CurrencySystem::CurrencyAmountInt& currencyAmount) const {
    const auto currency = currencyAmount.CurrencyDefinition();
    if (!currency) return std::to_string(currencyAmount.Value());
    const auto skin = currency->CurrencySkin();
    RichTextBuilder& builder = RichTextBuilder::CachedBuilder().Reset();
    AddNumber(builder, currencyAmount.Value(), skin);
    if (_spriteNameID) AddIcon(builder, *skin);
    return builder.Export(/*clear=*/true);
}

void UTCurrencyAmountParamSOPreset::AddNumber(RichTextBuilder& builder, int amount, const Ref<ICurrencySkin>& skin) const {
    if (_boldText) builder.BeginBold();
    const bool isTextColored = _changeTextColor && _textColorID;
    if (isTextColored) builder.BeginColorRGB(skin->GetColor(_textColorID));
    const char* numberFormat = _showNumberSign ? "+#;-#;0" : "";  // formats for positive numbers, negative numbers and zero
    builder.AddText(Text::FormatNumber(std::int64_t(amount), numberFormat));
    if (isTextColored) builder.EndColor();
    if (_boldText) builder.EndBold();
}

void UTCurrencyAmountParamSOPreset::AddIcon(RichTextBuilder& builder, const ICurrencySkin& skin) const {
    const std::string sprite = skin.GetSpriteName(_spriteNameID);
    const bool isIconColored = _changeIconColor && _iconColorID;
    if (isIconColored)
        builder.AddTextColoredRGBSprite(sprite, skin.GetColor(_iconColorID));
    else
        builder.AddTextSprite(sprite);
}

void CurrencyAmountLocalizeParam::Describe(TypeBuilder<CurrencyAmountLocalizeParam>& type) {
    type.Base<ALocalizeParam>().Field<&CurrencyAmountLocalizeParam::_value>("_value");
}

void CurrencyParam::Describe(TypeBuilder<CurrencyParam>& type) {
    type.Base<Component>()
        .Field<&CurrencyParam::CheckParamName>("CheckParamName")
        .Field<&CurrencyParam::ParamName>("ParamName")
        .Field<&CurrencyParam::_currencyAmount>("_currencyAmount")
        .Field<&CurrencyParam::DisplayPreset>("DisplayPreset");
}
void CurrencyParam::SetCurrencyAmount(Orvik::CurrencySystem::CurrencyAmountInt amount) {
    _currencyAmount = std::move(amount);
    UpdateParamValue();
    OnLocalize();
}
void CurrencyParam::OnLocalize() {
    if (auto* localize = Get<Localize>()) localize->LocalizeNow();
}
std::optional<std::string> CurrencyParam::GetParameterValue(const std::string& name) {
    if (CheckParamName && name != ParamName) return {};
    if (!_paramValue) UpdateParamValue();
    return _paramValue;
}

}  // namespace LocalizationUtils::UniversalTranslation::CurrencySystem
}  // namespace Orvik
