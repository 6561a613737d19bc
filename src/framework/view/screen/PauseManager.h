#pragma once
#include "engine/scene/Component.h"

namespace Engine {
class Canvas;
}

namespace Orvik::View::Screen {

// Pauses or resumes the game when the back key is pressed, and shows the Canvas of the same object during the pause.
class PauseManager : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<PauseManager>& type);
    void Pause();  // or resumes, if the game is paused
    void Quit();

protected:
    void OnStart() override;
    void OnFrame() override;

private:
    Engine::Ref<Engine::Canvas> _canvas;
};

}  // namespace Orvik::View::Screen
