#include "engine/render/Camera.h"

#include <algorithm>

#include <glm/ext/matrix_clip_space.hpp>

#include "engine/core/Math.h"
#include "engine/core/ProcessState.h"
#include "engine/core/TypeBuilder.h"
#include "engine/platform/Device.h"
#include "engine/render/CameraDrawing.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"

namespace Engine {

namespace {

struct Cameras {
    std::vector<Camera*> Awake;
    std::vector<Ref<Camera>> Active;  // result of All
};
Cameras& AllCameras() {
    static constinit ProcessState<Cameras> cameras;
    return *cameras;
}

}  // namespace

void Camera::Describe(TypeBuilder<Camera>& type) {
    type.Base<Component>()
        .Field<&Camera::_CullingMask>("_CullingMask")
        .Field<&Camera::_View>("_View")
        .Field<&Camera::_Background>("_Background")
        .Field<&Camera::_Clear>("_Clear")
        .Field<&Camera::_IsOrthographic>("_IsOrthographic")
        .Field<&Camera::_OrthographicSize>("_OrthographicSize")
        .Field<&Camera::_FieldOfView>("_FieldOfView")
        .Field<&Camera::_Near>("_Near")
        .Field<&Camera::_Far>("_Far")
        .Field<&Camera::_Order>("_Order")
        .Field<&Camera::_IsMain>("_IsMain");
}

void Camera::OnWake() { AllCameras().Awake.push_back(this); }
void Camera::OnDestroy() { std::erase(AllCameras().Awake, this); }

const std::vector<Ref<Camera>>& Camera::All() {
    Cameras& cameras = AllCameras();
    cameras.Active.clear();
    for (Camera* camera : cameras.Awake)
        if (camera->GetSceneObject().IsActiveInHierarchy()) cameras.Active.emplace_back(camera);
    // Cameras with a target come first; then _Order counts. Equal cameras stay in the order in which they woke.
    const auto isBefore = [](const Ref<Camera>& a, const Ref<Camera>& b) {
        const bool aHasTarget = bool(a->_target), bHasTarget = bool(b->_target);
        return aHasTarget != bHasTarget ? aHasTarget : a->_Order < b->_Order;
    };
    // Insertion sort: there are few cameras, and they are nearly always in order.
    for (auto next = cameras.Active.begin(); next != cameras.Active.end(); ++next)
        std::rotate(std::upper_bound(cameras.Active.begin(), next, *next, isBefore), next, next + 1);
    return cameras.Active;
}

Ref<Camera> Camera::Main() {
    for (Camera* camera : AllCameras().Awake)
        if (camera->_IsMain && camera->IsActiveAndEnabled()) return camera;
    return {};
}

void Camera::Render() { CameraDrawing::Draw(*this); }

Vec2 Camera::TargetSize() const {
    if (_target) return {_target->Width(), _target->Height()};
    return {Screen().Width, Screen().Height};
}

Rect Camera::PixelViewport() const {
    const Vec2 size = TargetSize();
    return {_View.x * size.x, _View.y * size.y, _View.width * size.x, _View.height * size.y};
}
void Camera::SetPixelViewport(Rect view) {
    const Vec2 size = TargetSize();
    _View = {view.x / size.x, view.y / size.y, view.width / size.x, view.height / size.y};
}

float Camera::Aspect() const {
    if (_aspect > 0) return _aspect;
    const Rect pixels = PixelViewport();
    return pixels.height > 0 ? pixels.width / pixels.height : 1;
}

void Camera::ShowOnly(Ref<Scene> scene) {
    _onlyScene = scene;
    _showsOneScene = bool(scene);
}

bool Camera::CanRender(const SceneObject& object) const {
    return _CullingMask.Contains(object.Layer()) && (!_showsOneScene || object.GetScene() == _onlyScene);
}

Mat4 Camera::Projection() const {
    if (_IsOrthographic) {
        const float height = std::max(_OrthographicSize, 1e-4f), width = height * Aspect();
        return glm::orthoLH_NO(-width, width, -height, height, _Near, _Far);
    }
    return glm::perspectiveLH_NO(glm::radians(Math::Clamp(_FieldOfView, 0.01f, 179.0f)), Aspect(), std::max(_Near, 1e-3f), _Far);
}

ViewPoint Camera::MakeViewPoint() const {
    const Transform& transform = GetTransform();
    ViewPoint view;
    view.Eye = transform.Position();
    view.Right = transform.Right();
    view.Up = transform.Up();
    view.Forward = transform.Forward();
    view.ViewportSize = PixelViewport().Size();
    const auto row = [&](Vec3 axis) { return Vec4(axis, -glm::dot(axis, view.Eye)); };
    const Mat4 toCamera = glm::transpose(Mat4(row(view.Right), row(view.Up), row(view.Forward), Vec4(0, 0, 0, 1)));
    view.ViewProjection = Projection() * toCamera;

    // The frustum planes follow from the rows of the view-projection matrix.
    const Mat4 rows = glm::transpose(view.ViewProjection);
    const std::array<Vec4, 4> planes = {rows[3] + rows[0], rows[3] - rows[0], rows[3] + rows[1], rows[3] - rows[1]};
    for (std::size_t i = 0; i < planes.size(); ++i) view.FrustumPlanes[i] = planes[i] / std::max(glm::length(Vec3(planes[i])), 1e-9f);
    return view;
}

// Half the visible width and height at a depth.
static Vec2 HalfVisibleSize(const Camera& camera, float depth) {
    const float height = camera.IsOrthographic() ? camera.OrthographicSize() : depth * std::tan(glm::radians(camera.FieldOfView()) / 2);
    return {height * camera.Aspect(), height};
}

Vec3 Camera::WorldToViewport(Vec3 point) const {
    const Transform& transform = GetTransform();
    const Vec3 offset = point - transform.Position();
    const float depth = glm::dot(offset, transform.Forward());
    const Vec2 halfSize = HalfVisibleSize(*this, std::abs(depth) < 1e-6f ? 1e-6f : depth);
    return {0.5f + 0.5f * glm::dot(offset, transform.Right()) / halfSize.x, 0.5f + 0.5f * glm::dot(offset, transform.Up()) / halfSize.y,
            depth};
}
Vec3 Camera::ViewportToWorld(Vec3 point) const {
    const Transform& transform = GetTransform();
    const Vec2 offset = (Vec2(point) * 2.0f - 1.0f) * HalfVisibleSize(*this, point.z);
    return transform.Position() + transform.Right() * offset.x + transform.Up() * offset.y + transform.Forward() * point.z;
}
Vec3 Camera::WorldToScreen(Vec3 point) const {
    const Vec3 inView = WorldToViewport(point);
    const Rect pixels = PixelViewport();
    return {pixels.Min() + Vec2(inView) * pixels.Size(), inView.z};
}
Vec3 Camera::ScreenToWorld(Vec3 point) const {
    const Rect pixels = PixelViewport();
    return ViewportToWorld({(Vec2(point) - pixels.Min()) / pixels.Size(), point.z});
}

}  // namespace Engine
