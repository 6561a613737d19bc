#pragma once
#include "engine/scene/Component.h"

namespace Engine {
class DataAsset;
}
namespace Orvik::View::Window {
class WindowDefinition;
}

// Loads all managers of the scene and gives the player some money. Then activates an object or opens a window. Without a context, the
// window shows the current offers of the weapons vendor.
class Visit : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<Visit>& type);

protected:
    void OnStart() override;

private:
    Engine::Routine Enter();

    Engine::Ref<Orvik::View::Window::WindowDefinition> _Window;
    Engine::Ref<Engine::DataAsset> _Context;
    Engine::Ref<Engine::SceneObject> _objectToActivate;
    int _Coins = 0, _Gems = 0;
};
