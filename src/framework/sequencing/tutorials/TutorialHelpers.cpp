#include "framework/sequencing/tutorials/TutorialHelpers.h"

#include <algorithm>

#include "engine/core/Error.h"
#include "engine/core/Math.h"
#include "engine/motion/Animator.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Localization.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "framework/sequencing/tutorials/TutorialStep.h"

using namespace Engine;

namespace Orvik::Tutorials {

void TutorialBubbleController::Describe(TypeBuilder<TutorialBubbleController>& type) {
    type.Base<Component>()
        .Field<&TutorialBubbleController::_bubbleAnimator>("_bubbleAnimator")
        .Field<&TutorialBubbleController::BubbleLocalize>("BubbleLocalize")
        .Callable<&TutorialBubbleController::UpdateBubbleText>("UpdateBubbleText");
}
void TutorialBubbleController::ShowBubble(const ATutorialStep& step) {
    _nextTerm = step.GetBubbleTerm();
    if (!_bubbleAnimator) return;
    _bubbleAnimator->SetBool("Shown", true);
    _bubbleAnimator->SetTrigger("Update");
}
void TutorialBubbleController::HideBubble() {
    if (_bubbleAnimator) _bubbleAnimator->SetBool("Shown", false);
}
void TutorialBubbleController::UpdateBubbleText() {
    if (BubbleLocalize) BubbleLocalize->SetTerm(_nextTerm);
}

void TutorialDragHelper::Describe(TypeBuilder<TutorialDragHelper>& type) {
    type.Base<Component>().Field<&TutorialDragHelper::_raycastBlocker>("_raycastBlocker");
}
void TutorialDragHelper::AssignDragSubject(Ref<SceneObject> dragSubject, Ref<SceneObject> dragTarget) {
    _dragSubject = dragSubject;
    _dragTarget = dragTarget;
    _isDragging = false;
}
bool TutorialDragHelper::TryGetDragSubject(Ref<SceneObject>& dragSubject) const {
    dragSubject = _dragSubject;
    return static_cast<bool>(dragSubject);
}

void TutorialDragHelper::OnLateFrame() {
    // Stay on top of the subject, which may also move while the player does not drag it.
    if (_dragSubject && !_isDragging) TutorialUtils::MatchPosition(GetSceneObject(), _dragSubject);
}
void TutorialDragHelper::OnDrag(PointerEvent& event) {
    if (_dragSubject) Pointer::Send(*_dragSubject, Pointer::Kind::Drag, event);
}
void TutorialDragHelper::OnBeginDrag(PointerEvent& event) {
    _isDragging = true;
    if (_dragSubject) Pointer::Send(*_dragSubject, Pointer::Kind::BeginDrag, event);
    _onDragStart.Dispatch();
}
void TutorialDragHelper::OnEndDrag(PointerEvent& event) {
    _isDragging = false;
    const Ref<SceneObject> dragSubject = _dragSubject;  // listeners of the signals below may assign another subject
    const bool isOverTarget = IsDragOverTarget(event);

    // The subject must not be dropped anywhere but on the target. So change the event that the subject receives: the pointer is either over
    // the target, or over nothing and back at the start of the drag.
    std::vector<Ref<SceneObject>> hoveredObjects = std::exchange(event.Hovered, {});
    if (isOverTarget)
        event.Hovered.push_back(_dragTarget);
    else
        event.Position = event.PressPosition;

    // Report the result to the tutorial, then end the drag of the subject.
    Signal<>& resultSignal = isOverTarget ? _onDragSuccess : _onDragFailed;
    resultSignal.Dispatch();
    if (dragSubject) Pointer::Send(*dragSubject, Pointer::Kind::EndDrag, event);

    event.Hovered = std::move(hoveredObjects);  // for the other components that receive this event
}
bool TutorialDragHelper::IsDragOverTarget(const PointerEvent& event) const {
    PointerRaycaster* raycaster = _dragTarget ? _dragTarget->FindUpwards<PointerRaycaster>() : nullptr;
    if (!raycaster) return false;

    // Find all objects under the pointer. The image that receives the drag may cover the target, so ignore this image.
    std::vector<PointerHit> hits;
    if (_raycastBlocker) _raycastBlocker->SetRaycastTarget(false);
    raycaster->HitTest(event, hits);
    if (_raycastBlocker) _raycastBlocker->SetRaycastTarget(true);

    // A hit on a child object of the target also counts.
    return std::ranges::any_of(hits, [this](const PointerHit& hit) {
        if (!hit.Target) return false;
        return hit.Target == _dragTarget || hit.Target->GetTransform().IsDescendantOf(_dragTarget->GetTransform());
    });
}

// Throws a NullReferenceError if the object has no RectTransform.
static RectTransform& RectTransformOf(const SceneObject& object) {
    const Ref<RectTransform> transform = RectTransform::From(&object.GetTransform());
    return *transform;
}
// The size on the canvas is measured in the units of the canvas.
static Vec3 GetSizeOnCanvas(const RectTransform& transform, const Transform& canvas) {
    return transform.VectorToWorld(Vec3(transform.Size(), 0)) / canvas.LocalScale();
}
static void SetSizeOnCanvas(RectTransform& transform, const Transform& canvas, Vec3 sizeOnCanvas) {
    transform.SetSizeDelta(Vec2(transform.VectorToLocal(sizeOnCanvas) * canvas.LocalScale()));
}
void TutorialUtils::MatchPosition(SceneObject& object, Ref<SceneObject> target) {
    if (!target) throw ArgumentNullError("template", "there is no object to match");
    RectTransform& transform = RectTransformOf(object);
    const RectTransform& targetTransform = RectTransformOf(*target);
    const Transform& targetCanvas = RootCanvasOf(*target).GetTransform();
    const Transform& objectCanvas = RootCanvasOf(object).GetTransform();

    // Measure the target relative to its canvas. Both canvases fill the screen, so the object gets the same values on its own canvas.
    const Vec3 positionOnCanvas = targetCanvas.PointToLocal(targetTransform.Position());
    const Vec3 sizeOnCanvas = GetSizeOnCanvas(targetTransform, targetCanvas);

    transform.SetPivot(targetTransform.Pivot());  // before SetPosition(), which moves the pivot to the position
    transform.SetPosition(objectCanvas.PointToWorld(positionOnCanvas));
    SetSizeOnCanvas(transform, objectCanvas, sizeOnCanvas);
}
Canvas& TutorialUtils::RootCanvasOf(const SceneObject& object) {
    constexpr bool includeInactive = true;
    const Ref<Canvas> canvas = object.FindUpwards<Canvas>(includeInactive);
    return canvas->Root();
}

}  // namespace Orvik::Tutorials
