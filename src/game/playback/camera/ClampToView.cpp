#include "game/playback/camera/ClampToView.h"

#include "engine/core/Math.h"
#include "engine/render/Camera.h"

using namespace Engine;

namespace Kelmar {

Vec3 ClampToView(Vec3 position, float margin) {
    constexpr float MinY = 0.17f;  // above the magazine at the bottom of the screen
    constexpr float MaxY = 0.85f;  // below the level number at the top of the screen
    const Ref<Camera> camera = Camera::Main();
    if (!camera) return position;

    const Vec3 viewPosition = camera->WorldToViewport(position);
    const bool isBehindCamera = viewPosition.z <= 0;
    if (isBehindCamera) return position;

    const Vec2 clampedPosition{Math::Clamp(viewPosition.x, margin, 1 - margin), Math::Clamp(viewPosition.y, MinY, MaxY)};
    const bool isInsideLimits = Vec2(viewPosition) == clampedPosition;
    if (isInsideLimits) return position;
    return camera->ViewportToWorld({clampedPosition, viewPosition.z});
}

}  // namespace Kelmar
