#pragma once
#include "engine/scene/Component.h"

namespace Engine {
class Canvas;
}

namespace Orvik::View::Screen {

// When the back key is pressed, pauses or resumes the game, and shows or hides the Canvas of the same object.
class PauseManager : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<PauseManager>& type);
    void Pause();  // pauses or resumes the game
    void Quit();

protected:
    void OnStart() override;
    void OnFrame() override;

private:
    Engine::Ref<Engine::Canvas> _canvas;
};

}  // namespace Orvik::View::Screen
