#include "game/playback/camera/VirtualCameraShake.h"

#include "engine/core/Resettable.h"
#include "engine/core/TypeBuilder.h"
#include "engine/motion/Tweens.h"
#include "engine/render/CameraRig.h"
#include "engine/scene/SceneObject.h"

using namespace Engine;

namespace Kelmar {

void VirtualCameraShake::Describe(TypeBuilder<VirtualCameraShake>& type) {
    type.Base<Component>()
        .Field<&VirtualCameraShake::virtualCam>("virtualCam")
        .Field<&VirtualCameraShake::intensity>("intensity")
        .Field<&VirtualCameraShake::time>("time");
}
Signal<>& VirtualCameraShake::SignalShakeAllCameras() {
    static constinit Resettable<Signal<>> signal;
    return *signal;
}
void VirtualCameraShake::OnEnable() { SignalShakeAllCameras().AddListener({this, &VirtualCameraShake::Shake}); }
void VirtualCameraShake::OnDisable() { SignalShakeAllCameras().RemoveListener({this, &VirtualCameraShake::Shake}); }

void VirtualCameraShake::Shake() {
    CameraNoise* noise;
    if (!TryGetNoiseComponent(noise)) return;
    Tweens::Kill(*noise);
    Tweens::Run(*noise, intensity, 0, time, [noise](float gain) { noise->SetAmplitudeGain(gain); }).SetEase(Ease::OutQuad);
    noise->SetAmplitudeGain(intensity);
}
bool VirtualCameraShake::TryGetNoiseComponent(CameraNoise*& noiseComponent) const {
    const VirtualCamera* camera = virtualCam ? virtualCam.Get() : Get<VirtualCamera>();
    noiseComponent = camera ? camera->Get<CameraNoise>() : nullptr;
    return noiseComponent != nullptr;
}
bool VirtualCameraShake::IsNoiseComponentMissing() const {
    CameraNoise* noise;
    return !TryGetNoiseComponent(noise);
}
float VirtualCameraShake::frequencyGain() const {
    CameraNoise* noise;
    return TryGetNoiseComponent(noise) ? noise->FrequencyGain() : -1;
}
void VirtualCameraShake::SetFrequencyGain(float gain) {
    CameraNoise* noise;
    if (TryGetNoiseComponent(noise)) noise->SetFrequencyGain(gain);
}

void CameraShakeOnCollision::Describe(TypeBuilder<CameraShakeOnCollision>& type) {
    type.Base<Component>().Field<&CameraShakeOnCollision::_Once>("_Once");
}
void CameraShakeOnCollision::OnCollisionBegan(const Collision& collision) {
    if ((_shaken && _Once) || !Filter(collision)) return;
    VirtualCameraShake::ShakeAll();
    TriggerEvent();
    _shaken = true;
}

}  // namespace Kelmar
