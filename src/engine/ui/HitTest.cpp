#include "engine/ui/HitTest.h"
#include "engine/ui/Layout.h"

#include <algorithm>

#include "engine/core/Resettable.h"
#include "engine/core/TypeBuilder.h"
#include "engine/render/Camera.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Pointer.h"
#include "engine/ui/RectMask.h"

namespace Engine {
namespace {

std::vector<Canvas*>& RootCanvases() {
    static constinit Resettable<std::vector<Canvas*>> canvases;
    return *canvases;
}

// For a canvas in world mode without a camera of its own, returns the main camera.
Ref<Camera> CameraOf(const Canvas& canvas) {
    const bool usesMainCamera = !canvas.WorldCamera() && canvas.Mode() == Canvas::RenderMode::World;
    return usesMainCamera ? Camera::Main() : canvas.WorldCamera();
}

bool IsIgnoredByPointer(const SceneObject& object) {
    const auto* group = object.Get<CanvasGroup>();
    return group && group->IsEnabled() && !group->BlocksRaycasts();
}

// Collects the graphics of a canvas that the pointer hits at a screen point.
struct CanvasSearch {
    const Canvas& Root;
    Ref<Camera> ViewCamera;
    Vec2 ScreenPoint;
    std::vector<GraphicHit>& Hits;

    bool IsPointIn(const Rect& localArea, const RectTransform& rectangle) const {
        Vec2 localPoint{0};
        return rectangle.ScreenToLocal(ScreenPoint, ViewCamera, localPoint) && localArea.Contains(localPoint);
    }

    // Adds the hits on the object and its descendants, front-most object first: the object itself is behind all its children.
    // `sortingLayer` and `raycaster` are those of the parent. The object may have its own.
    void AddHits(Transform& object, int sortingLayer, PointerRaycaster* raycaster = nullptr) {
        const SceneObject& sceneObject = object.GetSceneObject();
        if (auto* ownRaycaster = sceneObject.Get<PointerRaycaster>()) raycaster = ownRaycaster;
        if (IsIgnoredByPointer(sceneObject)) return;

        RectTransform* rectangle = RectTransform::From(&object);
        if (!rectangle) {
            AddHitsOnChildren(object, sortingLayer, raycaster);
            return;
        }

        const RectTransform::UiComponents& components = rectangle->GetUiComponents();
        const bool isNestedCanvas = components.Canvas && components.Canvas != &Root;
        if (isNestedCanvas) {
            if (!components.Canvas->IsEnabled()) return;
            sortingLayer = components.Canvas->SortingLayer();
        }
        const bool areChildrenVisible = !components.RectMask || IsPointIn(components.RectMask->VisibleRect(), *rectangle);
        if (areChildrenVisible) AddHitsOnChildren(object, sortingLayer, raycaster);
        AddHitsOnGraphics(*rectangle, sortingLayer, raycaster);
    }

    void AddHitsOnChildren(Transform& object, int sortingLayer, PointerRaycaster* raycaster) {
        for (int i = object.ChildCount() - 1; i >= 0; --i) {  // the last child is in front
            Transform& child = object.Child(i);
            if (child.GetSceneObject().IsActive()) AddHits(child, sortingLayer, raycaster);
        }
    }

    void AddHitsOnGraphics(RectTransform& rectangle, int sortingLayer, PointerRaycaster* raycaster) {
        const bool canBeHit = raycaster && raycaster->IsEnabled();
        if (!canBeHit) return;
        for (Graphic* graphic = rectangle.GetUiComponents().FirstGraphic; graphic; graphic = graphic->NextOnObject()) {
            const bool isHit = graphic->IsRaycastTarget() && IsPointIn(rectangle.LocalRect(), rectangle);
            if (isHit) Hits.push_back({graphic, raycaster, sortingLayer});
        }
    }
};

}  // namespace

void AddRootCanvas(Canvas& canvas) { RootCanvases().push_back(&canvas); }
void RemoveRootCanvas(Canvas& canvas) { std::erase(RootCanvases(), &canvas); }
void UpdateCanvasLayout() {
    for (Canvas* canvas : RootCanvases()) canvas->FitToView();
    LayOutMarkedGroups();
}

void HitTestCanvas(Canvas& root, Vec2 screenPoint, std::vector<GraphicHit>& hits) {
    const Ref<Camera> camera = CameraOf(root);
    if (!camera || !root.IsActiveAndEnabled()) return;

    const auto previousHitCount = static_cast<std::ptrdiff_t>(hits.size());
    CanvasSearch search{root, camera, screenPoint, hits};
    search.AddHits(root.GetTransform(), root.SortingLayer());

    // A higher sorting layer is in front. Within a layer, keep the order, which is already front to back.
    std::stable_sort(hits.begin() + previousHitCount, hits.end(),
                     [](const GraphicHit& a, const GraphicHit& b) { return a.SortingLayer > b.SortingLayer; });
}

namespace {

struct Candidate {
    std::ptrdiff_t CameraIndex;  // in drawing order
    float CanvasDepth;           // distance of the canvas from the camera
    GraphicHit Hit;
};

// Cameras that draw later are in front, then higher sorting layers, then canvases nearer to the camera.
bool IsInFrontOf(const Candidate& a, const Candidate& b) {
    if (a.CameraIndex != b.CameraIndex) return a.CameraIndex > b.CameraIndex;
    if (a.Hit.SortingLayer != b.Hit.SortingLayer) return a.Hit.SortingLayer > b.Hit.SortingLayer;
    return a.CanvasDepth < b.CanvasDepth;
}

std::ptrdiff_t IndexOf(const Ref<Camera>& camera, const std::vector<Ref<Camera>>& cameras) {
    return std::ranges::find(cameras, camera) - cameras.begin();
}

// Returns the hits of all canvases, beginning with the canvas that was registered last. HitTestAllCanvases() keeps this order for hits that
// are equally far in front.
std::vector<Candidate> CollectCandidates(Vec2 screenPoint) {
    std::vector<Candidate> candidates;
    std::vector<GraphicHit> canvasHits;
    const std::vector<Ref<Camera>>& cameras = Camera::All();  // in drawing order
    const std::vector<Canvas*>& canvases = RootCanvases();
    for (auto item = canvases.rbegin(); item != canvases.rend(); ++item) {
        Canvas& canvas = **item;
        canvasHits.clear();
        HitTestCanvas(canvas, screenPoint, canvasHits);
        if (canvasHits.empty()) continue;

        const Ref<Camera> camera = CameraOf(canvas);
        const std::ptrdiff_t cameraIndex = IndexOf(camera, cameras);
        const float canvasDepth = camera->WorldToScreen(canvas.GetTransform().Position()).z;
        for (const GraphicHit& hit : canvasHits) candidates.push_back({cameraIndex, canvasDepth, hit});
    }
    return candidates;
}

}  // namespace

void HitTestAllCanvases(Vec2 screenPoint, std::vector<GraphicHit>& hits) {
    std::vector<Candidate> candidates = CollectCandidates(screenPoint);

    // Sort from front to back. Among equal candidates, the canvas that was registered last is in front.
    std::stable_sort(candidates.begin(), candidates.end(), IsInFrontOf);
    for (const Candidate& candidate : candidates) hits.push_back(candidate.Hit);
}

void PointerRaycaster::Describe(TypeBuilder<PointerRaycaster>& type) { type.Base<Component>(); }

void PointerRaycaster::HitTest(const PointerEvent& event, std::vector<PointerHit>& hits) {
    const bool inactiveToo = true;
    const Canvas* canvas = GetSceneObject().FindUpwards<Canvas>(inactiveToo);
    if (!canvas) return;
    std::vector<GraphicHit> graphicHits;
    HitTestCanvas(canvas->Root(), event.Position, graphicHits);
    for (const GraphicHit& hit : graphicHits)
        if (hit.Raycaster == this) hits.push_back({&hit.Graphic->GetSceneObject()});
}

}  // namespace Engine
