#pragma once
#include "framework/view/screen/transitions/SwipeTransitions.h"

// Shows two screens during a swipe transition.
class HalfSwiped : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<HalfSwiped>& type);

protected:
    void OnStart() override;

private:
    using Controller = Orvik::View::Screen::Transitions::Swipe::CameraSwipeTransitionController;
    Engine::Ref<Controller> _Leaving, _Arriving;
    float _Progress = 0.5f;  // of the transition, from 0 to 1
};
