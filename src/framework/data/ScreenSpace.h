#pragma once
#include "engine/core/MathTypes.h"
#include "engine/scene/Component.h"
#include "framework/core/ServiceBases.h"

namespace Engine {
class Camera;
class Canvas;
class RectTransform;
}  // namespace Engine

namespace Orvik::Utils {

// Crops the view of a camera to CameraCutoutRect, and draws this cutout in a part of the screen, ViewportCutoutRect. Both rectangles are
// fractions, measured from the bottom left: {0, 0, 1, 1} is the whole view or screen. Apply() does nothing if one of the rectangles is
// empty. The result is only correct for an orthographic camera and for the rectangles of a swipe transition.
//
// The original settings of the camera are stored in a snapshot. Apply() calculates the new settings from the snapshot, and
// RestoreSettingsSnapshot() resets the camera.
class CameraCutout : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<CameraCutout>& type);
    void TakeSettingsSnapshot();
    void Apply();
    void RestoreSettingsSnapshot();

    // The snapshot of the camera's settings.
    float OrthographicSize = 0, AspectRatio = 0, FieldOfView = 0;
    Engine::Vec3 Position{0};
    Engine::Quat Rotation;

    bool AutoUpdate = false;  // true if Apply() runs in every frame
    Engine::Rect CameraCutoutRect{0, 0, 1, 1}, ViewportCutoutRect{0, 0, 1, 1};

protected:
    void OnWake() override { TakeSettingsSnapshot(); }
    void OnFrame() override;

private:
    bool _hadCustomAspect = false;
};

struct IPositionTranslator {
    virtual ~IPositionTranslator() = default;
    virtual Engine::Vec3 WorldToViewport(Engine::Vec3 worldPosition) const = 0;
    virtual Engine::Vec3 ViewportToWorld(Engine::Vec3 viewportPosition) const = 0;
    virtual Engine::Vec3 WorldToScreen(Engine::Vec3 worldPosition) const = 0;
    virtual Engine::Vec3 ScreenToWorld(Engine::Vec3 screenPosition) const = 0;
};

// A component that converts positions and can register itself as a service. Base is the component class to extend. Derived classes choose
// the type of the service.
template <class Base> class APositionTranslator : public Base, public IPositionTranslator {
public:
    bool RegisterAsService() const { return _registerAsService; }
    void SetRegisterAsService(bool value) {
        _registerAsService = value;
        UpdateRegistration();
    }
    void UpdateRegistration() {
        if (_registerAsService)
            RegisterService();
        else
            UnregisterService();
    }

protected:
    void OnDestroy() override { UnregisterService(); }
    virtual void RegisterService() = 0;
    virtual void UnregisterService() = 0;

    bool _registerAsService = false;
};

// Converts positions with a camera. If content does not set the camera, the camera on the same scene object is used.
class ACameraPositionTranslator : public APositionTranslator<Core::ABaseService> {
public:
    static void Describe(Engine::TypeBuilder<ACameraPositionTranslator>& type);
    Engine::Vec3 WorldToViewport(Engine::Vec3 worldPosition) const override;
    Engine::Vec3 ViewportToWorld(Engine::Vec3 viewportPosition) const override;
    Engine::Vec3 WorldToScreen(Engine::Vec3 worldPosition) const override;
    Engine::Vec3 ScreenToWorld(Engine::Vec3 screenPosition) const override;

protected:
    void OnWake() override;
    Engine::Ref<Engine::Camera> Camera;
};

// Converts positions with the camera of a canvas, or returns zero vectors if the canvas has no camera. If clampToPlane is true, the
// functions ignore the depth (z) of viewport and screen positions, and use the local z position of the canvas instead.
class ACanvasPositionTranslator : public APositionTranslator<Engine::Component> {
public:
    static void Describe(Engine::TypeBuilder<ACanvasPositionTranslator>& type);
    Engine::Vec3 WorldToViewport(Engine::Vec3 worldPosition) const override;
    Engine::Vec3 ViewportToWorld(Engine::Vec3 viewportPosition) const override { return ViewportToWorld(viewportPosition, ClampToPlane); }
    Engine::Vec3 ViewportToWorld(Engine::Vec3 viewportPosition, bool clampToPlane) const;
    Engine::Vec3 WorldToScreen(Engine::Vec3 worldPosition) const override;
    Engine::Vec3 ScreenToWorld(Engine::Vec3 screenPosition) const override { return ScreenToWorld(screenPosition, ClampToPlane); }
    Engine::Vec3 ScreenToWorld(Engine::Vec3 screenPosition, bool clampToPlane) const;

protected:
    void OnWake() override;
    Engine::Ref<Engine::Canvas> Canvas;
    bool ClampToPlane = true;

private:
    Engine::Camera* CameraOfCanvas() const;
    Engine::Vec3 WithCanvasDepth(Engine::Vec3 position) const;
};

}  // namespace Orvik::Utils
