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
// Abbreviates amounts: "12K", "1.5M". An int is rounded down, so 1999 becomes "1K".
class SimpleLetterSuffixedCurrencyFormatter : public ABaseCurrencyFormatter {
public:
    static void Describe(Engine::TypeBuilder<SimpleLetterSuffixedCurrencyFormatter>& type);
    std::string FormatValue(const ICurrencyAmount& currencyAmount) const override;

private:
    bool _UseThousandSeparator = false;
};

}  // namespace Orvik::CurrencySystem::View::Formatters

// Amounts inside translated texts: a number, followed by the sprite of its currency.
namespace Orvik::LocalizationUtils::UniversalTranslation::CurrencySystem {

class IUTCurrencyAmountParamPreset {  // the look of an amount in a translated text
public:
    using CurrencyColorID = Orvik::CurrencySystem::Definitions::CurrencyColorID;
    using CurrencySpriteNameID = Orvik::CurrencySystem::Definitions::CurrencySpriteNameID;

    virtual ~IUTCurrencyAmountParamPreset() = default;
    virtual bool BoldText() const = 0;
    virtual bool ShowNumberSign() const = 0;
    virtual bool ChangeTextColor() const = 0;
    virtual Engine::Ref<CurrencyColorID> TextColorID() const = 0;
    virtual Engine::Ref<CurrencySpriteNameID> SpriteNameID() const = 0;
    virtual bool ChangeIconColor() const = 0;
    virtual Engine::Ref<CurrencyColorID> IconColorID() const = 0;
    // Returns only the number if the amount has no currency.
    virtual std::string GetParamValue(const Orvik::CurrencySystem::CurrencyAmountInt& currencyAmount) const = 0;
};
class UTCurrencyAmountParamSOPreset : public Engine::DataAsset, public virtual IUTCurrencyAmountParamPreset {
public:
    static void Describe(Engine::TypeBuilder<UTCurrencyAmountParamSOPreset>& type);
    bool BoldText() const override { return _boldText; }
    bool ShowNumberSign() const override { return _showNumberSign; }
    bool ChangeTextColor() const override { return _changeTextColor; }
    Engine::Ref<CurrencyColorID> TextColorID() const override { return _textColorID; }
    Engine::Ref<CurrencySpriteNameID> SpriteNameID() const override { return _spriteNameID; }
    bool ChangeIconColor() const override { return _changeIconColor; }
    Engine::Ref<CurrencyColorID> IconColorID() const override { return _iconColorID; }
    std::string GetParamValue(const Orvik::CurrencySystem::CurrencyAmountInt& currencyAmount) const override;

private:
    bool _boldText = false, _showNumberSign = false, _changeTextColor = true, _changeIconColor = true;
    Engine::Ref<CurrencyColorID> _textColorID, _iconColorID;
    Engine::Ref<CurrencySpriteNameID> _spriteNameID;
};

class CurrencyAmountLocalizeParam : public ALocalizeParam {
public:
    static void Describe(Engine::TypeBuilder<CurrencyAmountLocalizeParam>& type);
    CurrencyAmountLocalizeParam() = default;
    CurrencyAmountLocalizeParam(std::string paramName, const Orvik::CurrencySystem::CurrencyAmountInt& currencyAmount,
                                const IUTCurrencyAmountParamPreset& displayPreset)
        : ALocalizeParam(std::move(paramName)) {
        SetCurrencyAmount(currencyAmount, displayPreset);
    }
    void SetCurrencyAmount(const Orvik::CurrencySystem::CurrencyAmountInt& amount, const IUTCurrencyAmountParamPreset& displayPreset) {
        _value = displayPreset.GetParamValue(amount);
    }
    std::string GetParamValue() const override { return _value; }
    bool IsRichText() const override { return true; }

private:
    std::string _value;
};

// Provides an amount as a parameter of the translated text on the same object.
class CurrencyParam : public Engine::Component, public virtual Engine::IParameterProvider {
public:
    static void Describe(Engine::TypeBuilder<CurrencyParam>& type);
    const Orvik::CurrencySystem::CurrencyAmountInt& CurrencyAmount() const { return _currencyAmount; }
    void SetCurrencyAmount(Orvik::CurrencySystem::CurrencyAmountInt amount);                  // also updates the text
    void UpdateParamValue() { _paramValue = DisplayPreset->GetParamValue(_currencyAmount); }  // call after the preset has changed
    void OnLocalize();                                                                        // updates the text
    std::optional<std::string> GetParameterValue(const std::string& name) override;

    bool CheckParamName = false;  // if false, all parameters of the text show the amount
    std::string ParamName;
    Engine::Ref<UTCurrencyAmountParamSOPreset> DisplayPreset;

private:
    Orvik::CurrencySystem::CurrencyAmountInt _currencyAmount;
    std::optional<std::string> _paramValue;  // nullopt until the text first asks for it
};

}  // namespace Orvik::LocalizationUtils::UniversalTranslation::CurrencySystem
