#include "game/items/galleries/ColorSelect.h"

#include <algorithm>

#include "engine/motion/Animator.h"
#include "engine/motion/SoftBoneChain.h"
#include "engine/ui/Image.h"
#include "framework/core/game/KelmarGame.h"
#include "framework/currency/view/CurrencyDisplay.h"
#include "framework/view/screen/ScreenManager.h"
#include "game/items/galleries/ColorPrompts.h"
#include "game/meta/GameplayScreenController.h"

using namespace Engine;
using Kelmar::Items::_Common::ItemsCache;
using Kelmar::Items::Colors::ColorDefinition;
using Kelmar::Items::Outfits::OutfitColorUtils;

namespace Kelmar {

void Items::Colors::ColorSwatch::Describe(TypeBuilder<ColorSwatch>& type) {
    type.Base<Component>().Field<&ColorSwatch::_SwatchImage>("_SwatchImage").Field<&ColorSwatch::_DefaultThumb>("_DefaultThumb");
}
void Items::Colors::ColorSwatch::ApplyColor(const ColorDefinition* definition) {
    const bool hasThumb = definition && definition->Thumb();
    ApplyColor(definition && !hasThumb ? definition->Color() : Color{1, 1, 1, 1});
    if (hasThumb) _SwatchImage->SetSprite(definition->Thumb());
}
void Items::Colors::ColorSwatch::ApplyColor(Color color) {
    _SwatchImage->SetSprite(_DefaultThumb);
    _SwatchImage->SetColor(color);
}

namespace View::ItemSelect::ColorSelect {

void ColorDisplay::Describe(TypeBuilder<ColorDisplay>& type) {
    type.Base<AItemDisplay>()
        .Field<&ColorDisplay::_Swatch>("_Swatch")
        .Field<&ColorDisplay::_View>("_View")
        .Field<&ColorDisplay::_PriceDisplay>("_PriceDisplay")
        .Field<&ColorDisplay::_LockState>("_LockState")
        .Field<&ColorDisplay::_SelectState>("_SelectState");
}
void ColorDisplay::Apply(ColorItem& color) {
    _ColorDefinition = &color.Definition();
    _Swatch->ApplyColor(_ColorDefinition.Get());
    _PriceDisplay->SetAmount(color.Definition().UnlockPrice());
    UpdateLockState();
}
void ColorDisplay::UpdateLockState() {
    _LockState->ApplyState(LinkedItem() && LinkedItem()->IsOwned() ? ColorUnlockState::Unlocked : ColorUnlockState::Locked);
}
void ColorDisplay::RegisterListeners(ColorItem& color) {
    color.StateData().SignalOwnedStateChanged().AddListener({this, &ColorDisplay::UpdateLockState});
}
void ColorDisplay::UnregisterListeners(ColorItem& color) {
    color.StateData().SignalOwnedStateChanged().RemoveListener({this, &ColorDisplay::UpdateLockState});
}
void ColorDisplay::SetDefault(Color color) {
    _Swatch->ApplyColor(color);
    _LockState->ApplyState(ColorUnlockState::Unlocked);
}
void ColorDisplay::OnClick() {
    ColorItem* color = LinkedItem();
    const bool isSelected = _SelectState->CurrentState() == NameOf(ColorSelectState::Selected);
    if (isSelected && color && !color->IsOwned()) return _View->ShowBuyColorPrompt(*color);
    _View->ApplyColorToOutfit(color);
    _View->Refresh(this);
    Select();
}

void ColorSelectSlotController::Describe(TypeBuilder<ColorSelectSlotController>& type) {
    type.Base<Component>()
        .Field<&ColorSelectSlotController::_Swatch>("_Swatch")
        .Field<&ColorSelectSlotController::_OwnedState>("_OwnedState")
        .Field<&ColorSelectSlotController::_SelectionState>("_SelectionState")
        .Field<&ColorSelectSlotController::rainbow>("rainbow")
        .Field<&ColorSelectSlotController::defaultSlot>("defaultSlot")
        .Field<&ColorSelectSlotController::slotCross>("slotCross");
}
void ColorSelectSlotController::SetState(Color color, bool isHidden, bool isSelected, bool isOwned) {
    if (color.a != 0) {
        _Swatch->SetColor(color);
        _Swatch->SetSprite(defaultSlot);
    } else {
        _Swatch->SetColor(Color{1, 1, 1, 1});
        _Swatch->SetSprite(color == Color{0, 0, 0, 0} ? slotCross : rainbow);
    }
    const std::string_view visibleState = isSelected ? "Selected" : "Deselected";
    _SelectionState->ApplyState(isHidden ? "Locked" : visibleState);
    _OwnedState->ApplyState(isOwned ? ColorOwnedState::Owned : ColorOwnedState::NotOwned);
}

void ColorSelectOutfitDisplay::Describe(TypeBuilder<ColorSelectOutfitDisplay>& type) {
    type.Base<ABaseOutfitDisplay>().Field<&ColorSelectOutfitDisplay::_ColorSelectView>("_ColorSelectView");
}
void ColorSelectOutfitDisplay::ApplyOutfitColors(OutfitItem& outfit) {
    ApplyOutfitColors(outfit.Definition(), &_ColorSelectView->TemporaryOutfitColors());
}
Signal<>* ColorSelectOutfitDisplay::GetCustomColorChangeSignal(OutfitItem&) {
    return _ColorSelectView ? &_ColorSelectView->TemporaryOutfitColors().SignalOnCustomColorsChanged : nullptr;
}

// ---- The view

void ColorSelectView::Describe(TypeBuilder<ColorSelectView>& type) {
    type.Base<AViewBehaviour>()
        .Field<&ColorSelectView::_BuyPrompt>("_BuyPrompt")
        .Field<&ColorSelectView::_NotOwnedBuyPrompt>("_NotOwnedBuyPrompt")
        .Field<&ColorSelectView::_ColorSlots>("_ColorSlots")
        .Field<&ColorSelectView::_PreviewWarningNotOwned>("_PreviewWarningNotOwned")
        .Field<&ColorSelectView::_OutfitSelectionPanel>("_OutfitSelectionPanel")
        .Field<&ColorSelectView::_OutfitNext>("_OutfitNext")
        .Field<&ColorSelectView::_OutfitPrev>("_OutfitPrev")
        .Field<&ColorSelectView::_OutfitDisplay>("_OutfitDisplay")
        .Field<&ColorSelectView::_OutfitDisplayAnimator>("_OutfitDisplayAnimator")
        .Field<&ColorSelectView::_ItemNameDisplay>("_ItemNameDisplay")
        .Field<&ColorSelectView::_Swatches>("_Swatches")
        .Field<&ColorSelectView::_CloseButton>("_CloseButton")
        .Field<&ColorSelectView::cape>("cape")
        .Callable<&ColorSelectView::ChangeSlot>("ChangeSlot");
}
void ColorSelectView::OnShowView(Orvik::View::BaseParentViewBehaviour* parentView) {
    AViewBehaviour::OnShowView(parentView);
    Initialize();
    cape->SetEnabled(true);
}
void ColorSelectView::OnHideView(Orvik::View::BaseParentViewBehaviour* parentView) {
    Terminate();
    AViewBehaviour::OnHideView(parentView);
    if (cape) cape->SetEnabled(false);
}

void ColorSelectView::Initialize() {
    _outfits = ItemsCache<OutfitItem>::GetAllItems();
    std::erase_if(_outfits, [](const OutfitItem* outfit) { return !outfit->IsOwned(); });
    _OutfitNext->SignalClicked().AddListener({this, &ColorSelectView::NextOutfit});
    _OutfitPrev->SignalClicked().AddListener({this, &ColorSelectView::PrevOutfit});
    _CloseButton->SignalClicked().AddListener({this, &ColorSelectView::OnCloseClicked});
    _OutfitSelectionPanel->SetActive(_outfits.size() > 1);

    std::vector<ColorItem*> colors = ItemsCache<ColorItem>::GetAllItems();
    std::ranges::stable_sort(colors, {}, [](const ColorItem* color) { return color->Definition().ListOrder(); });
    for (std::size_t i = 1; i < _Swatches.size(); ++i) {
        _Swatches[i]->GetSceneObject().SetActive(i <= colors.size());
        if (i <= colors.size()) _Swatches[i]->LinkItem(colors[i - 1]);
    }
    const auto* manager = Orvik::Core::AGame::Service<Items::_Common::AItemsManager<Items::Outfits::OutfitDefinition>>();
    const auto active = std::ranges::find_if(
        _outfits, [&](const OutfitItem* outfit) { return manager && manager->ActiveItem() == Ref(&outfit->Definition()); });
    ChangeOutfit(active == _outfits.end() ? 0 : static_cast<int>(active - _outfits.begin()));
}
void ColorSelectView::Terminate() {
    if (_OutfitNext) _OutfitNext->SignalClicked().RemoveListener({this, &ColorSelectView::NextOutfit});
    if (_OutfitPrev) _OutfitPrev->SignalClicked().RemoveListener({this, &ColorSelectView::PrevOutfit});
    if (_CloseButton) _CloseButton->SignalClicked().RemoveListener({this, &ColorSelectView::OnCloseClicked});
}

void ColorSelectView::ChangeOutfit(int index) {
    if (_outfits.empty()) return;
    const int count = static_cast<int>(_outfits.size());
    _currentOutfitIndex = (index % count + count) % count;
    _currentOutfit = _outfits[static_cast<std::size_t>(_currentOutfitIndex)];
    _ItemNameDisplay->SetText(_currentOutfit->Definition().DisplayName().GetTranslation());
    _temporaryOutfitColors.CopyFrom(_currentOutfit->CustomColorOverrides());
    if (IsSlotLocked(_currentSlotIndex)) _currentSlotIndex = IsSlotLocked(0) ? CapeSlot : 0;
    Refresh({});
}
void ColorSelectView::ChangeSlot(int slot) {
    _currentSlotIndex = slot;
    Refresh({});
}

Ref<ColorDisplay> ColorSelectView::FindSavedColorDisplay() const {
    const auto saved = _currentOutfit->GetOutfitColorDef(_currentSlotIndex);
    if (!saved) return _Swatches.front();
    for (const Ref<ColorDisplay>& swatch : _Swatches)
        if (swatch->ColorDefinition() == saved) return swatch;
    return {};
}
void ColorSelectView::Refresh(Ref<ColorDisplay> selectedColorDisplay) {
    if (!_currentOutfit) return;
    const Items::Outfits::OutfitDefinition& definition = _currentOutfit->Definition();
    if (_selectedColorDisplay) _selectedColorDisplay->Deselect();
    // The first swatch of the cape is always transparent, even if the outfit has a default colour for it.
    const bool isCape = _currentSlotIndex == CapeSlot;
    _Swatches.front()->SetDefault(isCape ? Color{0, 0, 0, 0} : OutfitColorUtils::GetOutfitColor(definition, nullptr, _currentSlotIndex));
    if (selectedColorDisplay) {
        constexpr int UPDATE = Animator::Hash("Update");
        _OutfitDisplayAnimator->SetTrigger(UPDATE);
        _selectedColorDisplay = selectedColorDisplay;
    } else {
        _selectedColorDisplay = FindSavedColorDisplay();
        if (_selectedColorDisplay) _selectedColorDisplay->Select();
    }
    _OutfitDisplay->LinkItem(_currentOutfit.Get());
    for (int slot = 0; slot < static_cast<int>(_ColorSlots.size()); ++slot)
        _ColorSlots[static_cast<std::size_t>(slot)]->SetState(OutfitColorUtils::GetOutfitColor(definition, &_temporaryOutfitColors, slot),
                                                              IsSlotLocked(slot), slot == _currentSlotIndex, !NotOwnedColorAt(slot));
    if (auto* manager = Orvik::Core::AGame::Service<Items::_Common::AItemsManager<Items::Outfits::OutfitDefinition>>())
        manager->SetActiveItem(&_currentOutfit->Definition());
    if (_PreviewWarningNotOwned) _PreviewWarningNotOwned->SetActive(!GetNotOwnedColors().empty());
}

void ColorSelectView::ApplyColorToOutfit(ColorItem* color, int slotIndex) {
    const Ref<ColorDefinition> definition = color ? &color->Definition() : nullptr;
    _temporaryOutfitColors.SetCustomColor(slotIndex, definition);
    if (_currentOutfit && (!color || color->IsOwned())) _currentOutfit->SetCustomColor(slotIndex, definition);
}
void ColorSelectView::Buy(const UnboughtColor& color) {
    color.Color->StateData().SetIsOwned(true);
    for (const int slot : color.SlotIndices) ApplyColorToOutfit(color.Color.Get(), slot);
    Refresh({});
}
void ColorSelectView::ShowBuyColorPrompt(ColorItem& color) {
    Callback<void()> buy(this, [this, bought = Ref(&color)] {
        for (const UnboughtColor& triedOn : GetNotOwnedColors())
            if (triedOn.Color == bought) return Buy(triedOn);  // applies it to all slots that show it
        Buy({bought, {_currentSlotIndex}});
    });
    _BuyPrompt->ShowPopUp(&color, std::move(buy));
}

bool ColorSelectView::IsSlotLocked(int slot) const { return slot != CapeSlot && slot >= _currentOutfit->Definition().CustomizableColors(); }
ColorItem* ColorSelectView::NotOwnedColorAt(int slot) const {
    Items::Outfits::OutfitCustomColorsData::Color chosen;
    _temporaryOutfitColors.TryGetCustomColor(slot, chosen);
    ColorItem* color = ItemsCache<ColorItem>::Find(chosen);
    return color && !color->IsOwned() ? color : nullptr;
}
std::vector<ColorSelectView::UnboughtColor> ColorSelectView::GetNotOwnedColors() {
    std::vector<UnboughtColor> colors;
    for (int slot = 0; slot < SlotCount; ++slot) {
        ColorItem* color = NotOwnedColorAt(slot);
        if (!color) continue;
        auto entry = std::ranges::find(colors, Ref(color), &UnboughtColor::Color);
        if (entry == colors.end()) entry = colors.insert(entry, {color, {}});
        entry->SlotIndices.push_back(slot);
    }
    return colors;
}
void ColorSelectView::DoAfterCheckingForUnboughtColors(Callback<void()> continuation) {
    if (std::vector<UnboughtColor> colors = GetNotOwnedColors(); !colors.empty())
        _NotOwnedBuyPrompt->ShowPopUp({std::move(colors), this}, std::move(continuation));
    else
        continuation();
}
void ColorSelectView::OnCloseClicked() {
    DoAfterCheckingForUnboughtColors([] { KelmarGame::ScreenMgr()->ChangeScreen(std::string(ScreenID::Level)); });
}

}  // namespace View::ItemSelect::ColorSelect
}  // namespace Kelmar
