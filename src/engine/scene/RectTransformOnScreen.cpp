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

    // Intersect the ray with the plane z = 0.
    const float distance = -firstPoint.z / direction.z;  // in multiples of `direction`: 0 is at firstPoint, -1 at the camera
    const bool isInFrontOfCamera = distance >= -1;
    const bool isParallelToPlane = !(distance < 1e6f);  // also true if the ray is nearly parallel, and for NaN
    if (!isInFrontOfCamera || isParallelToPlane) return false;
    local = Vec2(firstPoint + direction * distance);
    return true;
}

}  // namespace Engine
