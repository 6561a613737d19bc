#pragma once
#include <string>

#include "engine/core/MathTypes.h"
#include "engine/scene/Component.h"

namespace Engine {
class Button;
class SceneObject;
class Transform;
}  // namespace Engine
namespace Orvik::SequenceActions {
class ISequencer;
}

// The places where cheats and helpers of test scenes belong. There are no cheats yet.
namespace Kelmar::Testing {

class ACheats : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ACheats>& type);

protected:
    ACheats() = default;
};
class LevelCheats : public ACheats {
public:
    static void Describe(Engine::TypeBuilder<LevelCheats>& type);
};
class ProgressCheats : public ACheats {
public:
    static void Describe(Engine::TypeBuilder<ProgressCheats>& type);
};
class ToggleableCheat {};

class SequencerDebugger : public Engine::Component {  // leads whoever looks at the running game to its sequencer
public:
    static void Describe(Engine::TypeBuilder<SequencerDebugger>& type);
    Orvik::SequenceActions::ISequencer* Sequencer() const;  // none before it is there
};

}  // namespace Kelmar::Testing
namespace Kelmar::Utils {

class TestSceneHelper : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<TestSceneHelper>& type);
};
class RedirectSelectionToParent : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<RedirectSelectionToParent>& type);
};

}  // namespace Kelmar::Utils
namespace Orvik::Debugging::Cheats {

struct SwitchBtn {
    Engine::Vec2 Position, Size;
    std::string Text;
};

class CheatsInitializer : public Engine::Component {  // where the button stands that will open the cheats
public:
    static void Describe(Engine::TypeBuilder<CheatsInitializer>& type);

private:
    bool InstantiateButton = true;
    Engine::Ref<Engine::SceneObject> ButtonTemplate;
    Engine::Ref<Engine::Transform> ButtonSpawnTransform;
    Engine::Vec2 ButtonOffset{0};
    Engine::Ref<Engine::Button> _button;
    std::string CheatsID;
};

}  // namespace Orvik::Debugging::Cheats
