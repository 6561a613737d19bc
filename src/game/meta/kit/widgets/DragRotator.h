#pragma once
#include "engine/core/MathTypes.h"
#include "engine/motion/Tween.h"
#include "engine/scene/Component.h"
#include "engine/ui/Pointer.h"

namespace Kelmar::UI {

// Lets the player rotate a figure by dragging. When the drag ends, the rotation slows down. After a delay, the figure rotates back.
class DragRotator : public Engine::Component, public virtual Engine::PointerDragReceiver {
public:
    static void Describe(Engine::TypeBuilder<DragRotator>& type);
    void OnBeginDrag(Engine::PointerEvent& event) override;
    void OnDrag(Engine::PointerEvent& event) override;
    void OnEndDrag(Engine::PointerEvent& event) override;

protected:
    void OnWake() override;
    void OnFrame() override;

private:
    void RotateTarget();

    Engine::Ref<Engine::Transform> target;
    float sensitivity = 0.5f;  // degrees per pixel
    float decelerationTime = 0.5f, rotateBackDelay = 2;
    Engine::Vec3 rotationAxis{0, 1, 0};  // in the figure's local space

    float _rotationVelocity = 0;      // degrees per frame
    float _decelerationVelocity = 0;  // state that Math::SmoothDamp() keeps between frames
    bool _isDragged = false;
    Engine::Vec3 _defaultRotation{0};
    Engine::Tween _rotateBackTweener;
};

}  // namespace Kelmar::UI
