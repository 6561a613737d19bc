#include "game/items/galleries/ColorPrompts.h"

#include "engine/core/TryOrLog.h"
#include "engine/ui/Image.h"
#include "game/items/rewards/SpendButtons.h"

using namespace Engine;

namespace Kelmar::View::ItemSelect::ColorSelect {

void ColorBuyPrompt::Describe(TypeBuilder<ColorBuyPrompt>& type) {
    type.Base<AConfirmationPopUp>()
        .Field<&ColorBuyPrompt::_Swatch>("_Swatch")
        .Field<&ColorBuyPrompt::_ColorNameDisplay>("_ColorNameDisplay")
        .Field<&ColorBuyPrompt::_BuyButton>("_BuyButton");
}
void ColorBuyPrompt::Initialize() {
    AConfirmationPopUp::Initialize();
    _BuyButton->SignalOnSpendSuccess.AddListener({this, &ColorBuyPrompt::Proceed});
}
void ColorBuyPrompt::InitializeWithContext(const Ref<ColorItem>& color) {
    const Items::Colors::ColorDefinition& definition = color->Definition();
    _Swatch->SetColor(definition.Color());
    _ColorNameDisplay.ApplyLocalizableString(&definition.DisplayName());
    _BuyButton->SetPrice(definition.UnlockPrice().Copy());
}

void UnboughtColorDisplay::Describe(TypeBuilder<UnboughtColorDisplay>& type) {
    type.Base<AViewBehaviour>()
        .Field<&UnboughtColorDisplay::_OwnedState>("_OwnedState")
        .Field<&UnboughtColorDisplay::_Swatch>("_Swatch")
        .Field<&UnboughtColorDisplay::_ButtonBuy>("_ButtonBuy");
}
void UnboughtColorDisplay::SetUp(ColorSelectView::UnboughtColor color, Ref<ColorSelectView> parentView, Callback<void()> onBought) {
    UnlinkColor();  // removes the listener from the previous colour
    _linkedData = std::move(color);
    _parentView = parentView;
    _callbackOnBought = std::move(onBought);

    ColorItem& item = *_linkedData.Color;
    _Swatch->ApplyColor(&item.Definition());
    _ButtonBuy->SetPrice(item.Definition().UnlockPrice().Copy());
    UpdateBoughtState();
    item.StateData().SignalOwnedStateChanged().AddListener({this, &UnboughtColorDisplay::UpdateBoughtState});
}
void UnboughtColorDisplay::UnlinkColor() {
    if (_linkedData.Color)
        _linkedData.Color->StateData().SignalOwnedStateChanged().RemoveListener({this, &UnboughtColorDisplay::UpdateBoughtState});
}
void UnboughtColorDisplay::OnShow() {
    AViewBehaviour::OnShow();
    _ButtonBuy->SignalOnSpendSuccess.AddListener({this, &UnboughtColorDisplay::OnCurrencySpent});
}
void UnboughtColorDisplay::OnDestroy() {
    UnlinkColor();
    AViewBehaviour::OnDestroy();
}
void UnboughtColorDisplay::UpdateBoughtState() {
    const bool isOwned = _linkedData.Color && _linkedData.Color->IsOwned();
    _OwnedState->ApplyState(isOwned ? ColorOwnedState::Owned : ColorOwnedState::NotOwned);
}
void UnboughtColorDisplay::OnCurrencySpent() {
    _parentView->Buy(_linkedData);
    _callbackOnBought();
}

void ColorNotOwnedBuyPrompt::Describe(TypeBuilder<ColorNotOwnedBuyPrompt>& type) {
    type.Base<AConfirmationPopUp>()
        .Field<&ColorNotOwnedBuyPrompt::_ItemDisplays>("_ItemDisplays")
        .Field<&ColorNotOwnedBuyPrompt::_BuyAllButton>("_BuyAllButton")
        .Field<&ColorNotOwnedBuyPrompt::_ButtonProceed>("_ButtonProceed")
        .Field<&ColorNotOwnedBuyPrompt::_StateAllBought>("_StateAllBought");
}
void ColorNotOwnedBuyPrompt::Initialize() {
    AConfirmationPopUp::Initialize();
    _ButtonProceed->SignalClicked().AddListener({this, &ColorNotOwnedBuyPrompt::Proceed});
    _BuyAllButton->SignalOnSpendSuccess.AddListener({this, &ColorNotOwnedBuyPrompt::SetAllOwned});
}
void ColorNotOwnedBuyPrompt::Terminate() {
    if (_ButtonProceed) _ButtonProceed->SignalClicked().RemoveListener({this, &ColorNotOwnedBuyPrompt::Proceed});
    AConfirmationPopUp::Terminate();
}
void ColorNotOwnedBuyPrompt::InitializeWithContext(const ColorNotOwnedBuyPromptContext& context) {
    _ItemDisplays.SetCount(static_cast<int>(context.Items.size()));
    _ItemDisplays.ForEachActive([&](int index, UnboughtColorDisplay& display) {
        display.SetUp(context.Items[static_cast<std::size_t>(index)], context.ParentView, {this, &ColorNotOwnedBuyPrompt::UpdateState});
    });
    UpdateState();
}
std::vector<ColorSelectView::UnboughtColor> ColorNotOwnedBuyPrompt::ColorsForBuyAll() const {
    const auto getCurrency = [](const ColorSelectView::UnboughtColor& color) {
        return color.Color->Definition().UnlockPrice().CurrencyDefinition();
    };

    // All colours are paid with one price, so they must have the same currency as the first one.
    std::vector<ColorSelectView::UnboughtColor> colors;
    for (const ColorSelectView::UnboughtColor& color : Context.Items) {
        if (color.Color->IsOwned()) continue;
        const bool hasSameCurrency = colors.empty() || getCurrency(color) == getCurrency(colors.front());
        if (hasSameCurrency) colors.push_back(color);
    }
    return colors;
}
Orvik::CurrencySystem::CurrencyAmountInt ColorNotOwnedBuyPrompt::GetTotalPrice(
    const std::vector<ColorSelectView::UnboughtColor>& colors) const {
    // The sum starts with 0 in the currency of the colours. If no colour is left to buy, use the currency of any other colour.
    const ColorSelectView::UnboughtColor& firstColor = colors.empty() ? Context.Items.front() : colors.front();
    auto totalPrice = firstColor.Color->Definition().UnlockPrice().CopyWithValue(0);
    for (const ColorSelectView::UnboughtColor& color : colors) totalPrice = totalPrice.Add(color.Color->Definition().UnlockPrice());
    return totalPrice;
}
void ColorNotOwnedBuyPrompt::UpdateState() {
    const auto remainingColors = ColorsForBuyAll();
    _BuyAllButton->SetPrice(GetTotalPrice(remainingColors).Copy());
    _StateAllBought->ApplyState(remainingColors.empty() ? State::AllBought : State::Default);
}
void ColorNotOwnedBuyPrompt::SetAllOwned() {
    // If an error occurs for one colour, log the error and continue with the next colour.
    for (const ColorSelectView::UnboughtColor& color : ColorsForBuyAll()) TryOrLog([&] { Context.ParentView->Buy(color); }, this);
    UpdateState();
}

}  // namespace Kelmar::View::ItemSelect::ColorSelect
