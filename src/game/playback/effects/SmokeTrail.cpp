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
    // Emit smoke while time remains. The smoke becomes thinner during the last `duration` seconds.
    const float remainingSeconds = t;
    trail->SetEmitting(remainingSeconds > 0);
    trail->SetStartWidth(std::min(remainingSeconds / duration, 1.0f) * baseWidth);

    // Let the smoke rise. The newest point, which has the index 0, stays at the muzzle.
    const Vec3 rise(0, Time::Delta() * updraft, 0);
    for (int i = 1; i < trail->PointCount(); ++i) trail->SetPoint(i, trail->Point(i) + rise);

    // Stop the updates after the last smoke has vanished. The next shot enables them again.
    const bool hasVanished = remainingSeconds == 0 && trail->PointCount() == 0;
    if (hasVanished) SetEnabled(false);
    t = std::max(remainingSeconds - Time::Delta(), 0.0f);
}

}  // namespace Kelmar
