#pragma once
#include "engine/core/Signal.h"
#include "engine/scene/Component.h"

namespace Engine {
class CameraNoise;
class VirtualCamera;
}  // namespace Engine

namespace Kelmar {

// Shakes its virtual camera, alone or together with all others. One without noise stands still.
class VirtualCameraShake : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<VirtualCameraShake>& type);

    static Engine::Signal<>& SignalShakeAllCameras();
    static void ShakeAll() { SignalShakeAllCameras().Dispatch(); }
    void Shake();  // with full strength, also in the middle of a shake

    float frequencyGain() const;  // -1 without noise
    void SetFrequencyGain(float gain);
    bool TryGetNoiseComponent(Engine::CameraNoise*& noiseComponent) const;
    bool IsNoiseComponentMissing() const;

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    Engine::Ref<Engine::VirtualCamera> virtualCam;  // none: the one on its object
    float intensity = 2, time = 0.1f;
};

class CameraShakeOnCollision : public Engine::Component {  // on a body: when it bumps into something, all cameras shake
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
