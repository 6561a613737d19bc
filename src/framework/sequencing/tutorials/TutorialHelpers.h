#pragma once
#include "engine/core/Signal.h"
#include "engine/scene/Component.h"
#include "engine/ui/Pointer.h"

namespace Engine {
class Animator;
class Canvas;
class Image;
class Localize;
}  // namespace Engine

namespace Orvik::Tutorials {
class ATutorialStep;

class TutorialBubbleController : public Engine::Component {  // the speech bubble with the text of a step
public:
    static void Describe(Engine::TypeBuilder<TutorialBubbleController>& type);
    Engine::Ref<Engine::Animator> BubbleAnimator() const { return _bubbleAnimator; }
    void ShowBubble(const ATutorialStep& step);  // the text changes when the animation calls UpdateBubbleText()
    void HideBubble();
    void UpdateBubbleText();  // called by an event in the bubble's animations

private:
    Engine::Ref<Engine::Animator> _bubbleAnimator;
    Engine::Ref<Engine::Localize> BubbleLocalize;
    std::string _nextTerm;
};

struct TutorialPointerEventData : Engine::PointerEvent {};  // a pointer event that the tutorial sends to a ClickTarget

// Covers the object that the player has to drag, and passes the drag on to this object. Signals whether the object was dropped on the
// target. After a failed drop, the object is told that the drag ended where it began.
class TutorialDragHelper : public Engine::Component, public virtual Engine::PointerDragReceiver {
public:
    static void Describe(Engine::TypeBuilder<TutorialDragHelper>& type);
    void AssignDragSubject(Engine::Ref<Engine::SceneObject> dragSubject, Engine::Ref<Engine::SceneObject> dragTarget);
    bool TryGetDragSubject(Engine::Ref<Engine::SceneObject>& dragSubject) const;
    Engine::Signal<>& OnDragStart() { return _onDragStart; }
    Engine::Signal<>& OnDragSuccess() { return _onDragSuccess; }
    Engine::Signal<>& OnDragFailed() { return _onDragFailed; }

    void OnDrag(Engine::PointerEvent& event) override;
    void OnBeginDrag(Engine::PointerEvent& event) override;
    void OnEndDrag(Engine::PointerEvent& event) override;

protected:
    virtual bool IsDragOverTarget(const Engine::PointerEvent& event) const;
    void OnLateFrame() override;

private:
    Engine::Signal<> _onDragStart, _onDragSuccess, _onDragFailed;
    Engine::Ref<Engine::Image> _raycastBlocker;  // receives the pointer events of the drag
    Engine::Ref<Engine::SceneObject> _dragSubject, _dragTarget;
    bool _isDragging = false;
};

struct TutorialUtils {  // these functions throw an error if an object is not on a canvas
    // Moves and resizes the object so that it covers the target, which may be on another canvas.
    static void MatchPosition(Engine::SceneObject& object, Engine::Ref<Engine::SceneObject> target);
    static Engine::Canvas& RootCanvasOf(const Engine::SceneObject& object);
};

}  // namespace Orvik::Tutorials
