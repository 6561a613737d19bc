#include "engine/ui/HitTest.h"
#include "engine/ui/Layout.h"

#include <algorithm>

#include "engine/core/ProcessState.h"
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
    static constinit ProcessState<std::vector<Canvas*>> canvases;
    return *canvases;
}

Ref<Camera> CameraOf(const Canvas& canvas) {
    if (canvas.WorldCamera() || canvas.Mode() != Canvas::RenderMode::World) return canvas.WorldCamera();
    return Camera::Main();
}

struct CanvasSearch {
    const Canvas& Root;
    Ref<Camera> ViewCamera;
    Vec2 ScreenPoint;
    std::vector<GraphicHit>& Hits;

    bool IsOver(const RectTransform& rectangle, const Rect& area) const {
        Vec2 point{0};
        return rectangle.ScreenToLocal(ScreenPoint, ViewCamera, point) && area.Contains(point);
    }

    // Visits objects in reverse drawing order: the last child is in front, the object itself behind all its children.
    void Visit(Transform& object, PointerRaycaster* raycaster, int layer) {
        const SceneObject& owner = object.GetSceneObject();
        if (auto* ownRaycaster = owner.Get<PointerRaycaster>()) raycaster = ownRaycaster;
        if (const auto* group = owner.Get<CanvasGroup>(); group && group->IsEnabled() && !group->BlocksRaycasts()) return;

        RectTransform* rectangle = RectTransform::From(&object);
        bool areChildrenVisible = true;
        if (rectangle) {
            const RectTransform::UiParts& parts = rectangle->Parts();
            if (parts.Canvas && parts.Canvas != &Root) {
                if (!parts.Canvas->IsEnabled()) return;
                layer = parts.Canvas->SortingLayer();
            }
            areChildrenVisible = !parts.Mask || IsOver(*rectangle, parts.Mask->VisibleRect());
        }
        if (areChildrenVisible)
            for (int i = object.ChildCount() - 1; i >= 0; --i)
                if (object.Child(i).GetSceneObject().IsActive()) Visit(object.Child(i), raycaster, layer);

        if (!rectangle || !raycaster || !raycaster->IsEnabled()) return;
        for (Graphic* graphic = rectangle->Parts().FirstGraphic; graphic; graphic = graphic->NextOnObject())
            if (graphic->IsRaycastTarget() && IsOver(*rectangle, rectangle->LocalRect())) Hits.push_back({graphic, raycaster, layer});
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
    const std::size_t first = hits.size();
    CanvasSearch search{root, camera, screenPoint, hits};
    search.Visit(root.GetTransform(), nullptr, root.SortingLayer());
    std::stable_sort(hits.begin() + static_cast<std::ptrdiff_t>(first), hits.end(),
                     [](const GraphicHit& a, const GraphicHit& b) { return a.SortingLayer > b.SortingLayer; });
}

void HitTestAllCanvases(Vec2 screenPoint, std::vector<GraphicHit>& hits) {
    struct Candidate {
        std::ptrdiff_t CameraIndex;  // in drawing order
        float CanvasDepth;
        GraphicHit Hit;
    };
    std::vector<Candidate> candidates;
    std::vector<GraphicHit> canvasHits;
    const std::vector<Canvas*>& canvases = RootCanvases();
    for (auto canvas = canvases.rbegin(); canvas != canvases.rend(); ++canvas) {
        canvasHits.clear();
        HitTestCanvas(**canvas, screenPoint, canvasHits);
        if (canvasHits.empty()) continue;
        const Ref<Camera> camera = CameraOf(**canvas);
        const std::vector<Ref<Camera>>& cameras = Camera::All();
        const std::ptrdiff_t cameraIndex = std::find(cameras.begin(), cameras.end(), camera) - cameras.begin();
        const float depth = camera->WorldToScreen((*canvas)->GetTransform().Position()).z;
        for (const GraphicHit& hit : canvasHits) candidates.push_back({cameraIndex, depth, hit});
    }
    std::stable_sort(candidates.begin(), candidates.end(), [](const Candidate& a, const Candidate& b) {
        if (a.CameraIndex != b.CameraIndex) return a.CameraIndex > b.CameraIndex;
        if (a.Hit.SortingLayer != b.Hit.SortingLayer) return a.Hit.SortingLayer > b.Hit.SortingLayer;
        return a.CanvasDepth < b.CanvasDepth;
    });
    for (const Candidate& candidate : candidates) hits.push_back(candidate.Hit);
}

void PointerRaycaster::Describe(TypeBuilder<PointerRaycaster>& type) { type.Base<Component>(); }

void PointerRaycaster::HitTest(const PointerEvent& event, std::vector<PointerHit>& hits) {
    Canvas* canvas = GetSceneObject().FindUpwards<Canvas>(true);
    if (!canvas) return;
    std::vector<GraphicHit> graphicHits;
    HitTestCanvas(canvas->Root(), event.Position, graphicHits);
    for (const GraphicHit& hit : graphicHits)
        if (hit.Raycaster == this) hits.push_back({&hit.Graphic->GetSceneObject()});
}

}  // namespace Engine
