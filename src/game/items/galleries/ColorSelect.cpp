#include "game/items/galleries/ColorSelect.h"

#include <algorithm>

#include "engine/motion/Animator.h"
#include "engine/motion/SoftBoneChain.h"
#include "engine/motion/Tweens.h"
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

using OutfitsManager = Items::_Common::AItemsManager<Items::Outfits::OutfitDefinition>;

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
    // If the colour is already selected and the player does not own it, a tap lets him buy it. Any other tap selects the colour and shows
    // it on the outfit.
    ColorItem* color = LinkedItem();
    const bool isSelected = _SelectState->CurrentState() == NameOf(ColorSelectState::Selected);
    const bool wantsToBuy = isSelected && color && !color->IsOwned();
    if (wantsToBuy) {
        _View->ShowBuyColorPrompt(*color);
        return;
    }

    _View->ApplyColorToOutfit(color);  // null applies the default colour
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
void ColorSelectSlotController::ShowColor(Color color) {
    const bool isTransparent = color.a == 0;
    if (!isTransparent) {
        _Swatch->SetColor(color);
        _Swatch->SetSprite(defaultSlot);
        return;
    }

    // A transparent colour has a special sprite: a cross for {0, 0, 0, 0}, which means "no colour", and a rainbow for all others.
    const bool hasNoColor = color == Color{0, 0, 0, 0};
    _Swatch->SetColor(Color{1, 1, 1, 1});
    _Swatch->SetSprite(hasNoColor ? slotCross : rainbow);
}
void ColorSelectSlotController::SetState(Color color, bool isLocked, bool isSelected, bool isOwned) {
    ShowColor(color);

    std::string_view selectionState = isSelected ? "Selected" : "Deselected";
    if (isLocked) selectionState = "Locked";
    _SelectionState->ApplyState(selectionState);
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
void ColorSelectOutfitDisplay::FlashSlot(int slot) {
    _flash.Complete();  // if another slot is still flashing, restores its colour
    const auto showFlash = [this, slot](float strength) {
        const OutfitItem* outfit = LinkedItem();
        if (!outfit) return;
        const Color color = OutfitColorUtils::GetOutfitColor(outfit->Definition(), &_ColorSelectView->TemporaryOutfitColors(), slot);
        const bool isNearlyWhite = std::min({color.r, color.g, color.b}) > 0.8f;
        const Color flashColor = isNearlyWhite ? Color{0.24f, 0.16f, 0.37f} : Color{1, 1, 1};
        ShowSlotColor(slot, Math::Lerp(Vec4(color), Vec4(flashColor), strength));
    };
    constexpr float FadeSeconds = 0.2f;
    _flash = Tweens::Run(*this, 0.f, 1.f, FadeSeconds, showFlash).SetLoops(4, LoopType::BackAndForth);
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

    AssignColorsToSwatches();
    ChangeOutfit(FindActiveOutfitIndex());
}
void ColorSelectView::AssignColorsToSwatches() {
    std::vector<ColorItem*> colors = ItemsCache<ColorItem>::GetAllItems();
    std::ranges::stable_sort(colors, {}, [](const ColorItem* color) { return color->Definition().ListOrder(); });

    // The first swatch is for the default colour, so the first colour belongs to the second swatch.
    for (std::size_t swatchIndex = 1; swatchIndex < _Swatches.size(); ++swatchIndex) {
        const std::size_t colorIndex = swatchIndex - 1;
        const bool hasColor = colorIndex < colors.size();
        _Swatches[swatchIndex]->GetSceneObject().SetActive(hasColor);
        if (hasColor) _Swatches[swatchIndex]->LinkItem(colors[colorIndex]);
    }
}
int ColorSelectView::FindActiveOutfitIndex() const {
    const auto* outfitsManager = Orvik::Core::AGame::Service<OutfitsManager>();
    const auto isActive = [&](const OutfitItem* outfit) {
        return outfitsManager && outfitsManager->ActiveItem() == Ref(&outfit->Definition());
    };
    const auto activeOutfit = std::ranges::find_if(_outfits, isActive);
    return activeOutfit == _outfits.end() ? 0 : static_cast<int>(activeOutfit - _outfits.begin());
}
void ColorSelectView::Terminate() {
    if (_OutfitNext) _OutfitNext->SignalClicked().RemoveListener({this, &ColorSelectView::NextOutfit});
    if (_OutfitPrev) _OutfitPrev->SignalClicked().RemoveListener({this, &ColorSelectView::PrevOutfit});
    if (_CloseButton) _CloseButton->SignalClicked().RemoveListener({this, &ColorSelectView::OnCloseClicked});
}

void ColorSelectView::ChangeOutfit(int index) {
    if (_outfits.empty()) return;

    // Wrap around at both ends of the list. The index may be -1.
    const int count = static_cast<int>(_outfits.size());
    _currentOutfitIndex = (index % count + count) % count;
    _currentOutfit = _outfits[static_cast<std::size_t>(_currentOutfitIndex)];

    _ItemNameDisplay->SetText(_currentOutfit->Definition().DisplayName().GetTranslation());
    _temporaryOutfitColors.CopyFrom(_currentOutfit->CustomColorOverrides());

    SelectUnlockedSlot();
    RefreshWithSavedColor();
    _OutfitDisplay->FlashSlot(_currentSlotIndex);
}
void ColorSelectView::SelectUnlockedSlot() {
    // The new outfit may have fewer colours, so the selected slot may be locked. The cape is never locked.
    const int firstUnlockedSlot = IsSlotLocked(0) ? CapeSlot : 0;
    if (IsSlotLocked(_currentSlotIndex)) _currentSlotIndex = firstUnlockedSlot;
}
void ColorSelectView::ChangeSlot(int slot) {
    _currentSlotIndex = slot;
    RefreshWithSavedColor();
    _OutfitDisplay->FlashSlot(slot);
}

Ref<ColorDisplay> ColorSelectView::FindSavedColorDisplay() const {
    const auto savedColor = _currentOutfit->GetOutfitColorDef(_currentSlotIndex);
    if (!savedColor) return _Swatches.front();
    for (const Ref<ColorDisplay>& swatch : _Swatches)
        if (swatch->ColorDefinition() == savedColor) return swatch;
    return {};
}
void ColorSelectView::Refresh(Ref<ColorDisplay> tappedColorDisplay) {
    if (!_currentOutfit) return;

    if (_selectedColorDisplay) _selectedColorDisplay->Deselect();
    ShowDefaultColor();
    if (tappedColorDisplay)
        SelectTappedColor(tappedColorDisplay);
    else
        SelectSavedColor();

    _OutfitDisplay->LinkItem(_currentOutfit.Get());
    RefreshColorSlots();

    // The outfit in the editor is also the outfit that the hero wears.
    if (auto* outfitsManager = Orvik::Core::AGame::Service<OutfitsManager>()) outfitsManager->SetActiveItem(&_currentOutfit->Definition());
    if (_PreviewWarningNotOwned) _PreviewWarningNotOwned->SetActive(!GetUnboughtColors().empty());
}
void ColorSelectView::ShowDefaultColor() {
    // The first swatch shows the default colour of the slot. For the cape, this swatch is transparent even if the outfit has a default
    // colour for the cape.
    Color defaultColor{0, 0, 0, 0};
    if (_currentSlotIndex != CapeSlot)
        defaultColor = OutfitColorUtils::GetOutfitColor(_currentOutfit->Definition(), nullptr, _currentSlotIndex);
    _Swatches.front()->SetDefault(defaultColor);
}
void ColorSelectView::SelectTappedColor(Ref<ColorDisplay> tappedColorDisplay) {
    constexpr int UpdateTrigger = Animator::Hash("Update");
    _OutfitDisplayAnimator->SetTrigger(UpdateTrigger);
    _selectedColorDisplay = tappedColorDisplay;  // a tapped display calls its Select() itself
}
void ColorSelectView::SelectSavedColor() {
    _selectedColorDisplay = FindSavedColorDisplay();
    if (_selectedColorDisplay) _selectedColorDisplay->Select();
}
void ColorSelectView::RefreshColorSlots() {
    const Items::Outfits::OutfitDefinition& definition = _currentOutfit->Definition();
    for (int slot = 0; slot < static_cast<int>(_ColorSlots.size()); ++slot) {
        const Color color = OutfitColorUtils::GetOutfitColor(definition, &_temporaryOutfitColors, slot);
        const bool isSelected = slot == _currentSlotIndex;
        const bool isOwned = !GetUnboughtColorAt(slot);
        _ColorSlots[static_cast<std::size_t>(slot)]->SetState(color, IsSlotLocked(slot), isSelected, isOwned);
    }
}

void ColorSelectView::ApplyColorToOutfit(ColorItem* color, int slotIndex) {
    const Ref<ColorDefinition> definition = color ? &color->Definition() : nullptr;
    _temporaryOutfitColors.SetCustomColor(slotIndex, definition);

    // Save the colour if the player owns it. Null means the default colour, which can always be saved.
    const bool canSave = !color || color->IsOwned();
    if (_currentOutfit && canSave) _currentOutfit->SetCustomColor(slotIndex, definition);
}
void ColorSelectView::Buy(const UnboughtColor& color) {
    color.Color->StateData().SetIsOwned(true);
    for (const int slot : color.SlotIndices) ApplyColorToOutfit(color.Color.Get(), slot);
    RefreshWithSavedColor();
}
void ColorSelectView::ShowBuyColorPrompt(ColorItem& color) {
    _BuyPrompt->ShowPopUp(&color, {this, [this, paidColor = Ref(&color)] { OnColorPaid(paidColor); }});
}
// Gives the player the colour and applies the colour to the outfit.
void ColorSelectView::OnColorPaid(Ref<ColorItem> color) {
    const std::vector<UnboughtColor> unboughtColors = GetUnboughtColors();
    const auto entry = std::ranges::find(unboughtColors, color, &UnboughtColor::Color);
    if (entry != unboughtColors.end())
        Buy(*entry);
    else
        Buy({color, {_currentSlotIndex}});
}

bool ColorSelectView::IsSlotLocked(int slot) const { return slot != CapeSlot && slot >= _currentOutfit->Definition().CustomizableColors(); }
ColorItem* ColorSelectView::GetUnboughtColorAt(int slot) const {
    Items::Outfits::OutfitCustomColorsData::Color customColor;
    _temporaryOutfitColors.TryGetCustomColor(slot, customColor);
    ColorItem* color = ItemsCache<ColorItem>::Find(customColor);
    return color && !color->IsOwned() ? color : nullptr;
}
static ColorSelectView::UnboughtColor& FindOrAddEntry(std::vector<ColorSelectView::UnboughtColor>& colors, ColorItem& color) {
    const auto entry = std::ranges::find(colors, Ref(&color), &ColorSelectView::UnboughtColor::Color);
    return entry != colors.end() ? *entry : colors.emplace_back(ColorSelectView::UnboughtColor{&color, {}});
}
std::vector<ColorSelectView::UnboughtColor> ColorSelectView::GetUnboughtColors() {
    // If several slots have the same colour, they share an entry.
    std::vector<UnboughtColor> colors;
    for (int slot = 0; slot < SlotCount; ++slot)
        if (ColorItem* color = GetUnboughtColorAt(slot)) FindOrAddEntry(colors, *color).SlotIndices.push_back(slot);
    return colors;
}
void ColorSelectView::DoAfterCheckingForUnboughtColors(Callback<void()> continuation) {
    std::vector<UnboughtColor> unboughtColors = GetUnboughtColors();
    if (unboughtColors.empty())
        continuation();
    else
        _NotOwnedBuyPrompt->ShowPopUp({std::move(unboughtColors), this}, std::move(continuation));
}
void ColorSelectView::OnCloseClicked() {
    DoAfterCheckingForUnboughtColors([] { KelmarGame::ScreenMgr()->ChangeScreen(std::string(ScreenID::Level)); });
}

}  // namespace View::ItemSelect::ColorSelect
}  // namespace Kelmar
