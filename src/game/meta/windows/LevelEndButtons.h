#pragma once
#include "framework/view/window/WindowController.h"

namespace Engine {
class Button;
}
namespace Kelmar::Adverts {
class VideoButton;
}

// Buttons in the windows at the end of a level. They start the next step themselves and close their window without a level result, so that
// the GameplayManager does not start it a second time. If no button is assigned, they use the one on their own object.
namespace Kelmar::UI {

class ButtonProceedToNextLevel : public Orvik::View::Window::AWindowBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ButtonProceedToNextLevel>& type);

protected:
    void OnShow() override;

private:
    void OnClicked();
    Engine::Ref<Engine::Button> _button;
};

class ButtonRestartFromCheckpoint : public Orvik::View::Window::AWindowBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ButtonRestartFromCheckpoint>& type);

protected:
    void OnShow() override;

private:
    void OnClicked();
    Engine::Ref<Engine::Button> _button;
};

class ButtonSkipLevel : public Orvik::View::Window::AWindowBehaviour {  // skips the level after a video has been watched
public:
    static void Describe(Engine::TypeBuilder<ButtonSkipLevel>& type);

protected:
    void OnShow() override;

private:
    void OnWatched();
    Engine::Ref<Adverts::VideoButton> _videoButton;
};

}  // namespace Kelmar::UI
