#include "game/RegisterGame.h"
#include "game/meta/kit/slides/SlideTriggers.h"

using namespace Engine;

namespace Kelmar {

void RegisterSlideTypes() {
    using namespace UI;
    RegisterType<SlideInAnchoredPosition>();
    RegisterType<SlideInHorizontal>();
    RegisterType<SlideInVertical>();
    RegisterType<SlideInScale>();
    RegisterType<SlideInCanvasGroupAlpha>();
    RegisterType<SlideInAnimator>();
    RegisterType<SlideInAnchoredPositionInPositionStatePreset>();
    RegisterType<ToggleBySlideInState>();
    RegisterType<AutoSlideByGameState>();
    RegisterType<AutoSlideInView>();
    RegisterType<AutoSlideInsideGameplay>();
    RegisterType<AutoSlideOutsideGameplay>();
    RegisterType<SlideByOpenCloseButtons>();
}

}  // namespace Kelmar
