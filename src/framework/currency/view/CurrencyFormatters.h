#pragma once
#include "engine/content/DataAsset.h"
#include "engine/text/Localization.h"
#include "framework/currency/definitions/CurrencyAmount.h"
#include "framework/currency/definitions/CurrencySkin.h"
#include "framework/ui/localization/UniversalTranslation.h"

namespace Orvik::LocalizationUtils {
class RichTextBuilder;
}

// Assets that convert amounts to text. Each display can use its own formatter.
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
// Abbreviates large amounts: 12000 becomes "12K". An int is rounded down, so 1999 becomes "1K". A double keeps its fraction, so 1500.0
// becomes "1.5K".
class SimpleLetterSuffixedCurrencyFormatter : public ABaseCurrencyFormatter {
public:
    static void Describe(Engine::TypeBuilder<SimpleLetterSuffixedCurrencyFormatter>& type);
    std::string FormatValue(const ICurrencyAmount& currencyAmount) const override;

private:
    bool _UseThousandSeparator = false;
};

}  // namespace Orvik::CurrencySystem::View::Formatters

// Classes that insert an amount into a translated text.
namespace Orvik::LocalizationUtils::UniversalTranslation::CurrencySystem {

class IUTCurrencyAmountParamPreset {  // the style of an amount in a translated text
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
    // Returns the amount as rich text. If the amount has no currency, the text is the plain number.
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
    using ICurrencySkin = Orvik::CurrencySystem::Definitions::ICurrencySkin;
    void AddNumber(RichTextBuilder& builder, int amount, const Engine::Ref<ICurrencySkin>& skin) const;
    void AddIcon(RichTextBuilder& builder, const ICurrencySkin& skin) const;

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
    void SetCurrencyAmount(Orvik::CurrencySystem::CurrencyAmountInt amount);  // also updates the translated text
    void UpdateParamValue() { _paramValue = DisplayPreset->GetParamValue(_currencyAmount); }
    void OnLocalize();  // updates the translated text
    std::optional<std::string> GetParameterValue(const std::string& name) override;

    bool CheckParamName = false;  // true: the amount replaces the parameter ParamName; false: the amount replaces all parameters
    std::string ParamName;
    Engine::Ref<UTCurrencyAmountParamSOPreset> DisplayPreset;

private:
    Orvik::CurrencySystem::CurrencyAmountInt _currencyAmount;
    std::optional<std::string> _paramValue;  // the formatted amount; nullopt if it has not been needed yet
};

}  // namespace Orvik::LocalizationUtils::UniversalTranslation::CurrencySystem
