#pragma once
#include "game/meta/kit/ModularWindow.h"

namespace Engine {
class Button;
}

namespace Kelmar::Windows::Controllers {

class RateWindowController : public BaseKelmarWindowController {  // opens the store for five stars; the result tells whether it did
public:
    static void Describe(Engine::TypeBuilder<RateWindowController>& type);
    void ReactOnStarClick(int starIndex);  // called by the buttons of the stars

protected:
    void OnShow() override;

private:
    void OnSendClicked();
    void OnCloseClicked() { CloseWindow(false); }

    Engine::Ref<Engine::Button> sendRatingButton, closeButton;  // either may be null
    std::vector<Engine::Ref<Engine::Button>> activeStars, inactiveStars;
    int _currentRating = 1;
};

}  // namespace Kelmar::Windows::Controllers
