#include "game/meta/kit/widgets/PaintedPrize.h"

#include "engine/core/Time.h"
#include "visuals/render/PaintAnim.h"

using Brindle::Framework::EaseFunctions;
using Brindle::Framework::TimeAnimatorEngine;

namespace Kelmar::UI {

void PaintedPrize::Describe(Engine::TypeBuilder<PaintedPrize>& type) { type.Base<TimeAnimatorEngine>(); }

PaintedPrize::PaintedPrize() {
    GlobalTimeSettings.FirstDelay = 0.1f;  // until the window is visible
    GlobalTimeSettings.Duration = 0.3f;
    GlobalTimeSettings.Loops = 1;
    GlobalTimeSettings.EaseFunction = EaseFunctions::Linear;
}

float PaintedPrize::GetDeltaTime() const { return Engine::Time::UnscaledDelta(); }

void PaintedPrize::UpdateProgress(float progressValue, bool) {
    if (!_paint) _paint = Get<Orvik::Render::BasePaintAnim>();
    if (_paint) _paint->SetPaintParameter(progressValue);
}

}  // namespace Kelmar::UI
