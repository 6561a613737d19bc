#pragma once
#include "engine/core/MathTypes.h"
#include "engine/scene/Component.h"
#include "engine/ui/CanvasClip.h"

namespace Engine {
struct CanvasMatrix;

// Clips all graphics below its scene object to VisibleRect(), the object's rectangle without the insets. The pointer cannot hit what is
// clipped. Near the edges, the graphics fade out over a distance of Softness(). A rotated mask clips graphics to its bounding box.
class RectMask : public Component {
public:
    static void Describe(TypeBuilder<RectMask>& type);

    Vec4 Insets() const { return _Insets; }  // left, bottom, right, top; negative insets enlarge the visible area
    void SetInsets(Vec4 insets);
    Vec2 Softness() const { return _Softness; }  // width of the fading borders on the x and y axes, in local units
    void SetSoftness(Vec2 softness);

    Rect VisibleRect() const;                                          // in local space
    CanvasClip ClipInCanvas(const CanvasMatrix& localToCanvas) const;  // VisibleRect() and the fading borders in canvas space

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    Vec4 _Insets{0};
    Vec2 _Softness{0};
};

}  // namespace Engine
