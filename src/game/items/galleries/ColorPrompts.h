#pragma once
#include "framework/ui/localization/LocalizableString.h"
#include "game/items/galleries/ColorSelect.h"
#include "game/meta/kit/widgets/ConfirmationPopUp.h"

namespace Kelmar::Rewards::PriceDisplays {
class CurrencySpendButton;
}

// The two pop-ups of the colour editor. ColorBuyPrompt sells a single colour. ColorNotOwnedBuyPrompt sells the colours that the player
// tries on but does not own.
namespace Kelmar::View::ItemSelect::ColorSelect {
using Orvik::StateControls::StateChange::AMultiStateBehaviour;
using Rewards::PriceDisplays::CurrencySpendButton;

class ColorBuyPrompt : public UI::AConfirmationPopUp<Engine::Ref<ColorItem>> {
public:
    static void Describe(Engine::TypeBuilder<ColorBuyPrompt>& type);

protected:
    void Initialize() override;
    void InitializeWithContext(const Engine::Ref<ColorItem>& color) override;

private:
    Engine::Ref<Engine::Image> _Swatch;
    Orvik::LocalizationUtils::LocalizableTarget _ColorNameDisplay;
    Engine::Ref<CurrencySpendButton> _BuyButton;
};

class UnboughtColorDisplay : public Orvik::View::AViewBehaviour {  // shows a colour and a button to buy it
public:
    static void Describe(Engine::TypeBuilder<UnboughtColorDisplay>& type);
    void SetUp(ColorSelectView::UnboughtColor color, Engine::Ref<ColorSelectView> parentView, Engine::Callback<void()> onBought);

protected:
    void OnShow() override;
    void OnDestroy() override;

private:
    void UnlinkColor();
    void UpdateBoughtState();
    void OnCurrencySpent();

    Engine::Ref<AMultiStateBehaviour> _OwnedState;
    Engine::Ref<Items::Colors::ColorSwatch> _Swatch;
    Engine::Ref<CurrencySpendButton> _ButtonBuy;
    ColorSelectView::UnboughtColor _linkedData;
    Engine::Ref<ColorSelectView> _parentView;
    Engine::Callback<void()> _callbackOnBought;
};

struct ColorNotOwnedBuyPromptContext {
    std::vector<ColorSelectView::UnboughtColor> Items;
    Engine::Ref<ColorSelectView> ParentView;
};
class ColorNotOwnedBuyPrompt : public UI::AConfirmationPopUp<ColorNotOwnedBuyPromptContext> {
public:
    enum class State : int { Default = 0, AllBought = 1 };
    friend std::array<Engine::EnumName, 2> EnumNames(State) { return {{{"Default", 0}, {"AllBought", 1}}}; }
    static void Describe(Engine::TypeBuilder<ColorNotOwnedBuyPrompt>& type);

protected:
    void Initialize() override;
    void Terminate() override;
    void InitializeWithContext(const ColorNotOwnedBuyPromptContext& context) override;

private:
    // Returns the colours that _BuyAllButton sells. Their prices all have the same currency.
    std::vector<ColorSelectView::UnboughtColor> ColorsForBuyAll() const;
    Orvik::CurrencySystem::CurrencyAmountInt GetTotalPrice(const std::vector<ColorSelectView::UnboughtColor>& colors) const;
    void UpdateState();
    void SetAllOwned();

    UI::TemplateLayout<UnboughtColorDisplay> _ItemDisplays;
    Engine::Ref<CurrencySpendButton> _BuyAllButton;
    Engine::Ref<Engine::Button> _ButtonProceed;  // continues without buying the remaining colours
    Engine::Ref<AMultiStateBehaviour> _StateAllBought;
};

}  // namespace Kelmar::View::ItemSelect::ColorSelect
