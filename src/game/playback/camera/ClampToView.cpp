#include "game/playback/camera/ClampToView.h"

#include "engine/core/Math.h"
#include "engine/render/Camera.h"

using namespace Engine;

namespace Kelmar {

Vec3 ClampToView(Vec3 position, float margin) {
    constexpr float Lowest = 0.17f, Highest = 0.85f;  // between the magazine at the bottom and the level number at the top
    const Ref<Camera> camera = Camera::Main();
    if (!camera) return position;
    Vec3 viewPosition = camera->WorldToViewport(position);
    const Vec2 clamped{Math::Clamp(viewPosition.x, margin, 1 - margin), Math::Clamp(viewPosition.y, Lowest, Highest)};
    if (viewPosition.z <= 0 || Vec2(viewPosition) == clamped) return position;
    return camera->ViewportToWorld({clamped, viewPosition.z});
}

}  // namespace Kelmar
