#pragma once
#include "framework/currency/definitions/CurrencyDefinitions.h"
#include "framework/view/screen/ScreenController.h"

namespace Kelmar {

// Base of the game's screens: a sound when one opens or closes, and its currencies' bars and its scene's fog, light and sky when it takes
// the focus.
class KelmarScreenController : public Orvik::View::Screen::BaseScreenController {
public:
    static void Describe(Engine::TypeBuilder<KelmarScreenController>& type);
    void OnScreenFocusChange(bool hasFocus) override;
    void OnScreenOpened() override;
    void OnScreenClosing() override;

private:
    std::vector<Engine::Ref<Orvik::CurrencySystem::Definitions::ABaseCurrencyDefinition>> CurrenciesInOverlay;
};

}  // namespace Kelmar
