#pragma once
#include "game/meta/kit/ModularWindow.h"

namespace Engine {
class Button;
}

namespace Kelmar::Windows::Controllers {

// Asks the player to rate the game. A five-star rating opens the store page; the result of the window is then true.
class RateWindowController : public BaseKelmarWindowController {
public:
    static void Describe(Engine::TypeBuilder<RateWindowController>& type);
    void ReactOnStarClick(int starIndex);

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
