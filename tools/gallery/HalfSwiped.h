#pragma once
#include "framework/view/screen/transitions/SwipeTransitions.h"

// Shows two screens in the middle of a swipe transition.
class HalfSwiped : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<HalfSwiped>& type);

protected:
    void OnStart() override;

private:
    using Controller = Orvik::View::Screen::Transitions::Swipe::CameraSwipeTransitionController;
    Engine::Ref<Controller> _Leaving, _Arriving;
    float _Progress = 0.5f;  // how far the transition has come, from 0 to 1
};
