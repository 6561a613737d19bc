#include "engine/render/Camera.h"
#include "engine/scene/RectTransform.h"

namespace Engine {

bool RectTransform::ScreenToLocal(Vec2 screen, Ref<Camera> camera, Vec2& local) const {
    if (!camera) camera = Camera::Main();
    if (!camera) return false;
    const Mat4 toLocal = WorldToLocal();
    const Vec3 from(toLocal * Vec4(camera->ScreenToWorld({screen, 1}), 1));
    const Vec3 step = Vec3(toLocal * Vec4(camera->ScreenToWorld({screen, 2}), 1)) - from;
    const float length = -from.z / step.z;                  // in units of depth, from depth 1 on
    if (!(length >= -1) || !(length < 1e6f)) return false;  // behind the camera, or along the plane
    local = Vec2(from + step * length);
    return true;
}

}  // namespace Engine
