#pragma once
#include "framework/currency/definitions/CurrencyDefinitions.h"
#include "framework/view/screen/ScreenController.h"

namespace Engine {
class Button;
}
namespace Kelmar {

// Base of the game's screens: a sound when one opens or closes, its scene's fog, light and sky from its first picture on, and its
// currencies' bars when it takes the focus.
class KelmarScreenController : public Orvik::View::Screen::BaseScreenController {
public:
    static void Describe(Engine::TypeBuilder<KelmarScreenController>& type);
    void OnScreenActiveChange(bool active) override;
    void OnScreenFocusChange(bool hasFocus) override;
    void OnScreenOpened() override;
    void OnScreenClosing() override;
    void HandleBackKeyPress() override;

private:
    Engine::Routine LightFirstPictures();
    bool ApplyRenderSettings() const;  // false: nobody has set any for its scene yet

    std::vector<Engine::Ref<Engine::Button>> _backButtons;  // the back key presses the first that is there
    std::vector<Engine::Ref<Orvik::CurrencySystem::Definitions::ABaseCurrencyDefinition>> CurrenciesInOverlay;
};

}  // namespace Kelmar
