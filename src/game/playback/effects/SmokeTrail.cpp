#include "game/playback/effects/SmokeTrail.h"

#include <algorithm>

#include "engine/core/Time.h"
#include "engine/core/TypeBuilder.h"
#include "engine/render/Ribbon.h"
#include "engine/scene/SceneObject.h"

using namespace Engine;

namespace Kelmar {

void SmokeTrail::Describe(TypeBuilder<SmokeTrail>& type) {
    type.Base<Component>().Field<&SmokeTrail::updraft>("updraft").Field<&SmokeTrail::duration>("duration");
}
void SmokeTrail::Shot() {
    t += duration;
    SetEnabled(true);
}
void SmokeTrail::Stop() {
    t = 0;
    if (!trail) return;
    trail->SetEmitting(false);
    trail->Clear();
}
void SmokeTrail::OnStart() {
    trail = Get<TrailRenderer>();
    baseWidth = trail->StartWidth();
}
void SmokeTrail::OnLateFrame() {
    trail->SetEmitting(t > 0);
    trail->SetStartWidth(std::min(t / duration, 1.0f) * baseWidth);
    for (int i = 1; i < trail->PointCount(); ++i) trail->SetPoint(i, trail->Point(i) + Vec3(0, Time::Delta() * updraft, 0));
    if (t == 0 && trail->PointCount() == 0) SetEnabled(false);
    t = std::max(t - Time::Delta(), 0.0f);
}

}  // namespace Kelmar
