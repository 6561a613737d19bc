#include "game/playback/camera/MinCameraFOV.h"

#include "engine/core/Math.h"
#include "engine/render/Camera.h"
#include "engine/scene/SceneObject.h"

using namespace Engine;

namespace Kelmar {
namespace {

// Converts a field of view from horizontal to vertical if `ratio` is height / width, or from vertical to horizontal if `ratio` is width /
// height.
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
void MinCameraFOV::ChangeAngle(OptionalAngle& angle, const OptionalAngle& newAngle) {
    if (angle.IsToggled() == newAngle.IsToggled() && angle.Field() == newAngle.Field()) return;
    angle = newAngle;
    RefreshCamera();
}
void MinCameraFOV::RefreshCamera() {
    if (!_Camera) _Camera = Get<Camera>();
    if (_Camera) AdjustCamera(_Camera->Aspect());
}
void MinCameraFOV::AdjustCamera(float aspect) {
    _lastAspect = aspect;
    if (!_MinHorizontalFOV.IsToggled() && !_MinVerticalFOV.IsToggled()) return;
    float verticalFOV = _MinVerticalFOV.IsToggled() ? _MinVerticalFOV.Field() : 0;
    if (_MinHorizontalFOV.IsToggled()) verticalFOV = std::max(verticalFOV, ConvertFieldOfView(_MinHorizontalFOV.Field(), 1 / aspect));
    _Camera->SetFieldOfView(verticalFOV);
}
void MinCameraFOV::CopyFromCamera() {
    if (!_Camera) _Camera = Get<Camera>();
    if (!_Camera) return;
    _MinVerticalFOV = _Camera->FieldOfView();
    _MinHorizontalFOV = ConvertFieldOfView(_Camera->FieldOfView(), _Camera->Aspect());
}

}  // namespace Kelmar
