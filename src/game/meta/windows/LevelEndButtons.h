#pragma once
#include "framework/view/window/WindowController.h"

namespace Engine {
class Button;
}
namespace Kelmar::Adverts {
class VideoButton;
}

// Buttons that lead on from a level's end by themselves and close their window without an answer, so that nobody else leads on too.
namespace Kelmar::UI {

class ButtonProceedToNextLevel : public Orvik::View::Window::AWindowBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ButtonProceedToNextLevel>& type);

protected:
    void OnShow() override;

private:
    void OnClicked();
    Engine::Ref<Engine::Button> _button;  // these three: none for the one on its object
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

class ButtonSkipLevel : public Orvik::View::Window::AWindowBehaviour {  // for a video
public:
    static void Describe(Engine::TypeBuilder<ButtonSkipLevel>& type);

protected:
    void OnShow() override;

private:
    void OnWatched();
    Engine::Ref<Adverts::VideoButton> _videoButton;
};

}  // namespace Kelmar::UI
