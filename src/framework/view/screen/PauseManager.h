#pragma once
#include "engine/scene/Component.h"

namespace Engine {
class Canvas;
}

namespace Orvik::View::Screen {

// A pause overlay on the back key.
class PauseManager : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<PauseManager>& type);
    void Pause();
    void Quit();

protected:
    void OnStart() override;
    void OnFrame() override;

private:
    Engine::Ref<Engine::Canvas> _canvas;
};

}  // namespace Orvik::View::Screen
