#pragma once
#include "engine/scene/Component.h"

namespace Engine {
class DataAsset;
}
namespace Orvik::View::Window {
class WindowDefinition;
}

// Starts all managers of the scene and gives the player some money. Then it switches an object on, or opens a window: with its context,
// else with what the dealer has.
class Visit : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<Visit>& type);

protected:
    void OnStart() override;

private:
    Engine::Routine Enter();

    Engine::Ref<Orvik::View::Window::WindowDefinition> _Window;
    Engine::Ref<Engine::DataAsset> _Context;
    Engine::Ref<Engine::SceneObject> _SwitchedOn;
    int _Coins = 0, _Gems = 0;
};
