#pragma once
#include "engine/core/Signal.h"
#include "engine/scene/Component.h"
#include "engine/ui/Pointer.h"

namespace Engine {
class Button;
class Camera;
}  // namespace Engine
namespace Kelmar::Characters::Hero {
class HeroCharacterController;
}

namespace Kelmar::Level {

class ScreenTapDetector : public Engine::Component, public virtual Engine::PointerDownReceiver {  // receives taps on the play area
public:
    static void Describe(Engine::TypeBuilder<ScreenTapDetector>& type);
    void OnPointerDown(Engine::PointerEvent&) override { SignalScreenTap.Dispatch(); }
    Engine::Signal<> SignalScreenTap;
};

}  // namespace Kelmar::Level

namespace Kelmar::Gameplay {

// Component in the level's scene that gives GameplayManager access to the hero, the camera, the taps and the tap-to-play button. Also
// starts the level music if no level music is playing.
class LevelController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<LevelController>& type);
    Characters::Hero::HeroCharacterController* Hero() const { return _Hero.Get(); }
    Engine::Camera* LevelCamera() const { return _LevelCamera.Get(); }
    Level::ScreenTapDetector* ScreenTapDetector() const { return _ScreenTapDetector.Get(); }
    Engine::Signal<> SignalTapToPlay;

protected:
    void OnWake() override;
    void OnDestroy() override;

private:
    void OnTapToPlay() { SignalTapToPlay.Dispatch(); }

    Engine::Ref<Characters::Hero::HeroCharacterController> _Hero;
    Engine::Ref<Engine::Camera> _LevelCamera;
    Engine::Ref<Level::ScreenTapDetector> _ScreenTapDetector;
    Engine::Ref<Engine::Button> _ButtonTapToPlay;
};

}  // namespace Kelmar::Gameplay
