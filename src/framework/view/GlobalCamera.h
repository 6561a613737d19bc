#pragma once
#include "engine/physics/Layers.h"
#include "framework/core/ServiceBases.h"
#include "framework/view/ViewBehaviour.h"

namespace Engine {
class Camera;
class Canvas;
}  // namespace Engine

namespace Orvik::View {

// Provides the camera that renders the user interface: DefaultBaseCamera, or another camera that a scene has set in its place.
// DefaultBaseCamera is disabled while it is replaced.
class GlobalCamera : public Core::AServiceManager<GlobalCamera> {
public:
    using ChangeCallback = Engine::Callback<void(GlobalCamera& globalCamera, Engine::Ref<Engine::Camera> previousOverrideCamera)>;
    static void Describe(Engine::TypeBuilder<GlobalCamera>& type);
    static Engine::Ref<Engine::Camera> Current();  // the ActiveCamera() of the service; null if there is no service

    Engine::Ref<Engine::Camera> ActiveCamera() const { return _overrideBaseCamera ? _overrideBaseCamera : DefaultBaseCamera; }
    Engine::Ref<Engine::Camera> OverrideBaseCamera() const { return _overrideBaseCamera; }
    void SetOverrideBaseCamera(Engine::Ref<Engine::Camera> newCamera);  // null: back to DefaultBaseCamera
    Engine::CallbackList<GlobalCamera&, Engine::Ref<Engine::Camera>>& OnOverrideBaseCameraChanged() { return _onOverrideBaseCameraChanged; }

private:
    Engine::Ref<Engine::Camera> DefaultBaseCamera, _overrideBaseCamera;
    bool _isOverridden = false;  // stays true if the override camera is destroyed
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

class GlobalCameraLinkToCanvas : public AGlobalCameraChangeListener {  // makes the Canvas of the same object use the active camera
public:
    static void Describe(Engine::TypeBuilder<GlobalCameraLinkToCanvas>& type);

protected:
    void Initialize(GlobalCamera& globalCamera) override { OnOverrideBaseCameraChanged(globalCamera, {}); }
    void OnOverrideBaseCameraChanged(GlobalCamera& globalCamera, Engine::Ref<Engine::Camera> previousOverrideCamera) override;
};

class GlobalCameraOverride : public Engine::Component {  // while enabled, makes TargetCamera the active camera
public:
    static void Describe(Engine::TypeBuilder<GlobalCameraOverride>& type);

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    Engine::Ref<Engine::Camera> TargetCamera;
};

class GlobalCameraLayerBehaviour : public AViewBehaviour {  // while shown, the active camera also renders the layers in mask
public:
    static void Describe(Engine::TypeBuilder<GlobalCameraLayerBehaviour>& type);

protected:
    void OnShow() override;
    void OnHide() override;

private:
    Engine::LayerMask mask;
    Engine::Ref<Engine::Camera> _camera;  // the camera whose culling mask OnShow has changed
    Engine::LayerMask _addedLayers;       // the layers that it did not render before
};

}  // namespace Orvik::View
