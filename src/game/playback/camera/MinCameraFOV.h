#pragma once
#include "engine/scene/Component.h"
#include "framework/data/FieldWrappers.h"

namespace Engine {
class Camera;
}

namespace Kelmar {

// Makes a camera's field of view cover at least the given angles, whatever the shape of the screen.
class MinCameraFOV : public Engine::Component {
public:
    using OptionalAngle = Orvik::Utils::ToggleableField<float>;  // degrees
    static void Describe(Engine::TypeBuilder<MinCameraFOV>& type);

    const OptionalAngle& MinHorizontalFOV() const { return _MinHorizontalFOV; }
    void SetMinHorizontalFOV(OptionalAngle angle) { ChangeAngle(_MinHorizontalFOV, angle); }
    const OptionalAngle& MinVerticalFOV() const { return _MinVerticalFOV; }
    void SetMinVerticalFOV(OptionalAngle angle) { ChangeAngle(_MinVerticalFOV, angle); }
    void CopyFromCamera();  // switches on both angles and sets them to the current angles of the camera

protected:
    void OnEnable() override { RefreshCamera(); }
    void OnFrame() override;

private:
    void ChangeAngle(OptionalAngle& angle, const OptionalAngle& newAngle);
    void RefreshCamera();
    void AdjustCamera(float aspect);

    Engine::Ref<Engine::Camera> _Camera;  // optional; by default, the camera on the same object
    OptionalAngle _MinHorizontalFOV{0, false}, _MinVerticalFOV{0, false};
    float _lastAspect = 0;
};

}  // namespace Kelmar
