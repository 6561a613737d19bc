#pragma once
#include "engine/core/Signal.h"
#include "engine/scene/Component.h"
#include "engine/ui/Pointer.h"

namespace Engine {
class RectTransform;

// Its own rectangle is the view (with a RectMask beside it), the content follows the finger and stops at its ends.
// Positions go from 0 (left, bottom) to 1 (right, top); content that is not larger than the view stands at (0, 1).
class ScrollView : public Component, public virtual TakesDrag {
public:
    static void Describe(TypeBuilder<ScrollView>& type);

    Ref<RectTransform> Content() const { return _Content; }
    void SetContent(Ref<RectTransform> content);
    bool Horizontal() const { return _Horizontal; }  // true
    void SetHorizontal(bool scrolls) { _Horizontal = scrolls; }
    bool Vertical() const { return _Vertical; }  // true
    void SetVertical(bool scrolls) { _Vertical = scrolls; }
    Vec2 NormalizedPosition() const;
    void SetNormalizedPosition(Vec2 position);
    Signal<Vec2>& SignalValueChanged() { return _valueChanged; }  // by finger, by code or by a content that grew

    bool WantsDrag() const override;  // there is something to scroll
    void OnBeginDrag(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent& event) override;

protected:
    void OnLateFrame() override;

private:
    struct Span {  // on one axis, in the view's own units
        float ViewStart, ViewLength, ContentStart, ContentLength;
        float Room() const { return ContentLength - ViewLength; }
        bool CanScroll() const { return Room() > 0.01f; }
    };
    Span SpanOf(int axis) const;
    void MoveContent(Vec2 by);
    void KeepInside();
    void Report();

    Ref<RectTransform> _Content;
    bool _Horizontal = true, _Vertical = true;
    Signal<Vec2> _valueChanged;
    Vec2 _finger{0};  // in the view's own units
    Vec2 _reported{0, 1};
};

}  // namespace Engine
