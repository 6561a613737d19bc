#pragma once
#include "engine/physics/Layers.h"
#include "framework/core/ServiceBases.h"
#include "framework/view/ViewBehaviour.h"

namespace Engine {
class Camera;
class Canvas;
}  // namespace Engine

namespace Orvik::View {

// Provides the active camera. This is the camera that overrides DefaultBaseCamera or, if there is none, DefaultBaseCamera itself.
class GlobalCamera : public Core::AServiceManager<GlobalCamera> {
public:
    using ChangeCallback = Engine::Callback<void(GlobalCamera& globalCamera, Engine::Ref<Engine::Camera> previousOverrideCamera)>;
    static void Describe(Engine::TypeBuilder<GlobalCamera>& type);
    static Engine::Ref<Engine::Camera> Current();  // returns ActiveCamera() of the service, or null if there is no service

    Engine::Ref<Engine::Camera> ActiveCamera() const { return _overrideBaseCamera ? _overrideBaseCamera : DefaultBaseCamera; }
    Engine::Ref<Engine::Camera> OverrideBaseCamera() const { return _overrideBaseCamera; }
    // Disables DefaultBaseCamera. If `newCamera` is null, removes the override and enables DefaultBaseCamera again.
    void SetOverrideBaseCamera(Engine::Ref<Engine::Camera> newCamera);
    Engine::CallbackList<GlobalCamera&, Engine::Ref<Engine::Camera>>& OnOverrideBaseCameraChanged() { return _onOverrideBaseCameraChanged; }

private:
    Engine::Ref<Engine::Camera> DefaultBaseCamera, _overrideBaseCamera;
    // Stays true if the override camera is destroyed, so that SetOverrideBaseCamera({}) still enables DefaultBaseCamera.
    bool _isOverridden = false;
    Engine::CallbackList<GlobalCamera&, Engine::Ref<Engine::Camera>> _onOverrideBaseCameraChanged;
};

class AGlobalCameraChangeListener : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<AGlobalCameraChangeListener>& type);

protected:
    void OnStart() override;
    void OnDestroy() override;
    virtual void Initialize(GlobalCamera& globalCamera) = 0;
    virtual void OnOverrideBaseCameraChanged(GlobalCamera& globalCamera, Engine::Ref<Engine::Camera> previousOverrideCamera) = 0;
};

// Makes the active camera the camera of the Canvas on the same object.
class GlobalCameraLinkToCanvas : public AGlobalCameraChangeListener {
public:
    static void Describe(Engine::TypeBuilder<GlobalCameraLinkToCanvas>& type);

protected:
    void Initialize(GlobalCamera& globalCamera) override { OnOverrideBaseCameraChanged(globalCamera, {}); }
    void OnOverrideBaseCameraChanged(GlobalCamera& globalCamera, Engine::Ref<Engine::Camera> previousOverrideCamera) override;
};

class GlobalCameraOverride : public Engine::Component {  // when enabled, overrides the active camera with TargetCamera
public:
    static void Describe(Engine::TypeBuilder<GlobalCameraOverride>& type);

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    Engine::Ref<Engine::Camera> TargetCamera;
};

class GlobalCameraLayerBehaviour : public AViewBehaviour {  // when shown, adds the layers of `mask` to the active camera
public:
    static void Describe(Engine::TypeBuilder<GlobalCameraLayerBehaviour>& type);

protected:
    void OnShow() override;
    void OnHide() override;

private:
    Engine::LayerMask mask;
    Engine::Ref<Engine::Camera> _camera;  // the camera whose culling mask OnShow() has changed
    Engine::LayerMask _addedLayers;       // the layers that OnShow() has added to the culling mask
};

}  // namespace Orvik::View
