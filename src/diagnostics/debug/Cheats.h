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

// Placeholders for cheats and for helpers in test scenes. No cheats exist yet.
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

// Gives access to the sequencer of the running game, for debugging.
class SequencerDebugger : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<SequencerDebugger>& type);
    Orvik::SequenceActions::ISequencer* Sequencer() const;  // null until the sequencer is registered as a service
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

// Settings of the button that will open the cheats. Nothing creates this button yet.
class CheatsInitializer : public Engine::Component {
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
