#pragma once
#include "engine/motion/Tween.h"
#include "engine/scene/Component.h"
#include "engine/ui/Pointer.h"

namespace Engine {

// Turns drags into a position in a row of items, each as wide as the Scroller's own rectangle. The listener moves the items. After a drag
// the position glides to the nearest item, after a flick to the next one, regardless of the time scale. While the Scroller is disabled,
// only SetPosition() changes the position.
class Scroller : public Component, public virtual PointerDragReceiver {
public:
    static void Describe(TypeBuilder<Scroller>& type) { type.Base<Component>(); }

    void SetTotalCount(int count) { _count = count; }
    float Position() const { return _position; }  // index of the item in view; a fraction between two items
    void SetPosition(float position);             // without animation
    void ScrollTo(int index, float seconds);
    void SetPositionCallback(Callback<void(float)> callback) { _valueChanged = std::move(callback); }  // replaces the previous callback

    void OnBeginDrag(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent& event) override;

protected:
    void OnEnable() override { GlideToNearest(); }
    void OnDisable() override { _glide.Kill(); }

private:
    void MoveTo(float position);
    void GlideToNearest();
    void GlideTo(float item);

    int _count = 0;
    float _position = 0;
    double _dragStartTime = 0;
    Callback<void(float)> _valueChanged;
    Tween _glide;
};

}  // namespace Engine
