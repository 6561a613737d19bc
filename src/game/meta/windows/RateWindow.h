#pragma once
#include "game/meta/kit/ModularWindow.h"

namespace Engine {
class Button;
}

namespace Kelmar::Windows::Controllers {

class RateWindowController : public BaseKelmarWindowController {  // five stars lead on to the store; closes with whether they did
public:
    static void Describe(Engine::TypeBuilder<RateWindowController>& type);
    void ReactOnStarClick(int starIndex);  // the stars call it

protected:
    void OnShow() override;

private:
    void OnSendClicked();
    void OnCloseClicked() { CloseWindow(false); }

    Engine::Ref<Engine::Button> sendRatingButton, closeButton;  // either may be missing
    std::vector<Engine::Ref<Engine::Button>> activeStars, inactiveStars;
    int _currentRating = 1;
};

}  // namespace Kelmar::Windows::Controllers
