#pragma once
#include "engine/core/MathTypes.h"
#include "engine/scene/Component.h"
#include "engine/ui/CanvasClip.h"

namespace Engine {
struct CanvasMatrix;

// Clips all graphics below its object, and pointer hits on them, to its rectangle minus the insets. Towards that edge the graphics fade
// out over Softness units. Nested masks intersect. A rotated mask clips graphics to its bounding box.
class RectMask : public Component {
public:
    static void Describe(TypeBuilder<RectMask>& type);

    Vec4 Insets() const { return _Insets; }  // left, bottom, right, top; negative insets enlarge the visible area
    void SetInsets(Vec4 insets);
    Vec2 Softness() const { return _Softness; }
    void SetSoftness(Vec2 softness);

    Rect VisibleRect() const;                               // in local units
    CanvasClip ClipIn(const CanvasMatrix& toCanvas) const;  // in canvas space

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    Vec4 _Insets{0};
    Vec2 _Softness{0};
};

}  // namespace Engine
