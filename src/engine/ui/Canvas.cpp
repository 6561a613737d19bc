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

Canvas& Canvas::Root() const {
    auto* root = const_cast<Canvas*>(this);
    for (Transform* ancestor = GetTransform().Parent(); ancestor; ancestor = ancestor->Parent()) {
        if (!RectTransform::From(ancestor)) continue;  // only objects with a RectTransform can have a canvas
        if (auto* canvas = ancestor->GetSceneObject().Get<Canvas>()) root = canvas;
    }
    return *root;
}

// ---- Registration

void Canvas::OnWake() { RectTransform::Require(*this, "Canvas").GetUiComponents().Canvas = this; }

void Canvas::OnEnable() {
    UpdateRegistration();
    MarkCanvasForRebuild(GetTransform());
}

void Canvas::OnDisable() {
    Unregister();
    MarkCanvasForRebuild(GetTransform());
}

void Canvas::OnDestroy() {
    RectTransform::UiComponents& components = RectTransform::Require(*this, "Canvas").GetUiComponents();
    if (components.Canvas == this) components.Canvas = nullptr;
    MarkCanvasForRebuild(GetTransform());
}

void Canvas::OnParentChanged() {
    if (IsActiveAndEnabled()) UpdateRegistration();
}

void Canvas::UpdateRegistration() {
    // Only outermost canvases are registered. They also draw the canvases nested in them.
    const bool isOutermost = &Root() == this;
    if (!isOutermost) {
        Unregister();
        return;
    }
    FitToView();
    if (_isRegistered) return;
    _isRegistered = true;
    Graphics::Add(*this);
    AddRootCanvas(*this);
}

void Canvas::Unregister() {
    if (!_isRegistered) return;
    _isRegistered = false;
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

// Returns the size of the camera's viewport on the screen, even if the camera draws to a render texture. Without a camera, returns the size
// of the screen.
Vec2 Canvas::PixelSize() const {
    const Ref<Camera>& camera = Root()._Camera;
    const Vec2 screenSize(static_cast<float>(Screen().Width), static_cast<float>(Screen().Height));
    return camera ? screenSize * camera->Viewport().Size() : screenSize;
}

float Canvas::ScaleFactor() const {
    const Vec2 pixelSize = PixelSize();
    const Vec2 referenceSize = Root()._ReferenceSize;
    return std::min(pixelSize.x / referenceSize.x, pixelSize.y / referenceSize.y);
}

int Canvas::PixelWidth() const { return Math::RoundToInt(PixelSize().x); }
int Canvas::PixelHeight() const { return Math::RoundToInt(PixelSize().y); }

Canvas::CameraView Canvas::CurrentView() const {
    CameraView view{.PixelSize = PixelSize(), .Distance = _PlaneDistance, .CameraToWorld = Mat4(1)};
    if (!_Camera) return view;
    view.HalfHeight =
        _Camera->IsOrthographic() ? _Camera->OrthographicSize() : _PlaneDistance * std::tan(glm::radians(_Camera->FieldOfView()) / 2);
    view.CameraToWorld = _Camera->GetTransform().LocalToWorld();
    return view;
}

// If the anchors are apart, SizeDelta() contains only a part of the size. So change it by the difference between the sizes.
static void SetSize(RectTransform& rectangle, Vec2 size) { rectangle.SetSizeDelta(rectangle.SizeDelta() + size - rectangle.Size()); }

void Canvas::FitToView() {
    const bool followsView = _Mode != RenderMode::World && !IsTemplate() && &Root() == this;
    if (!followsView) return;

    // While the view is unchanged, keep the transform, which other code may have moved.
    const CameraView view = CurrentView();
    if (view == _fittedView) return;
    _fittedView = view;

    RectTransform& rectangle = RectTransform::Require(*this, "Canvas");
    const Vec2 canvasSize = view.PixelSize / ScaleFactor();
    SetSize(rectangle, canvasSize);

    if (!_Camera) return;
    const float worldUnitsPerCanvasUnit = 2 * view.HalfHeight / canvasSize.y;
    PlaceInFrontOfCamera(rectangle, worldUnitsPerCanvasUnit, canvasSize);
}

// Moves the canvas to PlaneDistance() in front of the camera, and scales it so that it fills the view.
void Canvas::PlaceInFrontOfCamera(RectTransform& rectangle, float worldUnitsPerCanvasUnit, Vec2 canvasSize) const {
    const Transform& camera = _Camera->GetTransform();
    const Vec3 parentScale = rectangle.Parent() ? rectangle.Parent()->WorldScale() : Vec3(1);
    const Vec2 pivotOffset = (rectangle.Pivot() - Vec2(0.5f)) * canvasSize * worldUnitsPerCanvasUnit;  // from the center to the pivot
    rectangle.SetRotation(camera.Rotation());
    rectangle.SetLocalScale(Vec3(worldUnitsPerCanvasUnit) / parentScale);
    rectangle.SetPosition(camera.Position() + camera.Forward() * _PlaneDistance + camera.Right() * pivotOffset.x +
                          camera.Up() * pivotOffset.y);
}

static void UpdateRectsInTree(Transform& transform, bool isBelowCanvas) {
    RectTransform* rectangle = RectTransform::From(&transform);

    // In camera mode, an outermost canvas first takes the size of its view.
    const bool canBeRootCanvas = rectangle && !isBelowCanvas;
    Canvas* rootCanvas = canBeRootCanvas ? transform.GetSceneObject().Get<Canvas>() : nullptr;
    if (rootCanvas) rootCanvas->FitToView();
    if (rectangle) rectangle->UpdateRect();

    // The children come last. Their sizes may depend on this rectangle.
    const bool areChildrenBelowCanvas = isBelowCanvas || rootCanvas != nullptr;
    for (Transform& child : transform.Children()) UpdateRectsInTree(child, areChildrenBelowCanvas);
}

void UpdateRectsBeforeWake(SceneObject& root) {
    const bool isBelowCanvas = false;
    UpdateRectsInTree(root.GetTransform(), isBelowCanvas);
}

// ---- Drawing

int Canvas::Layer() const { return GetSceneObject().Layer(); }

// Returns true if a rebuild has been requested since the last call. A request during the rebuild counts for the next call.
static bool ConsumeRebuildRequest(Canvas& canvas) {
    return std::exchange(RectTransform::Require(canvas, "Canvas").GetUiComponents().CanvasNeedsRebuild, false);
}

void Canvas::Prepare(const Camera&) {
    FitToView();
    LayOutMarkedGroups();

    // Canvases with moved objects have to be rebuilt. This canvas may be one of them, so mark them before the next check.
    for (Transform* moved : ConsumeMovedTransforms(PoseWatcher::Canvas)) MarkCanvasForRebuild(*moved);

    if (ConsumeRebuildRequest(*this)) _batcher->Rebuild(*this);
    UpdateGlyphAtlas();  // uploads the glyphs that were added during the rebuild
}

void Canvas::AddToDrawList(const Camera& camera, DrawList& drawList) {
    const bool isVisibleToCamera = _Mode == RenderMode::World || _Camera.Get() == &camera;
    if (!isVisibleToCamera) return;
    const float depth = drawList.View().Depth(GetTransform().Position());
    _batcher->AddToDrawList(GetTransform().LocalToWorld(), depth, drawList);
}

// ---- CanvasGroup

void CanvasGroup::Describe(TypeBuilder<CanvasGroup>& type) {
    type.Base<Component>()
        .Field<&CanvasGroup::_Alpha>("_Alpha")
        .Field<&CanvasGroup::_Interactable>("_Interactable")
        .Field<&CanvasGroup::_BlocksRaycasts>("_BlocksRaycasts");
}

void CanvasGroup::OnEnable() {
    RectTransform::Require(*this, "CanvasGroup").GetUiComponents().CanvasGroup = this;
    MarkCanvasForRebuild(GetTransform());
}

void CanvasGroup::OnDisable() {
    RectTransform::UiComponents& components = RectTransform::Require(*this, "CanvasGroup").GetUiComponents();
    if (components.CanvasGroup == this) components.CanvasGroup = nullptr;
    MarkCanvasForRebuild(GetTransform());
}

void CanvasGroup::SetAlpha(float alpha) {
    if (alpha == _Alpha) return;
    _Alpha = alpha;
    MarkCanvasForRebuild(GetTransform());
}

}  // namespace Engine
