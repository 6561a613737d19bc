#pragma once
#include "engine/content/DataAsset.h"
#include "engine/text/Localization.h"
#include "framework/currency/definitions/CurrencyAmount.h"
#include "framework/currency/definitions/CurrencySkin.h"
#include "framework/ui/localization/UniversalTranslation.h"

// Amounts as text.
namespace Orvik::CurrencySystem::View::Formatters {

class ABaseCurrencyFormatter : public Engine::DataAsset {
public:
    static void Describe(Engine::TypeBuilder<ABaseCurrencyFormatter>& type) { type.Base<DataAsset>(); }
    virtual std::string FormatValue(const ICurrencyAmount& currencyAmount) const = 0;
};
class SimpleCurrencyFormatter : public ABaseCurrencyFormatter {
public:
    static void Describe(Engine::TypeBuilder<SimpleCurrencyFormatter>& type);
    std::string FormatValue(const ICurrencyAmount& currencyAmount) const override;

private:
    bool _UseThousandSeparator = false;
};
class SimpleLetterSuffixedCurrencyFormatter : public ABaseCurrencyFormatter {  // "12K", "1.5M"; whole amounts are cut off
public:
    static void Describe(Engine::TypeBuilder<SimpleLetterSuffixedCurrencyFormatter>& type);
    std::string FormatValue(const ICurrencyAmount& currencyAmount) const override;

private:
    bool _UseThousandSeparator = false;
};

}  // namespace Orvik::CurrencySystem::View::Formatters

// Amounts inside translated texts: a number with its currency's sprite behind it.
namespace Orvik::LocalizationUtils::UniversalTranslation::CurrencySystem {

class UTCurrencyAmountParamSOPreset : public Engine::DataAsset {
public:
    static void Describe(Engine::TypeBuilder<UTCurrencyAmountParamSOPreset>& type);
    std::string GetParamValue(const Orvik::CurrencySystem::CurrencyAmountInt& currencyAmount) const;  // without a currency: the number

private:
    bool _boldText = false, _showNumberSign = false, _changeTextColor = true, _changeIconColor = true;
    Engine::Ref<Orvik::CurrencySystem::Definitions::CurrencyColorID> _textColorID, _iconColorID;
    Engine::Ref<Orvik::CurrencySystem::Definitions::CurrencySpriteNameID> _spriteNameID;
};

class CurrencyAmountLocalizeParam : public ILocalizeParam {
public:
    static void Describe(Engine::TypeBuilder<CurrencyAmountLocalizeParam>& type);
    CurrencyAmountLocalizeParam() = default;
    CurrencyAmountLocalizeParam(std::string paramName, const Orvik::CurrencySystem::CurrencyAmountInt& currencyAmount,
                                const UTCurrencyAmountParamSOPreset& displayPreset)
        : _paramName(std::move(paramName)) {
        SetCurrencyAmount(currencyAmount, displayPreset);
    }
    void SetCurrencyAmount(const Orvik::CurrencySystem::CurrencyAmountInt& amount, const UTCurrencyAmountParamSOPreset& displayPreset) {
        _value = displayPreset.GetParamValue(amount);
    }
    const std::string& ParamName() const override { return _paramName; }
    std::string GetParamValue() const override { return _value; }
    bool IsRichText() const override { return true; }

private:
    std::string _paramName, _value;
};

class CurrencyParam : public Engine::Component, public virtual Engine::IParameterProvider {  // for the text on its object
public:
    static void Describe(Engine::TypeBuilder<CurrencyParam>& type);
    const Orvik::CurrencySystem::CurrencyAmountInt& CurrencyAmount() const { return _currencyAmount; }
    void SetCurrencyAmount(Orvik::CurrencySystem::CurrencyAmountInt amount);
    std::optional<std::string> GetParameterValue(const std::string& name) override;

    bool CheckParamName = false;  // else it answers every name
    std::string ParamName;
    Engine::Ref<UTCurrencyAmountParamSOPreset> DisplayPreset;

private:
    Orvik::CurrencySystem::CurrencyAmountInt _currencyAmount;
    std::optional<std::string> _paramValue;  // made when somebody asks
};

}  // namespace Orvik::LocalizationUtils::UniversalTranslation::CurrencySystem
