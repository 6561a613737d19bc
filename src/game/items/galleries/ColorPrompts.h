#pragma once
#include "framework/ui/localization/LocalizableString.h"
#include "game/items/galleries/ColorSelect.h"
#include "game/meta/kit/widgets/ConfirmationPopUp.h"

namespace Kelmar::Rewards::PriceDisplays {
class CurrencySpendButton;
}

// The pop-ups of the colour editor: one sells a single colour, the other one all colours that were tried on but are not owned. Both listen
// to their buy buttons even while hidden, because another window may hide them between the payment and the delivery.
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

class UnboughtColorDisplay : public Orvik::View::AViewBehaviour {  // a colour with a button to buy it
public:
    static void Describe(Engine::TypeBuilder<UnboughtColorDisplay>& type);
    void SetUp(ColorSelectView::UnboughtColor color, Engine::Ref<ColorSelectView> parentView, Engine::Callback<void()> callbackOnBought);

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
    // What _BuyAllButton sells: all colours that are not owned yet and cost the same currency as the first of them.
    std::vector<ColorSelectView::UnboughtColor> ColorsForBuyAll() const;
    void UpdateState();
    void SetAllOwned();

    UI::TemplateLayout<UnboughtColorDisplay> _ItemDisplays;
    Engine::Ref<CurrencySpendButton> _BuyAllButton;
    Engine::Ref<Engine::Button> _ButtonProceed;  // continues without buying
    Engine::Ref<AMultiStateBehaviour> _StateAllBought;
};

}  // namespace Kelmar::View::ItemSelect::ColorSelect
