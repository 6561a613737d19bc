#include "engine/core/TypeBuilder.h"
#include "visuals/RegisterVisuals.h"
#include "visuals/animation/AnimationBasic.h"
#include "visuals/animation/CanvasScalers.h"
#include "visuals/animation/TransformAnimatorUltimate.h"

using Engine::RegisterType;

namespace Brindle {

void RegisterAnimationTypes() {
    using namespace Framework;
    RegisterType<TimeAnimatorEngine>();
    RegisterType<TransformAnimatorUltimate>();
    RegisterType<AnimationBasic>();
    RegisterType<CanvasScalerSettings>();
    RegisterType<CanvasScalerCustom>();
    RegisterType<CanvasScalerAdvanced>();
    RegisterType<CanvasScalerShiftY>();
    RegisterType<ScaleConstantRatio>();
    RegisterType<ScaleCustomByCanvas>();
    RegisterType<ScaleImageFullscreen>();
}

}  // namespace Brindle
