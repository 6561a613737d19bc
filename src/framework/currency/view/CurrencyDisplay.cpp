#include "framework/currency/view/CurrencyDisplay.h"

#include "framework/currency/manager/CurrencyManager.h"

using namespace Engine;

namespace Orvik::CurrencySystem::View {

using Global::ICurrencyManager;

template <class TPreset> static bool IsComplete(const TPreset& preset) {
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
    if (const auto skin = currency ? currency->CurrencySkin() : nullptr) {
        Color color;
        for (const auto& preset : _UpdatedGraphicColors)
            if (IsComplete(preset) && skin->TryGetColor(preset.VisualId(), color)) preset.UpdatedObject()->SetColor(color);
        Ref<Sprite> sprite;
        for (const auto& preset : _UpdatedImageSprites)
            if (IsComplete(preset) && skin->TryGetSprite(preset.VisualId(), sprite)) preset.UpdatedObject()->SetSprite(sprite);
    }
    if (const auto title = Orvik::Utils::EvaluateField(_TitleText)) title->SetText(currency ? currency->CurrencyTitle() : UNKNOWN_TEXT);
    if (const auto description = Orvik::Utils::EvaluateField(_DescriptionText))
        description->SetText(currency ? currency->CurrencyDescription() : UNKNOWN_TEXT);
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
    SetValueText(_CurrencyFormatter ? _CurrencyFormatter->FormatValue(*_CurrentAmount)
                                    : _CurrentAmount->GetFormattedValue(_UseThousandsSeparator));
}
void CurrencyDisplay::SetValueText(const std::string& text) { SetLabelText(_Prefix + text + _Suffix); }
void CurrencyDisplay::SetLabelText(const std::string& text) {
    if (const auto label = Orvik::Utils::EvaluateField(_ValueText)) label->SetText(text);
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
    if (!total) return CurrencyDisplay::UpdateText();
    const auto text = [&](const ICurrencyAmount& amount) {
        return Prefix() + amount.GetFormattedValue(UseThousandsSeparator()) + Suffix();
    };
    const bool isTotalFirst = _TotalAmountOrder == CurrencyDisplayTotalAmountOrder::FirstTotal;
    SetLabelText(isTotalFirst ? text(*total) + "/" + text(CurrentAmount()) : text(CurrentAmount()) + "/" + text(*total));
    UpdateToggleVisual();
}
void CurrencyDisplayWithTotalAmount::UpdateVisual() {
    CurrencyDisplay::UpdateVisual();
    UpdateToggleVisual();
}
void CurrencyDisplayWithTotalAmount::UpdateToggleVisual() {
    if (!_AmountCheckToggle) return;
    if (const ICurrencyAmount::Ptr total = TotalAmount()) _AmountCheckToggle->SetState(total->CompareTo(CurrentAmount()) >= 0);
}
void CurrencyDisplayWithTotalAmount::OnShow() {
    CurrencyDisplay::OnShow();
    UpdateText();  // the total may have changed while the view was hidden
    auto* manager = Core::AGame::Service<ICurrencyManager>();
    if (!manager) return;
    auto& changes = _UseGlobalDisplayValue ? manager->SignalOnCurrencyDisplayValueChange() : manager->SignalOnCurrencyChange();
    ListenWhileShown(changes, {this, &CurrencyDisplayWithTotalAmount::OnCurrencyChanged});
}
void CurrencyDisplayWithTotalAmount::OnCurrencyChanged(Pockets::ACurrencyPocket& pocket, const Pockets::ICurrencyChange&) {
    if (pocket.Definition() != CurrencyDefinition()) return;
    UpdateText();
    UpdateToggleVisual();
}

}  // namespace Orvik::CurrencySystem::View
