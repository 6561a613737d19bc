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

// Views that show a currency or an amount. Labels and images that are null are skipped. To show the player's current balance, add a
// controller (CurrencyController.h) to the object of a CurrencyDisplay.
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
    void ApplySkin(const Definitions::ICurrencySkin& skin);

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
    // does nothing if the currency is null; otherwise, sets the amount to zero
    void SetCurrencyDefinition(Engine::Ref<ABaseCurrencyDefinition> definition) override;

    const ICurrencyAmount& CurrentAmount() const { return *_CurrentAmount; }
    void SetAmount(const ICurrencyAmount& amount);
    void SetAmount(const Pockets::ACurrencyPocket& pocket);  // shows the display value of the pocket
    // Changes the value, but not the currency. Returns false if the current value is not of type T.
    template <class T> bool TrySetAmount(T value) {
        const auto* sameTypeAmount = dynamic_cast<const CurrencyAmountOf<T>*>(_CurrentAmount.get());
        if (!sameTypeAmount) return false;
        SetAmount(sameTypeAmount->CopyWithValue(value));
        return true;
    }
    virtual void UpdateText();

protected:
    virtual void SetValueText(const std::string& text);  // shows the text between the prefix and the suffix
    void SetLabelText(const std::string& text);          // shows the text without prefix and suffix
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

// Shows the player's balance next to the amount, for example "120/50" for a balance of 120 and a price of 50.
class CurrencyDisplayWithTotalAmount : public CurrencyDisplay {
public:
    static void Describe(Engine::TypeBuilder<CurrencyDisplayWithTotalAmount>& type);
    bool ShowTotalAmount() const { return _ShowTotalAmount; }
    void SetShowTotalAmount(bool show);  // the text changes with the next call of UpdateText()
    void UpdateText() override;
    void UpdateVisual() override;

protected:
    void OnShow() override;

private:
    ICurrencyAmount::Ptr TotalAmount() const;  // the player's balance; null if the global wallet has no pocket for the currency
    void UpdateToggleVisual();
    void OnCurrencyChanged(Pockets::ACurrencyPocket& pocket, const Pockets::ICurrencyChange& change);

    bool _ShowTotalAmount = true, _UseGlobalDisplayValue = true;
    CurrencyDisplayTotalAmountOrder _TotalAmountOrder = CurrencyDisplayTotalAmountOrder::FirstTotal;
    Engine::Ref<StateControls::Toggle::AToggleableBehaviour> _AmountCheckToggle;  // on if the balance covers the amount
};

}  // namespace Orvik::CurrencySystem::View
