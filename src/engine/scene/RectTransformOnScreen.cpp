#include "engine/render/Camera.h"
#include "engine/scene/RectTransform.h"

namespace Engine {

bool RectTransform::ScreenToLocal(Vec2 screenPoint, Ref<Camera> camera, Vec2& local) const {
    if (!camera) camera = Camera::Main();
    if (!camera) return false;

    // Find two points on the view ray, at the depths 1 and 2, and convert them to local space.
    const Mat4 worldToLocal = WorldToLocal();
    const Vec3 firstPoint(worldToLocal * Vec4(camera->ScreenToWorld({screenPoint, 1}), 1));
    const Vec3 secondPoint(worldToLocal * Vec4(camera->ScreenToWorld({screenPoint, 2}), 1));
    const Vec3 direction = secondPoint - firstPoint;

    // Intersect the ray with the plane z = 0. The hit point is firstPoint + direction * rayParameter, and the camera is at -1.
    if (direction.z == 0) return false;
    const float rayParameter = -firstPoint.z / direction.z;
    const bool isHit = rayParameter >= -1 && rayParameter < 1e6f;  // false for NaN, and if the ray is nearly parallel to the plane
    if (!isHit) return false;
    local = Vec2(firstPoint + direction * rayParameter);
    return true;
}

}  // namespace Engine
