#include "game/playback/camera/InView.h"

#include "engine/core/Math.h"
#include "engine/render/Camera.h"

using namespace Engine;

namespace Kelmar {

Vec3 InView(Vec3 place, float margin) {
    constexpr float Lowest = 0.17f, Highest = 0.85f;  // between the magazine and the level's number
    const Ref<Camera> camera = Camera::Main();
    if (!camera) return place;
    Vec3 seen = camera->WorldToView(place);
    const Vec2 inside{Math::Clamp(seen.x, margin, 1 - margin), Math::Clamp(seen.y, Lowest, Highest)};
    if (seen.z <= 0 || Vec2(seen) == inside) return place;
    return camera->ViewToWorld({inside, seen.z});
}

}  // namespace Kelmar
