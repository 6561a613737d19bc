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

struct Search {
    const Canvas& Root;
    Ref<Camera> Eye;
    Vec2 Screen;
    std::vector<GraphicHit>& Into;

    bool IsOver(const RectTransform& rectangle, const Rect& area) const {
        Vec2 point{0};
        return rectangle.ScreenToLocal(Screen, Eye, point) && area.Contains(point);
    }

    // Against the order of drawing: the last child lies on top, the object itself below all of them.
    void Visit(Transform& object, PointerRaycaster* raycaster, int layer) {
        const SceneObject& owner = object.GetSceneObject();
        RectTransform* rectangle = RectTransform::From(&object);
        bool isBelowVisible = true;
        if (auto* own = owner.Get<PointerRaycaster>()) raycaster = own;
        if (const auto* group = owner.Get<CanvasGroup>(); group && group->IsEnabled() && !group->BlocksRaycasts()) return;
        if (rectangle) {
            const RectTransform::UiParts& parts = rectangle->Parts();
            if (parts.Canvas && parts.Canvas != &Root) {
                if (!parts.Canvas->IsEnabled()) return;
                layer = parts.Canvas->SortingLayer();
            }
            isBelowVisible = !parts.Mask || IsOver(*rectangle, parts.Mask->VisibleRect());
        }
        for (int i = isBelowVisible ? object.ChildCount() - 1 : -1; i >= 0; --i)
            if (object.Child(i).GetSceneObject().IsActive()) Visit(object.Child(i), raycaster, layer);
        if (!rectangle || !raycaster || !raycaster->IsEnabled()) return;
        for (Graphic* graphic = rectangle->Parts().FirstGraphic; graphic; graphic = graphic->NextOnObject())
            if (graphic->RaycastTarget() && IsOver(*rectangle, rectangle->LocalRect())) Into.push_back({graphic, raycaster, layer});
    }
};

}  // namespace

void AddRootCanvas(Canvas& canvas) { RootCanvases().push_back(&canvas); }
void RemoveRootCanvas(Canvas& canvas) { std::erase(RootCanvases(), &canvas); }
void FitCanvases() {
    for (Canvas* canvas : RootCanvases()) canvas->Fit();
    LayOutMarked();
}

void HitCanvas(Canvas& root, Vec2 screen, std::vector<GraphicHit>& into) {
    const Ref<Camera> eye = CameraOf(root);
    if (!eye || !root.IsActiveAndEnabled()) return;
    const std::size_t first = into.size();
    Search search{root, eye, screen, into};
    search.Visit(root.GetTransform(), nullptr, root.SortingLayer());
    std::stable_sort(into.begin() + static_cast<std::ptrdiff_t>(first), into.end(),
                     [](const GraphicHit& a, const GraphicHit& b) { return a.SortingLayer > b.SortingLayer; });
}

void HitAll(Vec2 screen, std::vector<GraphicHit>& into) {
    struct Found {
        std::ptrdiff_t Camera;  // in drawing order
        float Depth;
        GraphicHit Hit;
    };
    std::vector<Found> all;
    std::vector<GraphicHit> hits;
    const std::vector<Canvas*>& canvases = RootCanvases();
    for (auto canvas = canvases.rbegin(); canvas != canvases.rend(); ++canvas) {
        hits.clear();
        HitCanvas(**canvas, screen, hits);
        if (hits.empty()) continue;
        const Ref<Camera> eye = CameraOf(**canvas);
        const std::vector<Ref<Camera>>& cameras = Camera::All();
        const std::ptrdiff_t order = std::find(cameras.begin(), cameras.end(), eye) - cameras.begin();
        const float depth = eye->WorldToScreen((*canvas)->GetTransform().Position()).z;
        for (const GraphicHit& hit : hits) all.push_back({order, depth, hit});
    }
    std::stable_sort(all.begin(), all.end(), [](const Found& a, const Found& b) {
        if (a.Camera != b.Camera) return a.Camera > b.Camera;
        if (a.Hit.SortingLayer != b.Hit.SortingLayer) return a.Hit.SortingLayer > b.Hit.SortingLayer;
        return a.Depth < b.Depth;
    });
    for (const Found& found : all) into.push_back(found.Hit);
}

void PointerRaycaster::Describe(TypeBuilder<PointerRaycaster>& type) { type.Base<Component>(); }

void PointerRaycaster::HitTest(const PointerEvent& event, std::vector<PointerHit>& out) {
    Canvas* canvas = GetSceneObject().GetAbove<Canvas>(true);
    if (!canvas) return;
    std::vector<GraphicHit> hits;
    HitCanvas(canvas->Root(), event.Position, hits);
    for (const GraphicHit& hit : hits)
        if (hit.Raycaster == this) out.push_back({&hit.Graphic->GetSceneObject()});
}

}  // namespace Engine
