#pragma once
#include "framework/view/screen/transitions/SwipeTransitions.h"

// Two screens in the middle of a swipe.
class HalfSwiped : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<HalfSwiped>& type);

protected:
    void OnStart() override;

private:
    using Controller = Orvik::View::Screen::Transitions::Swipe::CameraSwipeTransitionController;
    Engine::Ref<Controller> _Leaving, _Arriving;
    float _Progress = 0.5f;
};
