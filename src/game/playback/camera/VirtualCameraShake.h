#pragma once
#include "engine/core/Signal.h"
#include "engine/scene/Component.h"

namespace Engine {
class CameraNoise;
class VirtualCamera;
}  // namespace Engine

namespace Kelmar {

// Shakes a virtual camera. ShakeAll() shakes the cameras of all enabled instances. A virtual camera without CameraNoise does not shake.
class VirtualCameraShake : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<VirtualCameraShake>& type);

    static Engine::Signal<>& SignalShakeAllCameras();
    static void ShakeAll() { SignalShakeAllCameras().Dispatch(); }
    void Shake();  // starts again at full strength if a shake is in progress

    float frequencyGain() const;  // returns -1 if there is no CameraNoise
    void SetFrequencyGain(float gain);
    bool TryGetNoiseComponent(Engine::CameraNoise*& noiseComponent) const;
    bool IsNoiseComponentMissing() const;

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    Engine::Ref<Engine::VirtualCamera> virtualCam;  // optional; by default, the virtual camera on the same object
    float intensity = 2, time = 0.1f;
};

// Calls VirtualCameraShake::ShakeAll() when the rigid body on the same object collides with something. If _Once is set, the cameras shake
// once.
class CameraShakeOnCollision : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<CameraShakeOnCollision>& type);

protected:
    void OnCollisionBegan(const Engine::Collision& collision) override;
    virtual void TriggerEvent() {}                                  // called after each shake has started
    virtual bool Filter(const Engine::Collision&) { return true; }  // returns false to ignore the collision

private:
    bool _Once = false, _shaken = false;
};

}  // namespace Kelmar
