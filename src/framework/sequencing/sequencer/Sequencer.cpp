#include "framework/sequencing/sequencer/Sequencer.h"

#include <algorithm>

#include "engine/core/Time.h"
#include "engine/scene/SceneObject.h"

using namespace Engine;
using Orvik::Core::AGame;

namespace Orvik::SequenceActions {

void Sequencer::RemoveSingleImmediate(const Action& sequenceAction) {
    const auto found = std::find(_immediateActions.begin(), _immediateActions.end(), sequenceAction);
    if (found != _immediateActions.end()) _immediateActions.erase(found);
}

void Sequencer::Pause(bool pause) {
    if (pause == IsPaused()) return;
    if (pause)
        _mainSequence->Pause();
    else
        _mainSequence->Play();
    const std::vector<Action> actions = _immediateActions;
    for (std::size_t i = actions.size(); i-- > 0;) {
        if (actions[i]->IsCompleted()) continue;
        if (pause)
            actions[i]->Pause();
        else
            actions[i]->Play();
    }
}

void Sequencer::OnUpdate() {
    const float delta = Time::Delta(), timeScale = TimeScale();
    _mainSequence->Update(delta);
    if (IsPaused()) return;
    for (std::size_t i = _immediateActions.size(); i-- > 0;) {
        if (i >= _immediateActions.size()) continue;  // an update may remove other actions
        const Action action = _immediateActions[i];
        if (!action->IsActive()) {
            RemoveSingleImmediate(action);
            action->Dispose();
            return;  // the remaining actions are updated again in the next frame
        }
        if (!action->IsCompleted()) action->Update(delta * timeScale);
        if (!action->IsCompleted()) continue;
        RemoveSingleImmediate(action);
        action->Dispose();
    }
}

static void RegisterSequencer() {
    if (!AGame::IsServiceRegistered<ISequencer>()) AGame::RegisterService<ISequencer>(std::make_shared<Sequencer>());
}

void RegisterISequencer::Describe(TypeBuilder<RegisterISequencer>& type) { type.Base<Component>(); }
void RegisterISequencer::OnStart() {
    RegisterSequencer();
    Destroy(this);
}

void SequencerInitializer::Describe(TypeBuilder<SequencerInitializer>& type) { type.Base<Component>(); }
Routine SequencerInitializer::LoadingRoutine() {
    RegisterSequencer();
    co_await NextFrame();
    Destroy(&GetSceneObject());
}

}  // namespace Orvik::SequenceActions
