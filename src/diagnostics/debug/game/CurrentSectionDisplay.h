#pragma once
#include <string>

#include "engine/scene/Component.h"

namespace Engine {
class RichTextLabel;
}
namespace Kelmar::Gameplay {
class GameplayManager;
struct CheckpointPassedContext;
}  // namespace Kelmar::Gameplay

namespace Kelmar::Testing {

// Shows the names of the sections between the last checkpoint and the next one.
class CurrentSectionDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<CurrentSectionDisplay>& type);

protected:
    void OnWake() override;

private:
    void OnGameplayManager(Engine::Ref<Gameplay::GameplayManager> manager);
    void OnCheckpointProgressChanged(const Gameplay::CheckpointPassedContext& /*context*/) { Refresh(); }
    void Refresh();

    Engine::Ref<Engine::RichTextLabel> _Text;
};

}  // namespace Kelmar::Testing
