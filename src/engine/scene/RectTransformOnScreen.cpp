#include "engine/render/Camera.h"
#include "engine/scene/RectTransform.h"

namespace Engine {

bool RectTransform::ScreenToLocal(Vec2 screen, Ref<Camera> camera, Vec2& local) const {
    if (!camera) camera = Camera::Main();
    if (!camera) return false;
    const Mat4 toLocal = WorldToLocal();
    // Two points of the view ray, at the depths 1 and 2, give its intersection with the plane z = 0.
    const Vec3 start(toLocal * Vec4(camera->ScreenToWorld({screen, 1}), 1));
    const Vec3 step = Vec3(toLocal * Vec4(camera->ScreenToWorld({screen, 2}), 1)) - start;
    const float stepCount = -start.z / step.z;
    if (!(stepCount >= -1) || !(stepCount < 1e6f)) return false;  // behind the camera, or the ray is parallel to the plane
    local = Vec2(start + step * stepCount);
    return true;
}

}  // namespace Engine
