#pragma once
#include <string>

#include "engine/scene/Component.h"

namespace Engine {
class ALabel;
}

namespace Orvik::Core::Versions::Display {

// Shows the version of the game in the label of its object, such as "v_1.4.0.03".
class GameVersionTextController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<GameVersionTextController>& type);

protected:
    void OnWake() override;
    void OnStart() override;

private:
    int VersionDepth = 4;  // number of version components to show
    std::string Prefix = "v_";
    std::string ZeroFormatting = "0002";  // one digit for each version component: its minimum length
    Engine::Ref<Engine::ALabel> _versionTextField;
};

}  // namespace Orvik::Core::Versions::Display
