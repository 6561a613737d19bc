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
    RectTransform::Require(*this, "RectMask").Parts().Mask = this;
    MarkCanvasForRebuild(GetTransform());
}

void RectMask::OnDisable() {
    RectTransform::UiParts& parts = RectTransform::Require(*this, "RectMask").Parts();
    if (parts.Mask == this) parts.Mask = nullptr;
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
    const Rect whole = RectTransform::Require(*this, "RectMask").LocalRect();
    return {whole.x + _Insets.x, whole.y + _Insets.y, whole.width - _Insets.x - _Insets.z, whole.height - _Insets.y - _Insets.w};
}

CanvasClip RectMask::ClipIn(const CanvasMatrix& toCanvas) const {
    const Rect visible = VisibleRect();
    const Vec2 corners[] = {visible.Min(), {visible.x, visible.y + visible.height}, visible.Max(), {visible.x + visible.width, visible.y}};
    CanvasClip clip;
    std::swap(clip.Min, clip.Max);  // an inverted rectangle, which the corners then extend
    for (const Vec2& corner : corners) {
        const Vec3 point = toCanvas.Point({corner, 0});
        clip.Min = {std::min(clip.Min.x, point.x), std::min(clip.Min.y, point.y)};
        clip.Max = {std::max(clip.Max.x, point.x), std::max(clip.Max.y, point.y)};
    }
    const Vec2 softness{std::max(_Softness.x, 0.f), std::max(_Softness.y, 0.f)};
    const Vec3 softX = toCanvas.X * softness.x, softY = toCanvas.Y * softness.y;
    clip.FadeMin = clip.FadeMax = {std::abs(softX.x) + std::abs(softY.x), std::abs(softX.y) + std::abs(softY.y)};
    return clip;
}

}  // namespace Engine
