#pragma once
#include "engine/text/Label.h"
#include "engine/ui/Image.h"
#include "framework/currency/definitions/CurrencyVisualSwitchPreset.h"
#include "framework/currency/view/CurrencyFormatters.h"
#include "framework/data/FieldWrappers.h"
#include "framework/ui/states/ToggleableBehaviour.h"
#include "framework/view/ViewBehaviour.h"

namespace Orvik::CurrencySystem {
class Wallet;
namespace Pockets {
class ACurrencyPocket;
class ICurrencyChange;
}  // namespace Pockets
}  // namespace Orvik::CurrencySystem

// Views of currencies. Fields that are not set in the content are skipped. To follow a player's balance, put a controller
// (CurrencyController.h) on the display's object.
namespace Orvik::CurrencySystem::View {
using Definitions::ABaseCurrencyDefinition;

class ABaseCurrencyDisplay : public Orvik::View::AViewBehaviour {  // shows a currency with the colours, sprites and texts of its skin
public:
    static constexpr std::string_view UNKNOWN_TEXT = "N/A";
    static void Describe(Engine::TypeBuilder<ABaseCurrencyDisplay>& type);
    virtual Engine::Ref<ABaseCurrencyDefinition> CurrencyDefinition() const = 0;
    virtual void SetCurrencyDefinition(Engine::Ref<ABaseCurrencyDefinition> definition) = 0;
    virtual void UpdateVisual();

protected:
    void OnShow() override;

private:
    using TextField = Orvik::Utils::ToggleableField<Engine::Ref<Engine::RichTextLabel>>;
    TextField _TitleText, _DescriptionText;
    std::vector<Utils::CurrencyVisualSwitchPreset<Engine::Graphic, Definitions::CurrencyColorID>> _UpdatedGraphicColors;
    std::vector<Utils::CurrencyVisualSwitchPreset<Engine::Image, Definitions::CurrencySpriteID>> _UpdatedImageSprites;
};

class CurrencyDefinitionDisplay : public ABaseCurrencyDisplay {  // shows a currency without an amount
public:
    static void Describe(Engine::TypeBuilder<CurrencyDefinitionDisplay>& type);
    Engine::Ref<ABaseCurrencyDefinition> CurrencyDefinition() const override { return currencyDefinition; }
    void SetCurrencyDefinition(Engine::Ref<ABaseCurrencyDefinition> definition) override;

private:
    Engine::Ref<ABaseCurrencyDefinition> currencyDefinition;
};

class CurrencyDisplay : public ABaseCurrencyDisplay {
public:
    static void Describe(Engine::TypeBuilder<CurrencyDisplay>& type);
    Engine::Ref<ABaseCurrencyDefinition> CurrencyDefinition() const override { return _CurrentAmount->CurrencyDefinition(); }
    void SetCurrencyDefinition(Engine::Ref<ABaseCurrencyDefinition> definition) override;  // shows an amount of 0; ignores null

    const ICurrencyAmount& CurrentAmount() const { return *_CurrentAmount; }
    void SetAmount(const ICurrencyAmount& amount);
    void SetAmount(const Pockets::ACurrencyPocket& pocket);  // shows its display value
    // Keeps the currency. Returns false if its amounts have the other number type.
    template <class T> bool TrySetAmount(T value) {
        const auto* typed = dynamic_cast<const CurrencyAmountOf<T>*>(_CurrentAmount.get());
        if (typed) SetAmount(typed->CopyWithValue(value));
        return typed;
    }
    virtual void UpdateText();

protected:
    virtual void SetValueText(const std::string& text);  // adds the prefix and suffix
    void SetLabelText(const std::string& text);
    const std::string& Prefix() const { return _Prefix; }
    const std::string& Suffix() const { return _Suffix; }
    bool UseThousandsSeparator() const { return _UseThousandsSeparator; }

private:
    Orvik::Utils::ToggleableField<Engine::Ref<Engine::RichTextLabel>> _ValueText;
    std::string _Prefix, _Suffix;
    bool _UseThousandsSeparator = true;
    Engine::Ref<Formatters::ABaseCurrencyFormatter> _CurrencyFormatter;
    ICurrencyAmount::Ptr _CurrentAmount = std::make_shared<CurrencyAmountInt>();
};

enum class CurrencyDisplayTotalAmountOrder : int { FirstTotal = 0, FirstCurrent = 1 };
inline std::array<Engine::EnumName, 2> EnumNames(CurrencyDisplayTotalAmountOrder) { return {{{"FirstTotal", 0}, {"FirstCurrent", 1}}}; }

// Shows the player's balance next to the amount, for example "120/50" for a price of 50.
class CurrencyDisplayWithTotalAmount : public CurrencyDisplay {
public:
    static void Describe(Engine::TypeBuilder<CurrencyDisplayWithTotalAmount>& type);
    bool ShowTotalAmount() const { return _ShowTotalAmount; }
    void SetShowTotalAmount(bool show);
    void UpdateText() override;
    void UpdateVisual() override;

protected:
    void OnShow() override;

private:
    ICurrencyAmount::Ptr TotalAmount() const;  // null if there is no pocket
    void UpdateToggleVisual();
    void OnCurrencyChanged(Pockets::ACurrencyPocket& pocket, const Pockets::ICurrencyChange& change);

    bool _ShowTotalAmount = true, _UseGlobalDisplayValue = true;
    CurrencyDisplayTotalAmountOrder _TotalAmountOrder = CurrencyDisplayTotalAmountOrder::FirstTotal;
    Engine::Ref<StateControls::Toggle::AToggleableBehaviour> _AmountCheckToggle;  // on if the balance covers the amount
};

}  // namespace Orvik::CurrencySystem::View
