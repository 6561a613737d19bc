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

// Shows a part of the camera's image (CameraCutoutRect) in a part of the screen (ViewportCutoutRect). Both rectangles are fractions of the
// whole, measured from the bottom left; Apply() does nothing if one of them is empty. The snapshot contains the original settings of the
// camera: Apply() calculates with them, RestoreSettingsSnapshot() brings them back.
class CameraCutout : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<CameraCutout>& type);
    void TakeSettingsSnapshot();
    void Apply();
    void RestoreSettingsSnapshot();

    float OrthographicSize = 0, AspectRatio = 0, FieldOfView = 0;
    Engine::Vec3 Position{0};
    Engine::Quat Rotation;
    bool AutoUpdate = false;  // apply in every frame
    Engine::Rect CameraCutoutRect{0, 0, 1, 1}, ViewportCutoutRect{0, 0, 1, 1};

protected:
    void OnWake() override { TakeSettingsSnapshot(); }
    void OnFrame() override;

private:
    bool _hadOwnAspect = false;
};

struct IPositionTranslator {
    virtual ~IPositionTranslator() = default;
    virtual Engine::Vec3 WorldToViewport(Engine::Vec3 worldPosition) const = 0;
    virtual Engine::Vec3 ViewportToWorld(Engine::Vec3 viewportPosition) const = 0;
    virtual Engine::Vec3 WorldToScreen(Engine::Vec3 worldPosition) const = 0;
    virtual Engine::Vec3 ScreenToWorld(Engine::Vec3 screenPosition) const = 0;
};

// A position translator that can register itself as a service. The subclass determines the type of the service, Base is its component
// class.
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

// Uses the assigned camera, or the one on its own scene object.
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

// Uses the camera of a canvas. Returns zero vectors if there is none. If clampToPlane is true, viewport and screen positions get the depth
// of the canvas instead of their own.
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
    Engine::Vec3 ClampedToPlane(Engine::Vec3 position, bool clampToPlane) const;
};

}  // namespace Orvik::Utils
