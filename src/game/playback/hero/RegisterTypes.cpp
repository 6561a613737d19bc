#include "engine/core/TypeBuilder.h"
#include "game/RegisterGame.h"
#include "game/playback/hero/EyesBlinkController.h"
#include "game/playback/hero/HeroAimIK.h"
#include "game/playback/hero/HeroAnimFx.h"
#include "game/playback/hero/HeroAnimator.h"
#include "game/playback/hero/HeroCharacterController.h"
#include "game/playback/hero/HeroFlipCurves.h"

using namespace Engine;

namespace Kelmar {

void RegisterHeroTypes() {
    using namespace Characters::Hero;
    RegisterType<HeroCharacterController>();
    RegisterType<HeroAnimator>();
    RegisterType<UpperBodyAnimationStateMachineBehaviour>();
    RegisterType<HeroAimIK>();
    RegisterType<HeroAnimFx>();
    RegisterType<PlayFxBehaviour>();
    RegisterType<EyesBlinkController>();
    RegisterType<HeroFlipAnimCurve>();
    RegisterType<HeroFlipCurvesProvider>();
}

}  // namespace Kelmar
