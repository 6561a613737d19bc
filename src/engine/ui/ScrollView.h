#pragma once
#include "engine/core/Signal.h"
#include "engine/scene/Component.h"
#include "engine/ui/Pointer.h"

namespace Engine {
class RectTransform;

// Lets the player drag a content rectangle within the view, which is the rectangle of this object. A RectMask on the same object clips it.
// Normalized positions go from 0 (left, bottom) to 1 (right, top). Content that fits into the view stays at the top left, (0, 1).
class ScrollView : public Component, public virtual PointerDragReceiver {
public:
    static void Describe(TypeBuilder<ScrollView>& type);

    Ref<RectTransform> Content() const { return _Content; }
    void SetContent(Ref<RectTransform> content);
    bool ScrollsHorizontally() const { return _Horizontal; }  // default true
    void SetHorizontal(bool scrolls) { _Horizontal = scrolls; }
    bool ScrollsVertically() const { return _Vertical; }  // default true
    void SetVertical(bool scrolls) { _Vertical = scrolls; }
    Vec2 NormalizedPosition() const;
    void SetNormalizedPosition(Vec2 position);
    Signal<Vec2>& SignalValueChanged() { return _valueChanged; }  // also dispatched when code moves the content or its size changes

    bool WantsDrag() const override;  // true if the content is larger than the view
    void OnBeginDrag(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent& event) override;

protected:
    void OnLateFrame() override;

private:
    struct Extents {  // of view and content on one axis, in the view's local units
        float ViewStart, ViewLength, ContentStart, ContentLength;
        float ScrollRange() const { return ContentLength - ViewLength; }
        bool CanScroll() const { return ScrollRange() > 0.01f; }
        float OffsetTo(float position) const { return ViewStart - position * ScrollRange() - ContentStart; }  // to a normalized position
    };
    Extents ExtentsOn(int axis) const;
    void MoveContent(Vec2 offset);
    void ClampContent();
    void ReportPosition();

    Ref<RectTransform> _Content;
    bool _Horizontal = true, _Vertical = true;
    Signal<Vec2> _valueChanged;
    Vec2 _fingerPosition{0};  // in the view's local units
    Vec2 _reportedPosition{0, 1};
};

}  // namespace Engine
