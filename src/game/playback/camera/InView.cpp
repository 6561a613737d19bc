#include "game/playback/camera/InView.h"

#include "engine/core/Math.h"
#include "engine/render/Camera.h"

using namespace Engine;

namespace Kelmar {

Vec3 InView(Vec3 place, float margin) {
    const Ref<Camera> camera = Camera::Main();
    if (!camera) return place;
    Vec3 seen = camera->WorldToView(place);
    if (seen.z <= 0 || (seen.x >= margin && seen.x <= 1 - margin)) return place;
    seen.x = Math::Clamp(seen.x, margin, 1 - margin);
    return camera->ViewToWorld(seen);
}

}  // namespace Kelmar
