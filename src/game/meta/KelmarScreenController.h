#pragma once
#include "framework/currency/definitions/CurrencyDefinitions.h"
#include "framework/view/screen/ScreenController.h"

namespace Engine {
class Button;
}
namespace Kelmar {

// Base of the game's screens. Plays a sound when the screen opens or closes, applies the fog, light and sky of its scene as soon as it
// is visible, and shows the bars of its currencies when it gets the focus.
class KelmarScreenController : public Orvik::View::Screen::BaseScreenController {
public:
    static void Describe(Engine::TypeBuilder<KelmarScreenController>& type);
    void OnScreenActiveChange(bool active) override;
    void OnScreenFocusChange(bool hasFocus) override;
    void OnScreenOpened() override;
    void OnScreenClosing() override;
    void HandleBackKeyPress() override;

private:
    Engine::Routine ApplyRenderSettingsBeforeFocus();
    bool ApplyRenderSettings() const;  // returns false while no settings are stored for the scene

    std::vector<Engine::Ref<Engine::Button>> _backButtons;  // the back key clicks the first one that is active and interactable
    std::vector<Engine::Ref<Orvik::CurrencySystem::Definitions::ABaseCurrencyDefinition>> CurrenciesInOverlay;
};

}  // namespace Kelmar
