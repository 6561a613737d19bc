#pragma once
#include "engine/core/Signal.h"
#include "engine/scene/Component.h"
#include "engine/ui/Pointer.h"

namespace Engine {
class RectTransform;

// Lets the player drag a content rectangle within the view, which is the rectangle of this component's object. Add a RectMask to the same
// object to hide the content outside the view.
//
// Normalized positions go from 0 (left, bottom) to 1 (right, top). On an axis on which the content fits into the view, the position is 0
// for x and 1 for y.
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
    // Passes the new normalized position after each change, by the player or by code.
    Signal<Vec2>& SignalValueChanged() { return _valueChanged; }

    bool WantsDrag() const override;  // true if the content is larger than the view in a direction that scrolls
    void OnBeginDrag(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent& event) override;

protected:
    void OnLateFrame() override;

private:
    struct Extents {  // position and length of the view and of its content on one axis, in the view's local units
        float ViewStart, ViewLength, ContentStart, ContentLength;
        float ScrollRange() const { return ContentLength - ViewLength; }
        bool CanScroll() const { return ScrollRange() > 0.01f; }
        float OffsetTo(float normalizedPosition) const {  // how far the content has to move to reach this position
            return ViewStart - normalizedPosition * ScrollRange() - ContentStart;
        }
        // Returns how far the content has to move so that there is no gap at either end of the view. Content that fits into the view moves
        // to the normalized position `positionIfFitting`.
        float OffsetIntoView(float positionIfFitting) const;
    };
    Extents ExtentsOn(int axis) const;  // axis: 0 is x, 1 is y
    bool ScreenToView(Vec2 screenPoint, Vec2& viewPoint) const;
    void MoveContentAndNotify(Vec2 offset);
    void ClampContent();
    void NotifyIfPositionChanged();

    Ref<RectTransform> _Content;
    bool _Horizontal = true, _Vertical = true;
    Signal<Vec2> _valueChanged;
    Vec2 _fingerPosition{0};       // during a drag, in the view's local units
    Vec2 _reportedPosition{0, 1};  // the position that SignalValueChanged() has last passed; initially (0, 1)
};

}  // namespace Engine
