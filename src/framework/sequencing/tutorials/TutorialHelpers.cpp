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

void TutorialDragHelper::OnLateFrame() {  // the subject may still move, for example back after a failed drop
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
    const Ref<SceneObject> dragSubject = _dragSubject;  // a listener of the signals below may assign another one
    const bool isOverTarget = IsDragOverTarget(event);
    std::vector<Ref<SceneObject>> hovered;
    std::swap(hovered, event.Hovered);
    if (isOverTarget) {
        event.Hovered.push_back(_dragTarget);
        _onDragSuccess.Dispatch();
    } else {
        event.Position = event.PressPosition;
        _onDragFailed.Dispatch();
    }
    if (dragSubject) Pointer::Send(*dragSubject, Pointer::Kind::EndDrag, event);
    std::swap(hovered, event.Hovered);
}
bool TutorialDragHelper::IsDragOverTarget(const PointerEvent& event) const {
    PointerRaycaster* raycaster = _dragTarget ? _dragTarget->FindUpwards<PointerRaycaster>() : nullptr;
    if (!raycaster) return false;
    std::vector<PointerHit> hits;
    if (_raycastBlocker) _raycastBlocker->SetRaycastTarget(false);
    raycaster->HitTest(event, hits);
    if (_raycastBlocker) _raycastBlocker->SetRaycastTarget(true);
    return std::ranges::any_of(hits, [this](const PointerHit& hit) {
        return hit.Target && (hit.Target == _dragTarget || hit.Target->GetTransform().IsDescendantOf(_dragTarget->GetTransform()));
    });
}

void TutorialUtils::MatchPosition(SceneObject& obj, Ref<SceneObject> templateObject) {
    if (!templateObject) throw ArgumentNullError("template", "there is no object to match");
    // Ref throws a NullReferenceError if an object has no RectTransform.
    RectTransform& rectangle = *Ref(RectTransform::From(&obj.GetTransform()));
    const RectTransform& original = *Ref(RectTransform::From(&templateObject->GetTransform()));
    const Transform& originalCanvas = RootCanvasOf(*templateObject).GetTransform();
    const Transform& canvas = RootCanvasOf(obj).GetTransform();

    const Vec3 size = original.VectorToWorld(Vec3(original.Size(), 0)) / originalCanvas.LocalScale();
    rectangle.SetPivot(original.Pivot());
    rectangle.SetPosition(canvas.PointToWorld(originalCanvas.PointToLocal(original.Position())));
    rectangle.SetSizeDelta(Vec2(rectangle.VectorToLocal(size) * canvas.LocalScale()));
}
Canvas& TutorialUtils::RootCanvasOf(const SceneObject& object) { return Ref(object.FindUpwards<Canvas>(true))->Root(); }

}  // namespace Orvik::Tutorials
