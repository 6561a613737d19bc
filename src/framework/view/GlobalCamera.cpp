#include "framework/view/GlobalCamera.h"

#include "engine/render/Camera.h"
#include "engine/ui/Canvas.h"

using namespace Engine;
using Orvik::Core::AGame;

namespace Orvik::View {

void GlobalCamera::Describe(TypeBuilder<GlobalCamera>& type) {
    type.Base<AServiceManager<GlobalCamera>>().Field<&GlobalCamera::DefaultBaseCamera>("DefaultBaseCamera");
}

Ref<Camera> GlobalCamera::Current() {
    const auto* service = AGame::Service<GlobalCamera>();
    return service ? service->ActiveCamera() : nullptr;
}

void GlobalCamera::SetOverrideBaseCamera(Ref<Camera> newCamera) {
    const bool isOverride = bool(newCamera);
    if (newCamera == _overrideBaseCamera && isOverride == _isOverridden) return;
    _isOverridden = isOverride;
    if (DefaultBaseCamera) DefaultBaseCamera->SetEnabled(!isOverride);

    const Ref<Camera> previousCamera = _overrideBaseCamera;
    _overrideBaseCamera = newCamera;
    _onOverrideBaseCameraChanged(*this, previousCamera);
}

void AGlobalCameraChangeListener::Describe(TypeBuilder<AGlobalCameraChangeListener>& type) { type.Base<Component>(); }
void AGlobalCameraChangeListener::OnStart() {
    auto* service = AGame::Service<GlobalCamera>();
    if (!service) return;
    service->OnOverrideBaseCameraChanged().Add({this, &AGlobalCameraChangeListener::OnOverrideBaseCameraChanged});
    Initialize(*service);
}
void AGlobalCameraChangeListener::OnDestroy() {
    if (auto* service = AGame::Service<GlobalCamera>())
        service->OnOverrideBaseCameraChanged().Remove({this, &AGlobalCameraChangeListener::OnOverrideBaseCameraChanged});
}

void GlobalCameraLinkToCanvas::Describe(TypeBuilder<GlobalCameraLinkToCanvas>& type) { type.Base<AGlobalCameraChangeListener>(); }
void GlobalCameraLinkToCanvas::OnOverrideBaseCameraChanged(GlobalCamera& globalCamera, Ref<Camera>) {
    if (auto* canvas = Get<Canvas>()) canvas->SetWorldCamera(globalCamera.ActiveCamera());
}

void GlobalCameraOverride::Describe(TypeBuilder<GlobalCameraOverride>& type) {
    type.Base<Component>().Field<&GlobalCameraOverride::TargetCamera>("TargetCamera");
}
void GlobalCameraOverride::OnEnable() {
    if (auto* service = AGame::Service<GlobalCamera>()) service->SetOverrideBaseCamera(TargetCamera);
}
void GlobalCameraOverride::OnDisable() {
    auto* service = AGame::Service<GlobalCamera>();
    if (service && service->OverrideBaseCamera() == TargetCamera) service->SetOverrideBaseCamera({});
}

void GlobalCameraLayerBehaviour::Describe(TypeBuilder<GlobalCameraLayerBehaviour>& type) {
    type.Base<AViewBehaviour>().Field<&GlobalCameraLayerBehaviour::mask>("mask");
}
void GlobalCameraLayerBehaviour::OnShow() {
    _camera = GlobalCamera::Current();
    if (!_camera) return;
    const LayerMask previousMask = _camera->CullingMask();
    _addedLayers = {mask.Bits & ~previousMask.Bits};
    _camera->SetCullingMask({previousMask.Bits | mask.Bits});
}
void GlobalCameraLayerBehaviour::OnHide() {
    if (_camera) _camera->SetCullingMask({_camera->CullingMask().Bits & ~_addedLayers.Bits});
    _camera = {};
}

}  // namespace Orvik::View
