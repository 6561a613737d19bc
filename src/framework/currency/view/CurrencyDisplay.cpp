#include "framework/currency/view/CurrencyDisplay.h"

#include "framework/currency/manager/CurrencyManager.h"

using namespace Engine;

namespace Orvik::CurrencySystem::View {

using Global::ICurrencyManager;

template <class TPreset> static bool ShouldApply(const TPreset& preset) {
    return preset.Enabled() && preset.UpdatedObject() && preset.VisualId();
}

void ABaseCurrencyDisplay::Describe(TypeBuilder<ABaseCurrencyDisplay>& type) {
    type.Base<AViewBehaviour>()
        .Field<&ABaseCurrencyDisplay::_TitleText>("_TitleText")
        .Field<&ABaseCurrencyDisplay::_DescriptionText>("_DescriptionText")
        .Field<&ABaseCurrencyDisplay::_UpdatedGraphicColors>("_UpdatedGraphicColors")
        .Field<&ABaseCurrencyDisplay::_UpdatedImageSprites>("_UpdatedImageSprites");
}
void ABaseCurrencyDisplay::OnShow() {
    AViewBehaviour::OnShow();
    UpdateVisual();
}
void ABaseCurrencyDisplay::UpdateVisual() {
    const auto currency = CurrencyDefinition();
    if (currency) ApplySkin(*currency->CurrencySkin());

    const auto titleLabel = Orvik::Utils::EvaluateField(_TitleText);
    if (titleLabel) titleLabel->SetText(currency ? currency->CurrencyTitle() : UNKNOWN_TEXT);
    const auto descriptionLabel = Orvik::Utils::EvaluateField(_DescriptionText);
    if (descriptionLabel) descriptionLabel->SetText(currency ? currency->CurrencyDescription() : UNKNOWN_TEXT);
}
void ABaseCurrencyDisplay::ApplySkin(const Definitions::ICurrencySkin& skin) {
    // A graphic keeps its colour or sprite if the skin does not define another.
    for (const auto& preset : _UpdatedGraphicColors) {
        if (!ShouldApply(preset)) continue;
        Color color;
        if (skin.TryGetColor(preset.VisualId(), color)) preset.UpdatedObject()->SetColor(color);
    }

    for (const auto& preset : _UpdatedImageSprites) {
        if (!ShouldApply(preset)) continue;
        Ref<Sprite> sprite;
        if (skin.TryGetSprite(preset.VisualId(), sprite)) preset.UpdatedObject()->SetSprite(sprite);
    }
}

void CurrencyDefinitionDisplay::Describe(TypeBuilder<CurrencyDefinitionDisplay>& type) {
    type.Base<ABaseCurrencyDisplay>().Field<&CurrencyDefinitionDisplay::currencyDefinition>("currencyDefinition");
}
void CurrencyDefinitionDisplay::SetCurrencyDefinition(Ref<ABaseCurrencyDefinition> definition) {
    currencyDefinition = definition;
    UpdateVisual();
}

void CurrencyDisplay::Describe(TypeBuilder<CurrencyDisplay>& type) {
    type.Base<ABaseCurrencyDisplay>()
        .Field<&CurrencyDisplay::_ValueText>("_ValueText")
        .Field<&CurrencyDisplay::_Prefix>("_Prefix")
        .Field<&CurrencyDisplay::_Suffix>("_Suffix")
        .Field<&CurrencyDisplay::_UseThousandsSeparator>("_UseThousandsSeparator")
        .Field<&CurrencyDisplay::_CurrencyFormatter>("_CurrencyFormatter");
}
void CurrencyDisplay::SetCurrencyDefinition(Ref<ABaseCurrencyDefinition> definition) {
    if (definition) SetAmount(*definition->GetEmptyCurrencyAmount());
}
void CurrencyDisplay::SetAmount(const ICurrencyAmount& amount) {
    _CurrentAmount = amount.Copy();
    UpdateText();
    UpdateVisual();
}
void CurrencyDisplay::SetAmount(const Pockets::ACurrencyPocket& pocket) { SetAmount(*pocket.DisplayCurrencyAmount()); }
void CurrencyDisplay::UpdateText() {
    if (_CurrencyFormatter)
        SetValueText(_CurrencyFormatter->FormatValue(*_CurrentAmount));
    else
        SetValueText(_CurrentAmount->GetFormattedValue(_UseThousandsSeparator));
}
void CurrencyDisplay::SetValueText(const std::string& text) { SetLabelText(_Prefix + text + _Suffix); }
void CurrencyDisplay::SetLabelText(const std::string& text) {
    const auto label = Orvik::Utils::EvaluateField(_ValueText);
    if (label) label->SetText(text);
}

void CurrencyDisplayWithTotalAmount::Describe(TypeBuilder<CurrencyDisplayWithTotalAmount>& type) {
    type.Base<CurrencyDisplay>()
        .Field<&CurrencyDisplayWithTotalAmount::_ShowTotalAmount>("_ShowTotalAmount")
        .Field<&CurrencyDisplayWithTotalAmount::_TotalAmountOrder>("_TotalAmountOrder")
        .Field<&CurrencyDisplayWithTotalAmount::_UseGlobalDisplayValue>("_UseGlobalDisplayValue")
        .Field<&CurrencyDisplayWithTotalAmount::_AmountCheckToggle>("_AmountCheckToggle");
}
void CurrencyDisplayWithTotalAmount::SetShowTotalAmount(bool show) {
    UpdateVisual();
    _ShowTotalAmount = show;
}
ICurrencyAmount::Ptr CurrencyDisplayWithTotalAmount::TotalAmount() const {
    auto* manager = Core::AGame::Service<ICurrencyManager>();
    const Pockets::ACurrencyPocket* pocket = manager ? manager->GetCurrencyPocket(CurrencyDefinition()) : nullptr;
    if (!pocket) return nullptr;
    return _UseGlobalDisplayValue ? pocket->DisplayCurrencyAmount() : pocket->CurrencyAmount();
}
void CurrencyDisplayWithTotalAmount::UpdateText() {
    const ICurrencyAmount::Ptr total = _ShowTotalAmount ? TotalAmount() : nullptr;
    if (!total) {
        CurrencyDisplay::UpdateText();
        return;
    }

    // Show both amounts, for example "20/50".
    const auto formatAmount = [&](const ICurrencyAmount& amount) {
        return Prefix() + amount.GetFormattedValue(UseThousandsSeparator()) + Suffix();
    };
    const std::string totalText = formatAmount(*total);
    const std::string currentText = formatAmount(CurrentAmount());
    const bool isTotalFirst = _TotalAmountOrder == CurrencyDisplayTotalAmountOrder::FirstTotal;
    if (isTotalFirst)
        SetLabelText(totalText + "/" + currentText);
    else
        SetLabelText(currentText + "/" + totalText);

    UpdateToggleVisual();
}
void CurrencyDisplayWithTotalAmount::UpdateVisual() {
    CurrencyDisplay::UpdateVisual();
    UpdateToggleVisual();
}
void CurrencyDisplayWithTotalAmount::UpdateToggleVisual() {
    if (!_AmountCheckToggle) return;
    const ICurrencyAmount::Ptr total = TotalAmount();
    if (!total) return;
    const bool coversAmount = total->CompareTo(CurrentAmount()) >= 0;
    _AmountCheckToggle->SetState(coversAmount);
}
void CurrencyDisplayWithTotalAmount::OnShow() {
    CurrencyDisplay::OnShow();
    UpdateText();  // the total may have changed while the view was hidden

    auto* manager = Core::AGame::Service<ICurrencyManager>();
    if (!manager) return;
    auto& signal = _UseGlobalDisplayValue ? manager->SignalOnCurrencyDisplayValueChange() : manager->SignalOnCurrencyChange();
    ListenWhileShown(signal, {this, &CurrencyDisplayWithTotalAmount::OnCurrencyChanged});
}
void CurrencyDisplayWithTotalAmount::OnCurrencyChanged(Pockets::ACurrencyPocket& pocket, const Pockets::ICurrencyChange&) {
    if (pocket.Definition() != CurrencyDefinition()) return;
    UpdateText();
    UpdateToggleVisual();
}

}  // namespace Orvik::CurrencySystem::View
