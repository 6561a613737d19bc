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

class TutorialBubbleController : public Engine::Component {  // what the tutorial says
public:
    static void Describe(Engine::TypeBuilder<TutorialBubbleController>& type);
    Engine::Ref<Engine::Animator> BubbleAnimator() const { return _bubbleAnimator; }
    void ShowBubble(const ATutorialStep& step);  // the animator takes the text over when the old one is out of sight
    void HideBubble();
    void UpdateBubbleText();  // called by its animation

private:
    Engine::Ref<Engine::Animator> _bubbleAnimator;
    Engine::Ref<Engine::Localize> BubbleLocalize;
    std::string _nextTerm;
};

struct TutorialPointerEventData : Engine::PointerEvent {};  // a press that the tutorial hands on

// Lies over the one thing that can be dragged, hands the drag on to it, and tells whether it was dropped on the target. A drop
// beside it ends where the drag began.
class TutorialDragHelper : public Engine::Component, public virtual Engine::TakesDrag {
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
    Engine::Ref<Engine::Image> _raycastBlocker;  // what the drag is taken with
    Engine::Ref<Engine::SceneObject> _dragSubject, _dragTarget;
    bool _isDragging = false;
};

struct TutorialUtils {  // without a rectangle or a canvas: NullReferenceError
    // Lays one rectangle exactly over another, also across canvases.
    static void MatchPosition(Engine::SceneObject& obj, Engine::Ref<Engine::SceneObject> templateObject);
    static Engine::Canvas& RootCanvasOf(const Engine::SceneObject& object);
};

}  // namespace Orvik::Tutorials
