#include "framework/sequencing/sequencer/Sequence.h"

#include <algorithm>

#include "framework/sequencing/sequencer/SequenceActions.h"

using namespace Engine;

namespace Orvik::SequenceActions {

void ISequenceContainer::Append(Callback<void()> callback, float delay, std::string_view track) {
    Append(std::make_shared<Actions::CallbackSequenceAction>(std::move(callback), delay), track);
}
void ISequenceContainer::Prepend(Callback<void()> callback, float delay, bool afterPlayingAction, std::string_view track) {
    Prepend(std::make_shared<Actions::CallbackSequenceAction>(std::move(callback), delay), track, afterPlayingAction);
}
ISequenceContainer::Action ISequenceContainer::GetSequenceAction(int id, bool recursive) const {
    return FindAction([&](const ASequenceAction& action) { return action.ID == id; }, recursive);
}
ISequenceContainer::Action ISequenceContainer::GetSequenceAction(std::string_view stringID, bool recursive) const {
    return FindAction([&](const ASequenceAction& action) { return action.StringID == stringID; }, recursive);
}
ISequenceContainer::Action ISequenceContainer::GetSequenceAction(Ref<Object> objectID, bool recursive) const {
    return FindAction([&](const ASequenceAction& action) { return objectID && action.ObjectID == objectID; }, recursive);
}

// ---- Adding

void Sequence::Insert(std::span<const Action> actions, std::string_view track, Position position) {
    _isCompleted = false;
    if (!track.empty()) {
        const std::size_t nameEnd = track.find(Separator);
        const std::string_view nestedTrack = nameEnd == std::string_view::npos ? std::string_view() : track.substr(nameEnd + 1);
        return GetOrAddTrackSequence(track.substr(0, nameEnd)).Insert(actions, nestedTrack, position);
    }
    std::ptrdiff_t index = 0;
    if (position == Position::Last)
        index = std::ssize(_actions);
    else if (position == Position::AfterPlaying && !_actions.empty() && _actions.front()->IsPlaying())
        index = 1;
    if (index <= _currentUpdateIndex) _currentUpdateIndex += static_cast<int>(actions.size());  // so that it stays at the same action
    _actions.insert(_actions.begin() + index, actions.begin(), actions.end());
    for (const Action& action : actions) AttachAction(*action);
}

void Sequence::AttachAction(ASequenceAction& action) {
    action.OnDisposed.Add({this, &Sequence::DisposeAction});
    action._parentSequence = this;
    action.SetParentTimeScale(TimeScale());
}

static auto HasName(std::string_view name) {
    return [name](const auto& track) { return track.first == name; };
}

Sequence& Sequence::GetOrAddTrackSequence(std::string_view name) {
    auto found = std::find_if(_trackSequences.begin(), _trackSequences.end(), HasName(name));
    if (found == _trackSequences.end()) found = _trackSequences.insert(found, Track(name, nullptr));
    std::shared_ptr<Sequence>& track = found->second;
    if (!track || !track->IsActive()) {  // a killed sequence never plays again
        track = std::make_shared<Sequence>();
        track->_parentSequence = this;
        track->SetParentTimeScale(TimeScale());
    }
    return *track;
}

// ---- Finding and removing

Sequence* Sequence::GetTrackSequence(std::string_view track) const {
    const auto found = std::find_if(_trackSequences.begin(), _trackSequences.end(), HasName(track));
    return found == _trackSequences.end() ? nullptr : found->second.get();
}

ISequenceContainer::Action Sequence::FindAction(const std::function<bool(const ASequenceAction&)>& test, bool recursive) const {
    for (const Action& action : _actions) {
        if (test(*action)) return action;
        const auto* sequence = recursive ? dynamic_cast<const Sequence*>(action.get()) : nullptr;
        if (!sequence) continue;
        if (Action found = sequence->FindAction(test, true)) return found;
    }
    for (const auto& [name, track] : _trackSequences)
        if (Action found = track->FindAction(test, recursive)) return found;
    return nullptr;
}

bool Sequence::RemoveAction(const ASequenceAction& action, bool recursive) {
    for (std::size_t i = 0; i < _actions.size(); ++i) {
        if (_actions[i].get() == &action) {
            const Action removed = _actions[i];
            removed->OnDisposed.Remove({this, &Sequence::DisposeAction});
            if (static_cast<int>(i) <= _currentUpdateIndex) --_currentUpdateIndex;  // so that UpdateInParallel() skips no action
            _actions.erase(_actions.begin() + static_cast<std::ptrdiff_t>(i));
            return true;
        }
        auto* sequence = recursive ? dynamic_cast<Sequence*>(_actions[i].get()) : nullptr;
        if (sequence && sequence->RemoveAction(action, true)) return true;
    }
    for (const auto& [name, track] : _trackSequences)
        if (track->RemoveAction(action, recursive)) return true;
    return false;
}

bool Sequence::RemoveTrack(std::string_view track) {
    const auto found = std::find_if(_trackSequences.begin(), _trackSequences.end(), HasName(track));
    if (track.empty() || found == _trackSequences.end()) return false;
    const std::shared_ptr<Sequence> removed = found->second;
    _trackSequences.erase(found);
    removed->Dispose();
    return true;
}

// ---- Update

void Sequence::Update(float parentDeltaTime) {
    if (IsPaused() || IsCompleted()) return;
    const float deltaTime = GetLocalDeltaTime(parentDeltaTime);
    if (ConsumeDelay(deltaTime)) return;
    if (!IsPlaying()) {
        Play();
        TryUpdate(0);
        return;
    }
    if (RunActionsInParallel)
        UpdateInParallel(deltaTime);
    else
        UpdateInOrder(deltaTime);
    UpdateTracks(deltaTime);
    if (!HasActions() && IsPlaying()) SetAsComplete();
}

void Sequence::UpdateInParallel(float deltaTime) {
    for (_currentUpdateIndex = 0; _currentUpdateIndex < static_cast<int>(_actions.size()); ++_currentUpdateIndex) {
        const Action action = _actions[static_cast<std::size_t>(_currentUpdateIndex)];
        if (action->IsActive() && !action->IsCompleted()) action->TryUpdate(deltaTime);
        if (!action->IsActive())
            RemoveAction(*action);
        else if (action->IsCompleted())
            action->Dispose();
    }
    _currentUpdateIndex = -1;
}

// When an action is completed, the next one is updated in the same frame, also with the whole deltaTime.
void Sequence::UpdateInOrder(float deltaTime) {
    while (!_actions.empty() && !IsPaused()) {
        const Action head = _actions.front();
        if (head->IsActive()) {
            if (!head->IsCompleted()) head->TryUpdate(deltaTime);
            if (!head->IsCompleted()) return;
        }
        std::erase(_actions, head);
        if (head->IsActive()) head->Dispose();
    }
}

void Sequence::UpdateTracks(float deltaTime) {
    const auto isRunning = [](const Sequence& track) { return track.IsActive() && !track.IsCompleted(); };
    for (std::size_t i = 0; i < _trackSequences.size(); ++i) {
        const std::shared_ptr<Sequence> track = _trackSequences[i].second;
        if (isRunning(*track)) track->TryUpdate(deltaTime);
    }
    for (std::size_t i = _trackSequences.size(); i-- > 0;) {  // only now, because updating a track may add actions to another one
        if (i >= _trackSequences.size() || isRunning(*_trackSequences[i].second)) continue;
        const std::shared_ptr<Sequence> track = std::move(_trackSequences[i].second);
        _trackSequences.erase(_trackSequences.begin() + static_cast<std::ptrdiff_t>(i));
        track->Dispose();
    }
}

// ---- States

template <class Call> void Sequence::ForEachTrack(Call call) {
    const std::vector<Track> tracks = _trackSequences;
    for (const auto& [name, track] : tracks) call(*track);
}

void Sequence::Play() {
    ASequenceAction::Play();
    const std::vector<Action> actions = _actions;
    // The paused action is not the first one if another was inserted before it.
    for (const Action& action : actions)
        if (action == actions.front() || action->IsPaused()) action->Play();
    ForEachTrack([](Sequence& track) { track.Play(); });
}
void Sequence::Pause() {
    ASequenceAction::Pause();
    if (const Action head = _actions.empty() ? nullptr : _actions.front()) head->Pause();
    ForEachTrack([](Sequence& track) { track.Pause(); });
}
void Sequence::Complete(bool withCallbacks) {
    const auto keepAlive = weak_from_this().lock();  // a callback may remove this sequence
    for (const Action& action : std::vector(_actions)) action->Complete(withCallbacks);
    ForEachTrack([&](Sequence& track) { track.Complete(withCallbacks); });
    TryUpdate(0);
}
void Sequence::Kill(bool complete) {
    const auto keepAlive = weak_from_this().lock();
    for (const Action& action : std::vector(_actions)) action->Kill(complete);
    ForEachTrack([&](Sequence& track) { track.Kill(complete); });
    ASequenceAction::Kill(complete);
}

void Sequence::CompleteOnlyPlayingSequences() {
    const auto keepAlive = weak_from_this().lock();
    if (!IsPlaying()) return;
    std::vector<Action> actions = _actions;
    std::erase_if(actions, [](const Action& action) { return !action->IsPlaying(); });
    if (!RunActionsInParallel && !actions.empty()) actions.resize(1);
    for (std::size_t i = actions.size(); i-- > 0;) actions[i]->Complete(true);
    ForEachTrack([](Sequence& track) {
        if (track.IsPlaying()) track.Complete(true);
    });
}

void Sequence::OnTimeScaleChanged() {
    for (const Action& action : _actions) action->SetParentTimeScale(TimeScale());
    for (const auto& [name, track] : _trackSequences) track->SetParentTimeScale(TimeScale());
}

}  // namespace Orvik::SequenceActions
