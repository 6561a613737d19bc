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
void UnboughtColorDisplay::SetUp(ColorSelectView::UnboughtColor color, Ref<ColorSelectView> parentView, Callback<void()> callbackOnBought) {
    UnlinkColor();
    _linkedData = std::move(color);
    _parentView = parentView;
    _callbackOnBought = std::move(callbackOnBought);
    _Swatch->ApplyColor(&_linkedData.Color->Definition());
    _ButtonBuy->SetPrice(_linkedData.Color->Definition().UnlockPrice().Copy());
    UpdateBoughtState();
    _linkedData.Color->StateData().SignalOwnedStateChanged().AddListener({this, &UnboughtColorDisplay::UpdateBoughtState});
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
    _OwnedState->ApplyState(_linkedData.Color && _linkedData.Color->IsOwned() ? ColorOwnedState::Owned : ColorOwnedState::NotOwned);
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
    std::vector<ColorSelectView::UnboughtColor> colors;
    const auto currencyOf = [](const ColorSelectView::UnboughtColor& color) {
        return color.Color->Definition().UnlockPrice().CurrencyDefinition();
    };
    for (const ColorSelectView::UnboughtColor& color : Context.Items)
        if (!color.Color->IsOwned() && (colors.empty() || currencyOf(color) == currencyOf(colors.front()))) colors.push_back(color);
    return colors;
}
void ColorNotOwnedBuyPrompt::UpdateState() {
    const auto colors = ColorsForBuyAll();
    const ColorSelectView::UnboughtColor& first = colors.empty() ? Context.Items.front() : colors.front();
    auto price = first.Color->Definition().UnlockPrice().CopyWithValue(0);
    for (const ColorSelectView::UnboughtColor& color : colors) price = price.Add(color.Color->Definition().UnlockPrice());
    _BuyAllButton->SetPrice(price.Copy());
    _StateAllBought->ApplyState(colors.empty() ? State::AllBought : State::Default);
}
void ColorNotOwnedBuyPrompt::SetAllOwned() {
    for (const ColorSelectView::UnboughtColor& color : ColorsForBuyAll())
        TryOrLog([&] { Context.ParentView->Buy(color); }, this);  // all are paid for, so an error with one must not stop the others
    UpdateState();
}

}  // namespace Kelmar::View::ItemSelect::ColorSelect
