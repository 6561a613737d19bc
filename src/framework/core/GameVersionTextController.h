#pragma once
#include <string>

#include "engine/scene/Component.h"

namespace Engine {
class ALabel;
}

namespace Orvik::Core::Versions::Display {

// Shows the build's version in the label of its object: "v_1.4.0.03".
class GameVersionTextController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<GameVersionTextController>& type);

protected:
    void OnWake() override;
    void OnStart() override;

private:
    int VersionDepth = 4;
    std::string Prefix = "v_", ZeroFormatting = "0002";
    Engine::Ref<Engine::ALabel> _versionTextField;
};

}  // namespace Orvik::Core::Versions::Display
