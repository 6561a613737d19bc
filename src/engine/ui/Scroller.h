#pragma once
#include "engine/motion/Tween.h"
#include "engine/scene/Component.h"
#include "engine/ui/Pointer.h"

namespace Engine {

// A position in a row of items, one of which fills the view: its own rectangle. Dragged by a view's width it moves by one item, and
// when let go it glides on to the nearest one, after a flick to the next one, in real time. While disabled only code moves it.
class Scroller : public Component, public virtual TakesDrag {
public:
    static void Describe(TypeBuilder<Scroller>& type) { type.Base<Component>(); }

    void SetTotalCount(int count) { _count = count; }
    float Position() const { return _position; }  // in items
    void SetPosition(float position);             // a jump
    void ScrollTo(int index, float seconds);
    void OnValueChanged(Callback<void(float)> callback) { _valueChanged = std::move(callback); }  // just one; called within each change

    void OnBeginDrag(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent& event) override;

protected:
    void OnEnable() override { Settle(); }
    void OnDisable() override { _glide.Kill(); }

private:
    void MoveTo(float position);
    void Settle();
    void GlideTo(float item);

    int _count = 0;
    float _position = 0;
    double _dragStart = 0;
    Callback<void(float)> _valueChanged;
    Tween _glide;
};

}  // namespace Engine
