#include "game/meta/comics/ComicCovers.h"

#include <cmath>

#include "engine/core/Error.h"
#include "engine/core/Math.h"
#include "engine/motion/Tweens.h"
#include "engine/render/Material.h"
#include "engine/render/Shader.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"

using namespace Engine;

namespace Kelmar::Comics {

void AComicCoverController::Describe(TypeBuilder<AComicCoverController>& type) {
    type.Base<Component>()
        .Field<&AComicCoverController::_Duration>("_Duration")
        .Field<&AComicCoverController::_EaseType>("_EaseType")
        .Field<&AComicCoverController::_Ease>("_Ease")
        .Field<&AComicCoverController::_Curve>("_Curve")
        .Field<&AComicCoverController::_Smoothness>("_Smoothness");
}
float AComicCoverController::PreviewState() {
    const MaskProperty mask = GetMaskProperty();
    return Math::InverseLerp(mask.Covered, mask.Revealed, CurrentMaterial()->Float(mask.Id));
}
void AComicCoverController::SetPreviewState(float state) {
    const MaskProperty mask = GetMaskProperty();
    CurrentMaterial()->Set(mask.Id, Math::Lerp(mask.Covered, mask.Revealed, state));
}
Tween AComicCoverController::CreateAnimSequence() {
    const MaskProperty mask = GetMaskProperty();
    const auto getMask = [this, id = mask.Id] { return CurrentMaterial()->Float(id); };
    const auto setMask = [this, id = mask.Id](float value) { CurrentMaterial()->Set(id, value); };
    setMask(mask.Covered);
    return SetEase(Tweens::To(*this, getMask, setMask, mask.Revealed, _Duration));
}
Tween AComicCoverController::SetEase(Tween tween) const {
    if (_EaseType == EaseType::Ease) return tween.SetEase(_Ease);
    if (_EaseType == EaseType::AnimationCurve) return tween.SetEase(_Curve);
    throw ArgumentRangeError("_EaseType", static_cast<int>(_EaseType));
}

void AComicCoverController::SetSmoothness(float smoothness) {
    _Smoothness = smoothness;
    TryAssignMaterial();
}
Ref<Material> AComicCoverController::CurrentMaterial() {
    const bool isAssigned = _currentMaterial && Renderer().Material();
    return isAssigned ? Ref<Material>(_currentMaterial) : TryAssignMaterial();
}
SpriteRenderer& AComicCoverController::Renderer() {
    if (!_renderer) _renderer = Get<SpriteRenderer>();
    return *_renderer;
}
Ref<Material> AComicCoverController::TryAssignMaterial() {
    static const int smoothnessProperty = Shader::Property("_Smoothness");
    const Ref<Shader> shader = GetShader();
    if (!_currentMaterial || _currentMaterial->Shader() != shader) _currentMaterial = Material::Make(shader);
    Renderer().SetMaterial(_currentMaterial);
    _currentMaterial->Set(smoothnessProperty, _Smoothness);
    return _currentMaterial;
}

// ---- Linear

void LinearComicCoverController::Describe(TypeBuilder<LinearComicCoverController>& type) {
    type.Base<AComicCoverController>().Field<&LinearComicCoverController::_Direction>("_Direction");
}
Ref<Shader> LinearComicCoverController::GetShader() const { return Shader::Find("Comics/LinearMask"); }
Ref<Material> LinearComicCoverController::TryAssignMaterial() {
    static const int directionProperty = Shader::Property("_Direction");
    const Ref<Material> material = AComicCoverController::TryAssignMaterial();
    material->Set(directionProperty, _Direction);
    return material;
}
void LinearComicCoverController::SetDirection(float degrees) {
    _Direction = degrees;
    TryAssignMaterial();
}
float LinearComicCoverController::GetExtendInDirection(Vec2 direction) {
    const Bounds bounds = Renderer().LocalBounds();
    const Vec2 farthestCorner{direction.x < 0 ? bounds.min.x : bounds.max.x, direction.y < 0 ? bounds.min.y : bounds.max.y};
    const Vec2 scale = glm::abs(Vec2(GetTransform().WorldScale()));
    return glm::dot(direction, farthestCorner * scale) + Smoothness() * 0.5f;
}
AComicCoverController::MaskProperty LinearComicCoverController::GetMaskProperty() {
    static const int offsetProperty = Shader::Property("_Offset");
    const float angle = glm::radians(_Direction);
    const Vec2 direction{std::cos(angle), std::sin(angle)};
    return {.Id = offsetProperty, .Covered = -GetExtendInDirection(-direction), .Revealed = GetExtendInDirection(direction)};
}

// ---- Radial

void RadialComicCoverController::Describe(TypeBuilder<RadialComicCoverController>& type) {
    type.Base<AComicCoverController>().Field<&RadialComicCoverController::_Center>("_Center");
}
Ref<Shader> RadialComicCoverController::GetShader() const { return Shader::Find("Comics/CircleMask"); }
Ref<Material> RadialComicCoverController::TryAssignMaterial() {
    static const int centerProperty = Shader::Property("_Center");
    const Ref<Material> material = AComicCoverController::TryAssignMaterial();
    material->Set(centerProperty, Vec4(_Center, 0, 0));
    return material;
}
void RadialComicCoverController::SetCenter(Vec2 center) {
    _Center = center;
    TryAssignMaterial();
}
float RadialComicCoverController::GetMaxRadius() {
    const Vec2 size(Renderer().LocalBounds().Size()), scale(glm::abs(GetTransform().WorldScale()));
    const Vec2 toFarthestCorner = size * (glm::abs(_Center) + 0.5f);  // from the center of the circle
    return glm::length(toFarthestCorner * scale) + Smoothness() * 0.5f;
}
AComicCoverController::MaskProperty RadialComicCoverController::GetMaskProperty() {
    static const int radiusProperty = Shader::Property("_Radius");
    return {.Id = radiusProperty, .Covered = 0, .Revealed = GetMaxRadius()};
}

}  // namespace Kelmar::Comics
