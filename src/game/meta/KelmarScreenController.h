#pragma once
#include "framework/currency/definitions/CurrencyDefinitions.h"
#include "framework/view/screen/ScreenController.h"

namespace Engine {
class Button;
}
namespace Kelmar {

// Base class of the game's screens. A screen plays a sound when it opens or closes, and shows the bars of its currencies when it gets the
// focus. The screen also applies the fog, light and sky that SceneRenderSettings contains for the scene.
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
    bool ApplyRenderSettings() const;  // returns false if SceneRenderSettings has no settings for the scene

    std::vector<Engine::Ref<Engine::Button>> _backButtons;  // the back key clicks the first button that is active and interactable
    std::vector<Engine::Ref<Orvik::CurrencySystem::Definitions::ABaseCurrencyDefinition>> CurrenciesInOverlay;
};

}  // namespace Kelmar
