#pragma once
#include "engine/core/Signal.h"
#include "engine/scene/Component.h"

namespace Engine {
class CameraNoise;
class VirtualCamera;
}  // namespace Engine

namespace Kelmar {

// Shakes a virtual camera, alone or together with all others. Does nothing if the virtual camera has no CameraNoise.
class VirtualCameraShake : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<VirtualCameraShake>& type);

    static Engine::Signal<>& SignalShakeAllCameras();
    static void ShakeAll() { SignalShakeAllCameras().Dispatch(); }
    void Shake();  // starts again at full strength if a shake is in progress

    float frequencyGain() const;  // -1 without a CameraNoise
    void SetFrequencyGain(float gain);
    bool TryGetNoiseComponent(Engine::CameraNoise*& noiseComponent) const;
    bool IsNoiseComponentMissing() const;

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    Engine::Ref<Engine::VirtualCamera> virtualCam;  // null: the virtual camera on the same object
    float intensity = 2, time = 0.1f;
};

// Shakes all cameras when the rigid body on the same object collides with something.
class CameraShakeOnCollision : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<CameraShakeOnCollision>& type);

protected:
    void OnCollisionBegan(const Engine::Collision& collision) override;
    virtual void TriggerEvent() {}
    virtual bool Filter(const Engine::Collision&) { return true; }

private:
    bool _Once = false, _shaken = false;
};

}  // namespace Kelmar
