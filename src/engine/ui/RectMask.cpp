#include "engine/ui/RectMask.h"

#include "engine/core/TypeBuilder.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasBatcher.h"

namespace Engine {

void RectMask::Describe(TypeBuilder<RectMask>& type) {
    type.Base<Component>().Field<&RectMask::_Insets>("_Insets").Field<&RectMask::_Softness>("_Softness");
}

void RectMask::OnEnable() {
    RectTransform::Require(*this, "RectMask").GetUiComponents().RectMask = this;
    MarkCanvasForRebuild(GetTransform());
}

void RectMask::OnDisable() {
    RectTransform::UiComponents& components = RectTransform::Require(*this, "RectMask").GetUiComponents();
    if (components.RectMask == this) components.RectMask = nullptr;
    MarkCanvasForRebuild(GetTransform());
}

void RectMask::SetInsets(Vec4 insets) {
    if (insets == _Insets) return;
    _Insets = insets;
    MarkCanvasForRebuild(GetTransform());
}

void RectMask::SetSoftness(Vec2 softness) {
    if (softness == _Softness) return;
    _Softness = softness;
    MarkCanvasForRebuild(GetTransform());
}

Rect RectMask::VisibleRect() const {
    const Rect rectangle = RectTransform::Require(*this, "RectMask").LocalRect();
    return {rectangle.x + _Insets.x, rectangle.y + _Insets.y, rectangle.width - _Insets.x - _Insets.z,
            rectangle.height - _Insets.y - _Insets.w};
}

// Returns the bounding box of a local rectangle in canvas space, without fading borders.
static CanvasClip BoundsInCanvas(const Rect& localRect, const CanvasMatrix& localToCanvas) {
    const Vec2 min = localRect.Min(), max = localRect.Max();
    const Vec2 corners[] = {min, {min.x, max.y}, max, {max.x, min.y}};
    CanvasClip clip;
    clip.Min = Vec2(localToCanvas.PointToCanvas({corners[0], 0}));
    clip.Max = clip.Min;
    for (const Vec2& corner : corners) {
        const Vec2 point(localToCanvas.PointToCanvas({corner, 0}));
        clip.Min = glm::min(clip.Min, point);
        clip.Max = glm::max(clip.Max, point);
    }
    return clip;
}

CanvasClip RectMask::ClipInCanvas(const CanvasMatrix& localToCanvas) const {
    CanvasClip clip = BoundsInCanvas(VisibleRect(), localToCanvas);

    // Convert the widths of the fading borders to canvas space. If the mask is rotated, each width may affect both axes.
    const Vec2 softness = glm::max(_Softness, Vec2(0));
    const Vec2 softnessX(localToCanvas.AxisX * softness.x);
    const Vec2 softnessY(localToCanvas.AxisY * softness.y);
    const Vec2 borderWidth = glm::abs(softnessX) + glm::abs(softnessY);
    clip.FadeMin = borderWidth;
    clip.FadeMax = borderWidth;
    return clip;
}

}  // namespace Engine
