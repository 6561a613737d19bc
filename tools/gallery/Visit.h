#pragma once
#include "engine/scene/Component.h"

namespace Engine {
class DataAsset;
}
namespace Orvik::View::Window {
class WindowDefinition;
}

// Loads the saves and all managers of the scene, gives the player coins and gems, and starts a limited offer. Then activates an
// object and opens a window, if the scene file names them.
class Visit : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<Visit>& type);

protected:
    void OnStart() override;

private:
    Engine::Routine Run();
    void OpenWindow();

    Engine::Ref<Orvik::View::Window::WindowDefinition> _Window;
    Engine::Ref<Engine::DataAsset> _Context;  // passed to the window; if null, the window gets offers of the weapons vendor
    Engine::Ref<Engine::SceneObject> _objectToActivate;
    int _Coins = 0, _Gems = 0;
};
