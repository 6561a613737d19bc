#pragma once
#include <string>

#include "engine/audio/SoundName.h"
#include "engine/scene/Component.h"

namespace Engine {
class Animator;
class ClipAnimation;
class DataAsset;
class VirtualCamera;
}  // namespace Engine
namespace Kelmar::Level {
class Waypoint;
}
namespace Orvik::View::Window {
class WindowDefinition;
}

namespace Kelmar::Animations {

// A vendor's stall at the end of a level. When the hero passes triggerWaypoint, the camera shows the vendor, and OpenWindow() is called.
class AVendorController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<AVendorController>& type);
    void Activate();

    // Called by events of the vendor's animation clips.
    void ToIdle();
    void Shake();

protected:
    void OnWake() override;
    virtual void OpenWindow() = 0;

private:
    Engine::Ref<Engine::Animator> mainAnimator;
    Engine::Ref<Engine::Animator> vendorAnimator;  // optional
    Engine::Ref<Engine::ClipAnimation> timeline;   // optional
    Engine::SoundName vendorSound;                 // optional
    Engine::Ref<Level::Waypoint> triggerWaypoint;
    Engine::Ref<Engine::VirtualCamera> virtualCamera;
};

class VendorController : public AVendorController {
public:
    static void Describe(Engine::TypeBuilder<VendorController>& type);

protected:
    void OpenWindow() override;

private:
    Engine::Ref<Orvik::View::Window::WindowDefinition> _WindowDefinition;
    Engine::Ref<Engine::DataAsset> _Context;
};

class WeaponsDealerVendorController : public AVendorController {
public:
    static void Describe(Engine::TypeBuilder<WeaponsDealerVendorController>& type);

protected:
    void OpenWindow() override;
};

}  // namespace Kelmar::Animations
