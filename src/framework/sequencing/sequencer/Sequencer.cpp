#include "framework/sequencing/sequencer/Sequencer.h"

#include <algorithm>

#include "engine/core/Time.h"
#include "engine/scene/SceneObject.h"

using namespace Engine;
using Orvik::Core::AGame;

namespace Orvik::SequenceActions {

void Sequencer::RemoveSingleImmediate(const ActionPtr& sequenceAction) {
    const auto found = std::find(_immediateActions.begin(), _immediateActions.end(), sequenceAction);
    if (found != _immediateActions.end()) _immediateActions.erase(found);
}

void Sequencer::Pause(bool pause) {
    if (pause == IsPaused()) return;
    const auto pauseOrPlay = [pause](ASequenceAction& action) {
        if (pause)
            action.Pause();
        else
            action.Play();
    };

    pauseOrPlay(*_mainSequence);
    const std::vector<ActionPtr> actions = _immediateActions;  // a copy, because listeners may change the original
    for (auto action = actions.rbegin(); action != actions.rend(); ++action)
        if (!(*action)->IsCompleted()) pauseOrPlay(**action);
}

void Sequencer::OnUpdate() {
    const float deltaTime = Time::Delta();
    const float scaledDeltaTime = deltaTime * TimeScale();
    _mainSequence->Update(deltaTime);  // Update() multiplies the time by the time scale itself
    if (!IsPaused()) UpdateImmediateActions(scaledDeltaTime);
}
void Sequencer::RemoveAndDispose(const ActionPtr& immediateAction) {
    RemoveSingleImmediate(immediateAction);
    immediateAction->Dispose();
}
void Sequencer::UpdateImmediateActions(float deltaTime) {
    // The loop runs backwards, because completed actions are removed.
    for (std::size_t i = _immediateActions.size(); i-- > 0;) {
        if (i >= _immediateActions.size()) continue;  // an update has removed other actions
        const ActionPtr action = _immediateActions[i];

        const bool isKilledOrDisposed = !action->IsActive();
        if (isKilledOrDisposed) {
            RemoveAndDispose(action);
            return;  // the remaining actions are not updated until the next frame
        }

        if (!action->IsCompleted()) action->Update(deltaTime);
        if (action->IsCompleted()) RemoveAndDispose(action);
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
