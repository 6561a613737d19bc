#pragma once
#include "engine/core/MathTypes.h"
#include "engine/motion/Tween.h"
#include "game/items/galleries/ItemSelect.h"
#include "game/items/kinds/ColorItem.h"
#include "game/items/visuals/OutfitDisplay.h"

namespace Engine {
class Animator;
class Image;
class SoftBoneChain;
class Sprite;
}  // namespace Engine
namespace Orvik::CurrencySystem::View {
class CurrencyDisplay;
}

namespace Kelmar::Items::Colors {

class ColorSwatch : public Engine::Component {  // shows the thumbnail of a colour, or a tinted default sprite if there is no thumbnail
public:
    static void Describe(Engine::TypeBuilder<ColorSwatch>& type);
    void ApplyColor(const ColorDefinition* definition);  // null shows the default sprite without a tint
    void ApplyColor(Engine::Color color);

private:
    Engine::Ref<Engine::Image> _SwatchImage;
    Engine::Ref<Engine::Sprite> _DefaultThumb;
};

}  // namespace Kelmar::Items::Colors
namespace Kelmar::View::ItemSelect::ColorSelect {
using Items::Colors::ColorItem;
using Items::Outfits::OutfitItem;
using Orvik::StateControls::StateChange::MultiStatePresetBehaviour;

class ColorBuyPrompt;
class ColorNotOwnedBuyPrompt;
class ColorSelectView;

enum class ColorUnlockState : int { Locked = 0, Unlocked = 1 };
inline std::array<Engine::EnumName, 2> EnumNames(ColorUnlockState) { return {{{"Locked", 0}, {"Unlocked", 1}}}; }
enum class ColorSelectState : int { Deselected = 0, Selected = 1 };
inline std::array<Engine::EnumName, 2> EnumNames(ColorSelectState) { return {{{"Deselected", 0}, {"Selected", 1}}}; }
enum class ColorOwnedState : int { NotOwned = 0, Owned = 1 };
inline std::array<Engine::EnumName, 2> EnumNames(ColorOwnedState) { return {{{"NotOwned", 0}, {"Owned", 1}}}; }

// A button that selects a colour. If the player does not own the selected colour, another tap lets him buy it. The first button of a
// ColorSelectView is for the default colour.
class ColorDisplay : public AItemDisplay<ColorItem> {
public:
    static void Describe(Engine::TypeBuilder<ColorDisplay>& type);
    Engine::Ref<Items::Colors::ColorDefinition> ColorDefinition() const { return _ColorDefinition; }
    void SetDefault(Engine::Color color);
    void Select() { _SelectState->ApplyState(ColorSelectState::Selected); }
    void Deselect() { _SelectState->ApplyState(ColorSelectState::Deselected); }

protected:
    void Apply(ColorItem& color) override;
    void RegisterListeners(ColorItem& color) override;
    void UnregisterListeners(ColorItem& color) override;
    void OnClick() override;

private:
    void UpdateLockState();

    Engine::Ref<Items::Colors::ColorSwatch> _Swatch;
    Engine::Ref<ColorSelectView> _View;
    Engine::Ref<Orvik::CurrencySystem::View::CurrencyDisplay> _PriceDisplay;
    Engine::Ref<MultiStatePresetBehaviour> _LockState, _SelectState;
    Engine::Ref<Items::Colors::ColorDefinition> _ColorDefinition;
};

class ColorSelectSlotController : public Engine::Component {  // shows the current colour of one slot
public:
    static void Describe(Engine::TypeBuilder<ColorSelectSlotController>& type);
    void SetState(Engine::Color color, bool isLocked, bool isSelected, bool isOwned);

private:
    void ShowColor(Engine::Color color);

    Engine::Ref<Engine::Image> _Swatch;
    Engine::Ref<MultiStatePresetBehaviour> _OwnedState, _SelectionState;
    Engine::Ref<Engine::Sprite> rainbow, defaultSlot, slotCross;
};

// Shows the outfit in the colour editor, including colours that the player tries on but does not own.
class ColorSelectOutfitDisplay : public Items::Outfits::ABaseOutfitDisplay {
public:
    static void Describe(Engine::TypeBuilder<ColorSelectOutfitDisplay>& type);
    void FlashSlot(int slot);  // lets the parts with the colour of this slot flash twice, so that the player sees what he will dye

protected:
    using ABaseOutfitDisplay::ApplyOutfitColors;
    void ApplyOutfitColors(OutfitItem& outfit) override;
    Engine::Signal<>* GetCustomColorChangeSignal(OutfitItem& outfit) override;

private:
    Engine::Ref<ColorSelectView> _ColorSelectView;
    Engine::Tween _flash;
};

// The editor for the colours of outfits. An outfit has five colour slots: four for parts of the body and one for the cape. A tap on a
// colour that the player owns saves this colour for the selected slot. A colour that he does not own is shown on the outfit, but not saved.
class ColorSelectView : public Orvik::View::AViewBehaviour {
public:
    static constexpr int SlotCount = 5, CapeSlot = 4;
    struct UnboughtColor {  // a colour that the player tries on but does not own, and all slots that have this colour
        Engine::Ref<ColorItem> Color;
        std::vector<int> SlotIndices;
    };

    static void Describe(Engine::TypeBuilder<ColorSelectView>& type);
    void OnShowView(Orvik::View::BaseParentViewBehaviour* parentView) override;
    void OnHideView(Orvik::View::BaseParentViewBehaviour* parentView) override;

    // Returns null before the view is first shown, or if the player owns no outfit.
    OutfitItem* CurrentOutfit() const { return _currentOutfit.Get(); }
    int CurrentSlotIndex() const { return _currentSlotIndex; }
    Items::Outfits::OutfitCustomColorsData& TemporaryOutfitColors() { return _temporaryOutfitColors; }

    void ChangeOutfit(int index);  // wraps around at both ends
    void SelectUnlockedSlot();
    void ChangeSlot(int slot);
    void Refresh(Engine::Ref<ColorDisplay> tappedColorDisplay);  // null selects the saved colour of the slot
    void ApplyColorToOutfit(ColorItem* color, int slotIndex);    // null applies the outfit's default colour
    void ApplyColorToOutfit(ColorItem* color) { ApplyColorToOutfit(color, _currentSlotIndex); }
    void Buy(const UnboughtColor& color);  // must be called after the player has paid for the colour
    void ShowBuyColorPrompt(ColorItem& color);
    std::vector<UnboughtColor> GetUnboughtColors();

private:
    void Initialize();
    void Terminate();
    void AssignColorsToSwatches();
    int FindActiveOutfitIndex() const;  // returns 0 if the hero wears none of the outfits in _outfits
    void RefreshWithSavedColor() { Refresh(/*tappedColorDisplay=*/{}); }
    void ShowDefaultColor();
    void SelectTappedColor(Engine::Ref<ColorDisplay> tappedColorDisplay);
    void SelectSavedColor();
    void RefreshColorSlots();
    void NextOutfit() {
        DoAfterCheckingForUnboughtColors({this, [this] { ChangeOutfit(_currentOutfitIndex + 1); }});
    }
    void PrevOutfit() {
        DoAfterCheckingForUnboughtColors({this, [this] { ChangeOutfit(_currentOutfitIndex - 1); }});
    }
    void OnCloseClicked();
    void OnColorPaid(Engine::Ref<ColorItem> color);
    void DoAfterCheckingForUnboughtColors(Engine::Callback<void()> continuation);
    Engine::Ref<ColorDisplay> FindSavedColorDisplay() const;
    bool IsSlotLocked(int slot) const;              // true if the player cannot change this colour of the outfit
    ColorItem* GetUnboughtColorAt(int slot) const;  // null if the slot has the default colour or an owned colour

    Engine::Ref<ColorBuyPrompt> _BuyPrompt;
    Engine::Ref<ColorNotOwnedBuyPrompt> _NotOwnedBuyPrompt;
    std::vector<Engine::Ref<ColorSelectSlotController>> _ColorSlots;
    Engine::Ref<Engine::SceneObject> _PreviewWarningNotOwned, _OutfitSelectionPanel;
    Engine::Ref<Engine::Button> _OutfitNext, _OutfitPrev, _CloseButton;
    Engine::Ref<ColorSelectOutfitDisplay> _OutfitDisplay;
    Engine::Ref<Engine::Animator> _OutfitDisplayAnimator;
    Engine::Ref<Engine::RichTextLabel> _ItemNameDisplay;
    std::vector<Engine::Ref<ColorDisplay>> _Swatches;
    Engine::Ref<Engine::SoftBoneChain> cape;

    std::vector<OutfitItem*> _outfits;  // the outfits that the player owned when the view was shown
    int _currentOutfitIndex = 0, _currentSlotIndex = 0;
    Engine::Ref<OutfitItem> _currentOutfit;
    Engine::Ref<ColorDisplay> _selectedColorDisplay;
    Items::Outfits::OutfitCustomColorsData _temporaryOutfitColors;
};

}  // namespace Kelmar::View::ItemSelect::ColorSelect
