#include "engine/ui/HitTest.h"
#include "engine/ui/Layout.h"

#include <algorithm>
#include <ranges>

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

    // Visits objects front to back: the last child is in front, the object itself behind all its children. `raycaster` and `sortingLayer`
    // are those of the parent. The object may have its own.
    void Visit(Transform& object, PointerRaycaster* raycaster, int sortingLayer) {
        const SceneObject& sceneObject = object.GetSceneObject();
        if (auto* ownRaycaster = sceneObject.Get<PointerRaycaster>()) raycaster = ownRaycaster;
        const auto* group = sceneObject.Get<CanvasGroup>();
        const bool isIgnoredByPointer = group && group->IsEnabled() && !group->BlocksRaycasts();
        if (isIgnoredByPointer) return;

        RectTransform* rectangle = RectTransform::From(&object);
        bool areChildrenVisible = true;
        if (rectangle) {
            const RectTransform::UiComponents& components = rectangle->GetUiComponents();
            const bool isNestedCanvas = components.Canvas && components.Canvas != &Root;
            if (isNestedCanvas) {
                if (!components.Canvas->IsEnabled()) return;
                sortingLayer = components.Canvas->SortingLayer();
            }
            areChildrenVisible = !components.RectMask || IsPointIn(components.RectMask->VisibleRect(), *rectangle);
        }

        if (areChildrenVisible) {
            for (int i = object.ChildCount() - 1; i >= 0; --i) {
                Transform& child = object.Child(i);
                if (child.GetSceneObject().IsActive()) Visit(child, raycaster, sortingLayer);
            }
        }

        const bool canBeHit = rectangle && raycaster && raycaster->IsEnabled();
        if (!canBeHit) return;
        for (Graphic* graphic = rectangle->GetUiComponents().FirstGraphic; graphic; graphic = graphic->NextOnObject()) {
            const bool isHit = graphic->IsRaycastTarget() && IsPointIn(rectangle->LocalRect(), *rectangle);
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
    PointerRaycaster* const parentRaycaster = nullptr;
    CanvasSearch search{root, camera, screenPoint, hits};
    search.Visit(root.GetTransform(), parentRaycaster, root.SortingLayer());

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

// Returns the hits of all canvases, beginning with the canvas that was registered last. HitTestAllCanvases() keeps this order for hits that
// are equally far in front.
std::vector<Candidate> CollectCandidates(Vec2 screenPoint) {
    std::vector<Candidate> candidates;
    std::vector<GraphicHit> canvasHits;
    const std::vector<Ref<Camera>>& cameras = Camera::All();
    for (Canvas* canvas : std::views::reverse(RootCanvases())) {
        canvasHits.clear();
        HitTestCanvas(*canvas, screenPoint, canvasHits);
        if (canvasHits.empty()) continue;

        const Ref<Camera> camera = CameraOf(*canvas);
        const std::ptrdiff_t cameraIndex = std::find(cameras.begin(), cameras.end(), camera) - cameras.begin();
        const float depth = camera->WorldToScreen(canvas->GetTransform().Position()).z;
        for (const GraphicHit& hit : canvasHits) candidates.push_back({cameraIndex, depth, hit});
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
