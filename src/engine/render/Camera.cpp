#include "engine/render/Camera.h"

#include <algorithm>

#include <glm/ext/matrix_clip_space.hpp>

#include "engine/core/Math.h"
#include "engine/core/Resettable.h"
#include "engine/core/TypeBuilder.h"
#include "engine/platform/Device.h"
#include "engine/render/CameraDrawing.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"

namespace Engine {

namespace {

struct Cameras {
    std::vector<Camera*> Awake;       // in the order in which OnWake() was called
    std::vector<Ref<Camera>> Active;  // the result of Camera::All()
};
Cameras& AllCameras() {
    static constinit Resettable<Cameras> cameras;
    return *cameras;
}

}  // namespace

void Camera::Describe(TypeBuilder<Camera>& type) {
    type.Base<Component>()
        .Field<&Camera::_CullingMask>("_CullingMask")
        .Field<&Camera::_Viewport>("_View")
        .Field<&Camera::_Background>("_Background")
        .Field<&Camera::_ClearingMode>("_Clear")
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

// This sort is stable: if isBefore() does not define an order for two cameras, they stay in the order in which they woke up.
template <class IsBefore> static void SortCameras(std::vector<Ref<Camera>>& cameras, IsBefore isBefore) {
    for (auto next = cameras.begin(); next != cameras.end(); ++next) {
        const auto newPosition = std::upper_bound(cameras.begin(), next, *next, isBefore);
        std::rotate(newPosition, next, next + 1);
    }
}

const std::vector<Ref<Camera>>& Camera::All() {
    // Each call refills the same list instead of allocating a new one.
    Cameras& cameras = AllCameras();
    cameras.Active.clear();
    for (Camera* camera : cameras.Awake)
        if (camera->GetSceneObject().IsActiveInHierarchy()) cameras.Active.emplace_back(camera);

    // Cameras that draw to a texture come first, so that other cameras can show the texture.
    const auto isBefore = [](const Ref<Camera>& a, const Ref<Camera>& b) {
        const bool aHasTarget = bool(a->_target), bHasTarget = bool(b->_target);
        if (aHasTarget != bHasTarget) return aHasTarget;
        return a->_Order < b->_Order;
    };

    SortCameras(cameras.Active, isBefore);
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
    return {_Viewport.x * size.x, _Viewport.y * size.y, _Viewport.width * size.x, _Viewport.height * size.y};
}
void Camera::SetPixelViewport(Rect viewport) {
    const Vec2 size = TargetSize();
    _Viewport = {viewport.x / size.x, viewport.y / size.y, viewport.width / size.x, viewport.height / size.y};
}

float Camera::Aspect() const {
    if (_customAspect > 0) return _customAspect;
    const Rect pixels = PixelViewport();
    return pixels.height > 0 ? pixels.width / pixels.height : 1;
}

void Camera::ShowOnly(Ref<Scene> scene) {
    _onlyScene = scene;
    _showsOnlyOneScene = bool(scene);
}

bool Camera::CanRender(const SceneObject& object) const {
    if (!_CullingMask.Contains(object.Layer())) return false;
    return !_showsOnlyOneScene || object.GetScene() == _onlyScene;
}

Mat4 Camera::Projection() const {
    if (_IsOrthographic) {
        const float halfHeight = std::max(_OrthographicSize, 1e-4f), halfWidth = halfHeight * Aspect();
        return glm::orthoLH_NO(-halfWidth, halfWidth, -halfHeight, halfHeight, _Near, _Far);
    }
    const float fieldOfView = glm::radians(Math::Clamp(_FieldOfView, 0.01f, 179.0f));
    return glm::perspectiveLH_NO(fieldOfView, Aspect(), std::max(_Near, 1e-3f), _Far);
}

static void SetFrustumPlanes(ViewPoint& view) {
    // The left, right, bottom and top plane of the frustum are sums and differences of the rows of the view-projection matrix. They lie
    // slightly outside of the view, because the ink outlines and halos of meshes reach beyond the bounds of the meshes.
    constexpr float Margin = 0.05f;  // as a fraction of half the view
    const Mat4 rows = glm::transpose(view.ViewProjection);
    const Vec4 border = rows[3] * (1 + Margin);
    const std::array<Vec4, 4> planes = {border + rows[0], border - rows[0], border + rows[1], border - rows[1]};
    for (std::size_t i = 0; i < planes.size(); ++i) view.FrustumPlanes[i] = planes[i] / std::max(glm::length(Vec3(planes[i])), 1e-9f);
}

// Returns the matrix that transforms points from the world to the axes of the camera.
static Mat4 MakeWorldToCamera(const ViewPoint& view) {
    // Each row computes the distance of a point from the camera along one of the camera's axes.
    const auto rowFor = [&](Vec3 axis) { return Vec4(axis, -glm::dot(axis, view.Eye)); };
    const Mat4 rows(rowFor(view.Right), rowFor(view.Up), rowFor(view.Forward), Vec4(0, 0, 0, 1));
    return glm::transpose(rows);
}

ViewPoint Camera::MakeViewPoint() const {
    const Transform& transform = GetTransform();
    ViewPoint view;
    view.Eye = transform.Position();
    view.Right = transform.Right();
    view.Up = transform.Up();
    view.Forward = transform.Forward();
    view.ViewportSize = PixelViewport().Size();

    view.ViewProjection = Projection() * MakeWorldToCamera(view);
    SetFrustumPlanes(view);
    return view;
}

// Returns half the width and half the height of the area that the camera shows at a distance of `depth`, in world units.
static Vec2 HalfVisibleSize(const Camera& camera, float depth) {
    const float halfHeight = camera.IsOrthographic() ? camera.OrthographicSize() : depth * std::tan(glm::radians(camera.FieldOfView()) / 2);
    return {halfHeight * camera.Aspect(), halfHeight};
}

Vec3 Camera::WorldToViewport(Vec3 point) const {
    const Transform& transform = GetTransform();
    const Vec3 offset = point - transform.Position();
    const float depth = glm::dot(offset, transform.Forward());
    const float nonZeroDepth = std::abs(depth) < 1e-6f ? 1e-6f : depth;
    const Vec2 halfSize = HalfVisibleSize(*this, nonZeroDepth);
    const float x = 0.5f + 0.5f * glm::dot(offset, transform.Right()) / halfSize.x;
    const float y = 0.5f + 0.5f * glm::dot(offset, transform.Up()) / halfSize.y;
    return {x, y, depth};
}
Vec3 Camera::ViewportToWorld(Vec3 point) const {
    const Transform& transform = GetTransform();
    const Vec2 offset = (Vec2(point) * 2.0f - 1.0f) * HalfVisibleSize(*this, point.z);
    return transform.Position() + transform.Right() * offset.x + transform.Up() * offset.y + transform.Forward() * point.z;
}
Vec3 Camera::WorldToScreen(Vec3 point) const {
    const Vec3 viewportPoint = WorldToViewport(point);
    const Rect viewport = PixelViewport();
    return {viewport.Min() + Vec2(viewportPoint) * viewport.Size(), viewportPoint.z};
}
Vec3 Camera::ScreenToWorld(Vec3 point) const {
    const Rect viewport = PixelViewport();
    return ViewportToWorld({(Vec2(point) - viewport.Min()) / viewport.Size(), point.z});
}

}  // namespace Engine
