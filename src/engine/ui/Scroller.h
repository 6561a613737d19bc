#pragma once
#include "engine/motion/Tween.h"
#include "engine/scene/Component.h"
#include "engine/ui/Pointer.h"

namespace Engine {

// Lets the player drag through a row of items, each as wide as the Scroller's rectangle. The position callback has to move the items.
//
// After a flick, the position glides to the next item in the direction of the flick; after any other drag, to the nearest item.
class Scroller : public Component, public virtual PointerDragReceiver {
public:
    static void Describe(TypeBuilder<Scroller>& type) { type.Base<Component>(); }

    void SetTotalCount(int count) { _count = count; }
    float Position() const { return _position; }  // index of the visible item; a fraction is a position between two items
    void SetPosition(float position);             // without animation
    void ScrollTo(int index, float seconds);
    void SetPositionCallback(Callback<void(float)> callback) { _positionCallback = std::move(callback); }  // replaces the previous callback

    void OnBeginDrag(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent& event) override;

protected:
    void OnEnable() override { ScrollToNearestItem(); }
    void OnDisable() override { _glideTween.Kill(); }

private:
    void ChangePosition(float position);
    void ScrollToNearestItem();
    void ScrollToItem(int index);

    int _count = 0;  // number of items
    float _position = 0;
    double _dragStartTime = 0;
    Callback<void(float)> _positionCallback;
    Tween _glideTween;
};

}  // namespace Engine
