#pragma once
#include "engine/physics/Layers.h"
#include "framework/core/ServiceBases.h"
#include "framework/view/ViewBehaviour.h"

namespace Engine {
class Camera;
class Canvas;
}  // namespace Engine

namespace Orvik::View {

// Names the camera that the user interface is drawn through: its own, or the one by which a scene replaces it for a while. Its own is
// switched off meanwhile.
class GlobalCamera : public Core::AServiceManager<GlobalCamera> {
public:
    using ChangeCallback = Engine::Callback<void(GlobalCamera& globalCamera, Engine::Ref<Engine::Camera> previousOverrideCamera)>;
    static void Describe(Engine::TypeBuilder<GlobalCamera>& type);
    static Engine::Ref<Engine::Camera> Current();  // of the service; none without one

    Engine::Ref<Engine::Camera> ActiveCamera() const { return _overrideBaseCamera ? _overrideBaseCamera : DefaultBaseCamera; }
    Engine::Ref<Engine::Camera> OverrideBaseCamera() const { return _overrideBaseCamera; }
    void SetOverrideBaseCamera(Engine::Ref<Engine::Camera> newCamera);  // none: its own again
    Engine::CallbackList<GlobalCamera&, Engine::Ref<Engine::Camera>>& OnOverrideBaseCameraChanged() { return _onOverrideBaseCameraChanged; }

private:
    Engine::Ref<Engine::Camera> DefaultBaseCamera, _overrideBaseCamera;
    bool _isOverridden = false;  // also by a camera that is gone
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

class GlobalCameraLinkToCanvas : public AGlobalCameraChangeListener {  // the canvas of its object always uses the current camera
public:
    static void Describe(Engine::TypeBuilder<GlobalCameraLinkToCanvas>& type);

protected:
    void Initialize(GlobalCamera& globalCamera) override { OnOverrideBaseCameraChanged(globalCamera, {}); }
    void OnOverrideBaseCameraChanged(GlobalCamera& globalCamera, Engine::Ref<Engine::Camera> previousOverrideCamera) override;
};

class GlobalCameraOverride : public Engine::Component {  // its camera is the current one while it is enabled
public:
    static void Describe(Engine::TypeBuilder<GlobalCameraOverride>& type);

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    Engine::Ref<Engine::Camera> TargetCamera;
};

class GlobalCameraLayerBehaviour : public AViewBehaviour {  // while it is shown, the current camera shows its layers too
public:
    static void Describe(Engine::TypeBuilder<GlobalCameraLayerBehaviour>& type);

protected:
    void OnShow() override;
    void OnHide() override;

private:
    Engine::LayerMask mask;
    Engine::Ref<Engine::Camera> _camera;  // that shows them for it
    Engine::LayerMask _added;             // those that it did not show anyway
};

}  // namespace Orvik::View
