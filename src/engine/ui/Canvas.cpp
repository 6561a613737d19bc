#include "engine/ui/Canvas.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/core/Math.h"
#include "engine/core/TypeBuilder.h"
#include "engine/platform/Device.h"
#include "engine/render/Camera.h"
#include "engine/render/Graphics.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/CanvasBatcher.h"
#include "engine/ui/CanvasMaterial.h"
#include "engine/ui/HitTest.h"
#include "engine/ui/Layout.h"

namespace Engine {

void Canvas::Describe(TypeBuilder<Canvas>& type) {
    type.Base<Component>()
        .Field<&Canvas::_Mode>("_Mode")
        .Field<&Canvas::_Camera>("_Camera")
        .Field<&Canvas::_PlaneDistance>("_PlaneDistance")
        .Field<&Canvas::_SortingLayer>("_SortingLayer")
        .Field<&Canvas::_ReferenceSize>("_ReferenceSize");
}

Canvas::Canvas() : _batcher(std::make_unique<CanvasBatcher>()) {}
Canvas::~Canvas() = default;

Canvas& Canvas::Root() {
    Canvas* root = this;
    for (Transform* above = GetTransform().Parent(); above; above = above->Parent())
        if (RectTransform::From(above))
            if (auto* canvas = above->GetSceneObject().Get<Canvas>()) root = canvas;
    return *root;
}

// ---- Registration

void Canvas::OnWake() { RectTransform::Require(*this, "Canvas").Parts().Canvas = this; }

void Canvas::OnEnable() {
    UpdateRegistration();
    MarkCanvasForRebuild(GetTransform());
}

void Canvas::OnDisable() {
    Unregister();
    MarkCanvasForRebuild(GetTransform());
}

void Canvas::OnDestroy() {
    RectTransform::UiParts& parts = RectTransform::Require(*this, "Canvas").Parts();
    if (parts.Canvas == this) parts.Canvas = nullptr;
    MarkCanvasForRebuild(GetTransform());
}

void Canvas::OnParentChanged() {
    if (IsActiveAndEnabled()) UpdateRegistration();
}

// Only top-most canvases are registered for drawing and for the pointer. They draw the canvases below them.
void Canvas::UpdateRegistration() {
    if (&Root() != this) return Unregister();
    FitToView();
    if (std::exchange(_isRoot, true)) return;
    Graphics::Add(*this);
    AddRootCanvas(*this);
}

void Canvas::Unregister() {
    if (!std::exchange(_isRoot, false)) return;
    Graphics::Remove(*this);
    RemoveRootCanvas(*this);
}

// ---- Size and position

void Canvas::SetMode(RenderMode mode) {
    _Mode = mode;
    _fittedView = {};
    FitToView();
}

void Canvas::SetWorldCamera(Ref<Camera> camera) {
    _Camera = camera;
    FitToView();
}

void Canvas::SetSortingLayer(int layer) {
    if (layer == _SortingLayer) return;
    _SortingLayer = layer;
    MarkCanvasForRebuild(GetTransform());
}

// The canvas's size on the screen. It does not depend on the camera's target, so that a small render texture shows the same layout.
Vec2 Canvas::PixelSize() const {
    const Ref<Camera>& camera = const_cast<Canvas*>(this)->Root()._Camera;
    const Vec2 screen(static_cast<float>(Screen().Width), static_cast<float>(Screen().Height));
    return camera ? screen * camera->Viewport().Size() : screen;
}

float Canvas::ScaleFactor() const {
    const Vec2 pixels = PixelSize(), reference = const_cast<Canvas*>(this)->Root()._ReferenceSize;
    return std::min(pixels.x / reference.x, pixels.y / reference.y);
}

int Canvas::PixelWidth() const { return Math::RoundToInt(PixelSize().x); }
int Canvas::PixelHeight() const { return Math::RoundToInt(PixelSize().y); }

void Canvas::FitToView() {
    if (_Mode == RenderMode::World || IsTemplate() || &Root() != this) return;
    CameraView view{.PixelSize = PixelSize(), .Distance = _PlaneDistance, .CameraToWorld = Mat4(1)};
    if (_Camera) {
        view.HalfHeight =
            _Camera->IsOrthographic() ? _Camera->OrthographicSize() : _PlaneDistance * std::tan(glm::radians(_Camera->FieldOfView()) / 2);
        view.CameraToWorld = _Camera->GetTransform().LocalToWorld();
    }
    if (view == _fittedView) return;  // setting the same position again would undo a shake of the canvas
    _fittedView = view;

    RectTransform& rectangle = RectTransform::Require(*this, "Canvas");
    const Vec2 size = view.PixelSize / ScaleFactor();
    rectangle.SetSizeDelta(rectangle.SizeDelta() + size - rectangle.Size());
    if (!_Camera) return;

    const Transform& camera = _Camera->GetTransform();
    const float scale = 2 * view.HalfHeight / size.y;
    const Vec2 offset = (rectangle.Pivot() - Vec2(0.5f)) * size * scale;
    rectangle.SetRotation(camera.Rotation());
    rectangle.SetLocalScale(Vec3(scale) / (rectangle.Parent() ? rectangle.Parent()->WorldScale() : Vec3(1)));
    rectangle.SetPosition(camera.Position() + camera.Forward() * _PlaneDistance + camera.Right() * offset.x + camera.Up() * offset.y);
}

static void FitTree(Transform& object, bool isBelowCanvas) {
    if (RectTransform* rectangle = RectTransform::From(&object)) {
        Canvas* rootCanvas = isBelowCanvas ? nullptr : object.GetSceneObject().Get<Canvas>();
        if (rootCanvas) {
            rootCanvas->FitToView();
            isBelowCanvas = true;
        }
        rectangle->UpdateRect();
    }
    for (Transform& child : object.Children()) FitTree(child, isBelowCanvas);
}

void FitBeforeWake(SceneObject& root) {
    const bool isBelowCanvas = false;
    FitTree(root.GetTransform(), isBelowCanvas);
}

// ---- Drawing

int Canvas::Layer() const { return GetSceneObject().Layer(); }

void Canvas::Prepare(const Camera&) {
    FitToView();
    LayOutMarkedGroups();
    for (Transform* moved : ConsumeMovedTransforms(PoseWatch::Canvas)) MarkCanvasForRebuild(*moved);
    if (std::exchange(RectTransform::Require(*this, "Canvas").Parts().CanvasNeedsRebuild, false)) _batcher->Rebuild(*this);
    UpdateGlyphAtlas();
}

void Canvas::Collect(const Camera& camera, DrawList& drawList) {
    if (_Mode != RenderMode::World && _Camera.Get() != &camera) return;
    _batcher->Collect(GetTransform().LocalToWorld(), drawList.View().Depth(GetTransform().Position()), drawList);
}

// ---- CanvasGroup

void CanvasGroup::Describe(TypeBuilder<CanvasGroup>& type) {
    type.Base<Component>()
        .Field<&CanvasGroup::_Alpha>("_Alpha")
        .Field<&CanvasGroup::_Interactable>("_Interactable")
        .Field<&CanvasGroup::_BlocksRaycasts>("_BlocksRaycasts");
}

void CanvasGroup::OnEnable() {
    RectTransform::Require(*this, "CanvasGroup").Parts().Group = this;
    MarkCanvasForRebuild(GetTransform());
}

void CanvasGroup::OnDisable() {
    RectTransform::UiParts& parts = RectTransform::Require(*this, "CanvasGroup").Parts();
    if (parts.Group == this) parts.Group = nullptr;
    MarkCanvasForRebuild(GetTransform());
}

void CanvasGroup::SetAlpha(float alpha) {
    if (alpha == _Alpha) return;
    _Alpha = alpha;
    MarkCanvasForRebuild(GetTransform());
}

}  // namespace Engine
