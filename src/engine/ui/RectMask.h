#pragma once
#include "engine/core/MathTypes.h"
#include "engine/scene/Component.h"
#include "engine/ui/CanvasClip.h"

namespace Engine {
struct CanvasPlace;

// Clips all graphics below its object, and their hits, to its rectangle less the insets. They fade to clear over Softness units
// inward from that edge. Masks above one another intersect; a turned one clips by its bounding box.
class RectMask : public Component {
public:
    static void Describe(TypeBuilder<RectMask>& type);

    Vec4 Insets() const { return _Insets; }  // left, bottom, right, top; below 0: larger than the rectangle
    void SetInsets(Vec4 insets);
    Vec2 Softness() const { return _Softness; }
    void SetSoftness(Vec2 softness);

    Rect VisibleRect() const;  // in the rectangle's own units
    CanvasClip ClipIn(const CanvasPlace& place) const;

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    Vec4 _Insets{0};
    Vec2 _Softness{0};
};

}  // namespace Engine
