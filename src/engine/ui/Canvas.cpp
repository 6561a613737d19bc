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
#include "engine/ui/CanvasMaterial.h"
#include "engine/ui/CanvasPicture.h"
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

Canvas::Canvas() : _picture(std::make_unique<CanvasPicture>()) {}
Canvas::~Canvas() = default;

Canvas& Canvas::Root() {
    Canvas* root = this;
    for (Transform* above = GetTransform().Parent(); above; above = above->Parent())
        if (RectTransform::From(above))
            if (auto* canvas = above->GetSceneObject().Get<Canvas>()) root = canvas;
    return *root;
}

// ---- Life

void Canvas::OnWake() { RectTransform::Of(*this, "Canvas").Parts().Canvas = this; }

void Canvas::OnEnable() {
    JoinDrawing();
    MarkCanvas(GetTransform());
}

void Canvas::OnDisable() {
    LeaveDrawing();
    MarkCanvas(GetTransform());
}

void Canvas::OnDestroy() {
    RectTransform::UiParts& parts = RectTransform::Of(*this, "Canvas").Parts();
    if (parts.Canvas == this) parts.Canvas = nullptr;
    MarkCanvas(GetTransform());
}

void Canvas::OnParentChanged() {
    if (IsActiveAndEnabled()) JoinDrawing();
}

// Only top-most canvases are known to cameras and pointer; the others are part of their pictures.
void Canvas::JoinDrawing() {
    if (&Root() != this) return LeaveDrawing();
    Fit();
    if (std::exchange(_isRoot, true)) return;
    Graphics::Add(*this);
    AddRootCanvas(*this);
}

void Canvas::LeaveDrawing() {
    if (!std::exchange(_isRoot, false)) return;
    Graphics::Remove(*this);
    RemoveRootCanvas(*this);
}

// ---- Size and place

void Canvas::SetMode(RenderMode mode) {
    _Mode = mode;
    _fitting = {};
    Fit();
}

void Canvas::SetWorldCamera(Ref<Camera> camera) {
    _Camera = camera;
    Fit();
}

void Canvas::SetSortingLayer(int layer) {
    if (layer == _SortingLayer) return;
    _SortingLayer = layer;
    MarkCanvas(GetTransform());
}

// Of the screen, also while the camera draws into a texture: a small picture shows the same layout.
Vec2 Canvas::Pixels() const {
    const Ref<Camera>& camera = const_cast<Canvas*>(this)->Root()._Camera;
    const Vec2 screen(static_cast<float>(Screen().Width), static_cast<float>(Screen().Height));
    return camera ? screen * camera->View().Size() : screen;
}

float Canvas::ScaleFactor() const {
    const Vec2 pixels = Pixels(), reference = const_cast<Canvas*>(this)->Root()._ReferenceSize;
    return std::min(pixels.x / reference.x, pixels.y / reference.y);
}

int Canvas::PixelWidth() const { return Math::RoundToInt(Pixels().x); }
int Canvas::PixelHeight() const { return Math::RoundToInt(Pixels().y); }

void Canvas::Fit() {
    if (_Mode == RenderMode::World || IsTemplate() || &Root() != this) return;
    Fitting now{Pixels(), _PlaneDistance, 0, Mat4(1)};
    if (_Camera) {
        now.HalfHeight =
            _Camera->IsOrthographic() ? _Camera->OrthographicSize() : _PlaneDistance * std::tan(glm::radians(_Camera->FieldOfView()) / 2);
        now.Eye = _Camera->GetTransform().LocalToWorld();
    }
    if (now == _fitting) return;  // so a shaken canvas keeps its shaking
    _fitting = now;

    RectTransform& rectangle = RectTransform::Of(*this, "Canvas");
    const Vec2 size = now.Pixels / ScaleFactor();
    rectangle.SetSizeDelta(rectangle.SizeDelta() + size - rectangle.Size());
    if (!_Camera) return;

    const Transform& eye = _Camera->GetTransform();
    const float scale = 2 * now.HalfHeight / size.y;
    const Vec2 offset = (rectangle.Pivot() - Vec2(0.5f)) * size * scale;
    rectangle.SetRotation(eye.Rotation());
    rectangle.SetLocalScale(Vec3(scale) / (rectangle.Parent() ? rectangle.Parent()->WorldScale() : Vec3(1)));
    rectangle.SetPosition(eye.Position() + eye.Forward() * _PlaneDistance + eye.Right() * offset.x + eye.Up() * offset.y);
}

void FitBeforeWake(SceneObject& root) {
    struct Visit {
        void operator()(Transform& object, bool isBelowCanvas) const {
            if (RectTransform* rectangle = RectTransform::From(&object)) {
                Canvas* canvas = isBelowCanvas ? nullptr : object.GetSceneObject().Get<Canvas>();
                if (canvas) canvas->Fit();
                isBelowCanvas |= canvas != nullptr;
                rectangle->Fit();
            }
            for (int i = 0; i < object.ChildCount(); ++i) (*this)(object.Child(i), isBelowCanvas);
        }
    };
    Visit()(root.GetTransform(), false);
}

// ---- Drawing

int Canvas::Layer() const { return GetSceneObject().Layer(); }

void Canvas::Prepare(const Camera&) {
    Fit();
    LayOutMarked();
    for (Transform* moved : TakeMoved(PoseWatch::Canvas)) MarkCanvas(*moved);
    if (std::exchange(RectTransform::Of(*this, "Canvas").Parts().IsPictureMarked, false)) _picture->Walk(*this);
    RefreshGlyphPage();
}

void Canvas::Collect(const Camera& camera, DrawList& into) {
    if (_Mode != RenderMode::World && _Camera.Get() != &camera) return;
    _picture->Collect(GetTransform().LocalToWorld(), into.View().Depth(GetTransform().Position()), into);
}

// ---- CanvasGroup

void CanvasGroup::Describe(TypeBuilder<CanvasGroup>& type) {
    type.Base<Component>()
        .Field<&CanvasGroup::_Alpha>("_Alpha")
        .Field<&CanvasGroup::_Interactable>("_Interactable")
        .Field<&CanvasGroup::_BlocksRaycasts>("_BlocksRaycasts");
}

void CanvasGroup::OnEnable() {
    RectTransform::Of(*this, "CanvasGroup").Parts().Group = this;
    MarkCanvas(GetTransform());
}

void CanvasGroup::OnDisable() {
    RectTransform::UiParts& parts = RectTransform::Of(*this, "CanvasGroup").Parts();
    if (parts.Group == this) parts.Group = nullptr;
    MarkCanvas(GetTransform());
}

void CanvasGroup::SetAlpha(float alpha) {
    if (alpha == _Alpha) return;
    _Alpha = alpha;
    MarkCanvas(GetTransform());
}

}  // namespace Engine
