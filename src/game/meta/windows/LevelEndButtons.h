#pragma once
#include "framework/view/window/WindowController.h"

namespace Engine {
class Button;
}
namespace Kelmar::Adverts {
class VideoButton;
}

// Buttons that start the next level, or restart or skip the current one. The buttons close the window without a result. With a
// LevelSuccessWindowResult, the GameplayManager would start one more level.
namespace Kelmar::UI {

class ButtonProceedToNextLevel : public Orvik::View::Window::AWindowBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ButtonProceedToNextLevel>& type);

protected:
    void OnShow() override;

private:
    void OnClicked();
    Engine::Ref<Engine::Button> _button;  // if null, the Button on the same object is used
};

class ButtonRestartFromCheckpoint : public Orvik::View::Window::AWindowBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ButtonRestartFromCheckpoint>& type);

protected:
    void OnShow() override;

private:
    void OnClicked();
    Engine::Ref<Engine::Button> _button;  // if null, the Button on the same object is used
};

// Skips the level when the player has watched a video.
class ButtonSkipLevel : public Orvik::View::Window::AWindowBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ButtonSkipLevel>& type);

protected:
    void OnShow() override;

private:
    void OnWatched();
    Engine::Ref<Adverts::VideoButton> _videoButton;  // if null, the VideoButton on the same object is used
};

}  // namespace Kelmar::UI
