#include "game/playback/camera/MinCameraFOV.h"

#include "engine/core/Math.h"
#include "engine/render/Camera.h"
#include "engine/scene/SceneObject.h"

using namespace Engine;

namespace Kelmar {
namespace {

// Converts the field of view along one side of the image to the other side, which is `ratio` times as long.
float ConvertFieldOfView(float degrees, float ratio) { return 2 * glm::degrees(std::atan(std::tan(glm::radians(degrees) / 2) * ratio)); }

}  // namespace

void MinCameraFOV::Describe(TypeBuilder<MinCameraFOV>& type) {
    type.Base<Component>()
        .Field<&MinCameraFOV::_Camera>("_Camera")
        .Field<&MinCameraFOV::_MinHorizontalFOV>("_MinHorizontalFOV")
        .Field<&MinCameraFOV::_MinVerticalFOV>("_MinVerticalFOV");
}
void MinCameraFOV::OnFrame() {
    if (_Camera && _Camera->Aspect() != _lastAspect) AdjustCamera(_Camera->Aspect());
}
void MinCameraFOV::Change(OptionalAngle& angle, const OptionalAngle& value) {
    if (angle.IsToggled() == value.IsToggled() && angle.Field() == value.Field()) return;
    angle = value;
    RefreshCamera();
}
void MinCameraFOV::RefreshCamera() {
    if (!_Camera) _Camera = Get<Camera>();
    if (_Camera) AdjustCamera(_Camera->Aspect());
}
void MinCameraFOV::AdjustCamera(float aspect) {
    _lastAspect = aspect;
    if (!_MinHorizontalFOV.IsToggled() && !_MinVerticalFOV.IsToggled()) return;
    float vertical = _MinVerticalFOV.IsToggled() ? _MinVerticalFOV.Field() : 0;
    if (_MinHorizontalFOV.IsToggled()) vertical = std::max(vertical, ConvertFieldOfView(_MinHorizontalFOV.Field(), 1 / aspect));
    _Camera->SetFieldOfView(vertical);
}
void MinCameraFOV::CopyFromCamera() {
    if (!_Camera) _Camera = Get<Camera>();
    if (!_Camera) return;
    _MinVerticalFOV = _Camera->FieldOfView();
    _MinHorizontalFOV = ConvertFieldOfView(_Camera->FieldOfView(), _Camera->Aspect());
}

}  // namespace Kelmar
