#include "tools/gallery/HalfSwiped.h"

using namespace Engine;
using namespace Orvik::View::Screen::Transitions::Swipe;

void HalfSwiped::Describe(TypeBuilder<HalfSwiped>& type) {
    type.Base<Component>()
        .Field<&HalfSwiped::_Leaving>("_Leaving")
        .Field<&HalfSwiped::_Arriving>("_Arriving")
        .Field<&HalfSwiped::_Progress>("_Progress");
}
void HalfSwiped::OnStart() {
    _Leaving->Mode = SwipeMode::Leaving;
    for (const auto& controller : {_Leaving, _Arriving}) {
        controller->PrepareAnimation();
        controller->Animate(_Progress);
    }
}
