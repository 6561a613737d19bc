#include "game/playback/camera/ClampToView.h"

#include <algorithm>

#include "engine/core/Math.h"
#include "engine/render/Camera.h"
#include "engine/scene/Transform.h"

using namespace Engine;

namespace Kelmar {

// Returns the value that is nearest to `value` and at least `margin` away from both limits, or the middle if there is not enough space.
static float ClampWithMargin(float value, float min, float max, float margin) {
    const float usableMargin = std::min(margin, (max - min) / 2);
    return Math::Clamp(value, min + usableMargin, max - usableMargin);
}

Vec3 ClampToView(Vec3 position, Vec2 textSize) {
    constexpr float MinY = 0.11f;   // above the magazine at the bottom of the screen
    constexpr float MaxY = 0.865f;  // below the health of a boss at the top of the screen
    const Ref<Camera> camera = Camera::Main();
    if (!camera) return position;

    const Vec3 viewPosition = camera->WorldToViewport(position);
    const bool isBehindCamera = viewPosition.z <= 0;
    if (isBehindCamera) return position;

    const Transform& view = camera->GetTransform();
    const Vec3 corner = camera->WorldToViewport(position + (view.Right() * textSize.x + view.Up() * textSize.y) / 2.f);
    const Vec2 margin = Vec2(corner - viewPosition);
    const Vec2 clampedPosition{ClampWithMargin(viewPosition.x, 0, 1, margin.x), ClampWithMargin(viewPosition.y, MinY, MaxY, margin.y)};
    const bool isInsideLimits = Vec2(viewPosition) == clampedPosition;
    if (isInsideLimits) return position;
    return camera->ViewportToWorld({clampedPosition, viewPosition.z});
}

}  // namespace Kelmar
