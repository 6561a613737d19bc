#include "framework/sequencing/sequencer/Sequence.h"

#include <algorithm>
#include <iterator>

#include "framework/sequencing/sequencer/SequenceActions.h"

using namespace Engine;

namespace Orvik::SequenceActions {

void ISequenceContainer::Append(Callback<void()> callback, float delay, std::string_view track) {
    Append(std::make_shared<Actions::CallbackSequenceAction>(std::move(callback), delay), track);
}
void ISequenceContainer::Prepend(Callback<void()> callback, float delay, bool afterPlayingAction, std::string_view track) {
    Prepend(std::make_shared<Actions::CallbackSequenceAction>(std::move(callback), delay), track, afterPlayingAction);
}
ISequenceContainer::ActionPtr ISequenceContainer::GetSequenceAction(int id, bool recursive) const {
    return FindAction([&](const ASequenceAction& action) { return action.ID == id; }, recursive);
}
ISequenceContainer::ActionPtr ISequenceContainer::GetSequenceAction(std::string_view stringID, bool recursive) const {
    return FindAction([&](const ASequenceAction& action) { return action.StringID == stringID; }, recursive);
}
ISequenceContainer::ActionPtr ISequenceContainer::GetSequenceAction(Ref<Object> objectID, bool recursive) const {
    return FindAction([&](const ASequenceAction& action) { return objectID && action.ObjectID == objectID; }, recursive);
}

// ---- Adding

void Sequence::InsertIntoTrack(std::span<const ActionPtr> actions, std::string_view trackPath, Position position) {
    // In the path "Level.Intro", "Intro" is a track inside the track "Level".
    const std::size_t separatorIndex = trackPath.find(Separator);
    const std::string_view trackName = trackPath.substr(0, separatorIndex);
    const std::string_view nestedPath = separatorIndex == trackPath.npos ? std::string_view() : trackPath.substr(separatorIndex + 1);
    GetOrAddTrackSequence(trackName).Insert(actions, nestedPath, position);
}
std::ptrdiff_t Sequence::GetInsertIndex(Position position) const {
    if (position == Position::Last) return std::ssize(_actions);
    const bool isFirstPlaying = !_actions.empty() && _actions.front()->IsPlaying();
    return position == Position::AfterPlaying && isFirstPlaying ? 1 : 0;
}
void Sequence::Insert(std::span<const ActionPtr> actions, std::string_view trackPath, Position position) {
    _isCompleted = false;  // a sequence with new actions is not completed
    if (!trackPath.empty()) {
        InsertIntoTrack(actions, trackPath, position);
        return;
    }

    // UpdateInParallel() may be running. Keep _currentUpdateIndex at the same action.
    const std::ptrdiff_t index = GetInsertIndex(position);
    if (index <= _currentUpdateIndex) _currentUpdateIndex += static_cast<int>(actions.size());

    _actions.insert(_actions.begin() + index, actions.begin(), actions.end());
    for (const ActionPtr& action : actions) AttachAction(*action);
}

void Sequence::AttachAction(ASequenceAction& action) {
    action.OnDisposed.Add({this, &Sequence::DisposeAction});
    action._parentSequence = this;
    action.SetParentTimeScale(TimeScale());
}

Sequence::Track& Sequence::GetOrAddTrack(std::string_view name) {
    const auto found = std::ranges::find(_trackSequences, name, &Track::Name);
    if (found != _trackSequences.end()) return *found;
    return _trackSequences.emplace_back(Track{std::string(name), nullptr});
}
Sequence& Sequence::GetOrAddTrackSequence(std::string_view name) {
    std::shared_ptr<Sequence>& sequence = GetOrAddTrack(name).Sequence;
    if (sequence && sequence->IsActive()) return *sequence;

    // Create the sequence of a new track, or replace an inactive sequence, which would never play again.
    sequence = std::make_shared<Sequence>();
    sequence->_parentSequence = this;
    sequence->SetParentTimeScale(TimeScale());
    return *sequence;
}

// ---- Finding and removing

Sequence* Sequence::GetTrackSequence(std::string_view track) const {
    const auto found = std::ranges::find(_trackSequences, track, &Track::Name);
    return found == _trackSequences.end() ? nullptr : found->Sequence.get();
}

ISequenceContainer::ActionPtr Sequence::FindAction(const std::function<bool(const ASequenceAction&)>& predicate, bool recursive) const {
    // Search the list and, if requested, the sequences in the list.
    for (const ActionPtr& action : _actions) {
        if (predicate(*action)) return action;
        if (!recursive) continue;
        const auto* nestedSequence = dynamic_cast<const Sequence*>(action.get());
        ActionPtr found = nestedSequence ? nestedSequence->FindAction(predicate, recursive) : nullptr;
        if (found) return found;
    }

    // Search the tracks, even if `recursive` is false: they belong to this sequence.
    for (const Track& track : _trackSequences) {
        ActionPtr found = track.Sequence->FindAction(predicate, recursive);
        if (found) return found;
    }
    return nullptr;
}

void Sequence::RemoveActionAt(std::size_t index) {
    const ActionPtr removed = _actions[index];  // keeps the action alive until this function returns
    removed->OnDisposed.Remove({this, &Sequence::DisposeAction});

    // If UpdateInParallel() is running, correct _currentUpdateIndex, so that no action is skipped.
    if (static_cast<int>(index) <= _currentUpdateIndex) --_currentUpdateIndex;
    _actions.erase(_actions.begin() + static_cast<std::ptrdiff_t>(index));
}
bool Sequence::RemoveAction(const ASequenceAction& action, bool recursive) {
    // Search the list and, if requested, the sequences in the list.
    for (std::size_t i = 0; i < _actions.size(); ++i) {
        if (_actions[i].get() == &action) {
            RemoveActionAt(i);
            return true;
        }
        if (!recursive) continue;
        auto* nestedSequence = dynamic_cast<Sequence*>(_actions[i].get());
        if (nestedSequence && nestedSequence->RemoveAction(action, recursive)) return true;
    }

    // Search the tracks, even if `recursive` is false: they belong to this sequence.
    for (const Track& track : _trackSequences)
        if (track.Sequence->RemoveAction(action, recursive)) return true;
    return false;
}

bool Sequence::RemoveTrack(std::string_view track) {
    const auto found = std::ranges::find(_trackSequences, track, &Track::Name);
    if (track.empty() || found == _trackSequences.end()) return false;
    const std::shared_ptr<Sequence> removed = found->Sequence;
    _trackSequences.erase(found);
    removed->Dispose();
    return true;
}

// ---- Update

// A killed or disposed action is no longer active.
static bool IsUnfinished(const ASequenceAction& action) { return action.IsActive() && !action.IsCompleted(); }

void Sequence::Update(float parentDeltaTime) {
    if (IsPaused() || IsCompleted()) return;
    const float deltaTime = GetLocalDeltaTime(parentDeltaTime);
    const bool isDelayed = ConsumeDelay(deltaTime);
    if (isDelayed) return;

    if (!IsPlaying()) {
        Play();
        TryUpdate(/*parentDeltaTime=*/0);  // lets actions without a delay start in the same frame
        return;
    }

    // Update the actions and the tracks, and remove those that are completed.
    if (RunActionsInParallel)
        UpdateInParallel(deltaTime);
    else
        UpdateInOrder(deltaTime);
    UpdateTracks(deltaTime);

    // If an update has paused the sequence, it is not completed until it plays again.
    if (!HasActions() && IsPlaying()) SetAsComplete();
}

void Sequence::UpdateInParallel(float deltaTime) {
    // An update may add or remove actions. Insert() and RemoveActionAt() then correct the index, so that no action is skipped or updated
    // twice. For this reason, the index is a member.
    for (_currentUpdateIndex = 0; _currentUpdateIndex < static_cast<int>(_actions.size()); ++_currentUpdateIndex) {
        const ActionPtr action = _actions[static_cast<std::size_t>(_currentUpdateIndex)];
        if (IsUnfinished(*action)) action->TryUpdate(deltaTime);

        if (!action->IsActive())
            RemoveAction(*action);
        else if (action->IsCompleted())
            action->Dispose();  // also removes the action from the list
    }
    _currentUpdateIndex = -1;  // no update is running
}

void Sequence::UpdateInOrder(float deltaTime) {
    // Update the first action. When it is completed, the next action is updated in the same frame.
    while (!_actions.empty() && !IsPaused()) {
        const ActionPtr action = _actions.front();
        if (IsUnfinished(*action)) {
            action->TryUpdate(deltaTime);
            if (!action->IsCompleted()) return;  // the action continues in the next frame
        }

        // Remove the finished action. Its update may have inserted other actions before it, so search the whole list.
        std::erase(_actions, action);
        if (action->IsActive()) action->Dispose();
    }
}

void Sequence::UpdateTracks(float deltaTime) {
    // Not a range-based loop: an update may add tracks.
    for (std::size_t i = 0; i < _trackSequences.size(); ++i) {
        const std::shared_ptr<Sequence> sequence = _trackSequences[i].Sequence;
        if (IsUnfinished(*sequence)) sequence->TryUpdate(deltaTime);
    }
    RemoveCompletedTracks();  // not earlier, because an update may add new actions to a completed track
}
void Sequence::RemoveCompletedTracks() {
    for (std::size_t i = _trackSequences.size(); i-- > 0;) {
        if (i >= _trackSequences.size()) continue;  // Dispose() may remove other tracks
        const std::shared_ptr<Sequence> sequence = _trackSequences[i].Sequence;
        if (IsUnfinished(*sequence)) continue;
        _trackSequences.erase(_trackSequences.begin() + static_cast<std::ptrdiff_t>(i));
        sequence->Dispose();
    }
}

// ---- States

template <class Function> void Sequence::ForEachTrack(Function function) {
    const std::vector<Track> tracks = _trackSequences;
    for (const Track& track : tracks) function(*track.Sequence);
}

void Sequence::Play() {
    ASequenceAction::Play();
    const std::vector<ActionPtr> actions = _actions;  // a copy, because Play() may add or remove actions
    for (const ActionPtr& action : actions) {
        // Play the first action. A paused action also resumes if others have been inserted before it during the pause.
        if (action == actions.front() || action->IsPaused()) action->Play();
    }
    ForEachTrack([](Sequence& track) { track.Play(); });
}
void Sequence::Pause() {
    ASequenceAction::Pause();
    if (!_actions.empty()) {
        const ActionPtr firstAction = _actions.front();
        firstAction->Pause();
    }
    ForEachTrack([](Sequence& track) { track.Pause(); });
}
void Sequence::Complete(bool withCallbacks) {
    const auto keepAlive = weak_from_this().lock();  // a callback may remove this sequence
    const std::vector<ActionPtr> actions = _actions;
    for (const ActionPtr& action : actions) action->Complete(withCallbacks);
    ForEachTrack([&](Sequence& track) { track.Complete(withCallbacks); });
    // Removes the completed actions and tracks, and completes this sequence, unless it is paused or delayed.
    TryUpdate(/*parentDeltaTime=*/0);
}
void Sequence::Kill(bool complete) {
    const auto keepAlive = weak_from_this().lock();  // a callback may remove this sequence
    const std::vector<ActionPtr> actions = _actions;
    for (const ActionPtr& action : actions) action->Kill(complete);
    ForEachTrack([&](Sequence& track) { track.Kill(complete); });
    ASequenceAction::Kill(complete);
}

void Sequence::CompletePlayingActions() {
    // Callbacks may change _actions, so collect the playing actions first.
    std::vector<ActionPtr> playingActions;
    std::ranges::copy_if(_actions, std::back_inserter(playingActions), &ASequenceAction::IsPlaying);
    if (playingActions.empty()) return;

    if (RunActionsInParallel)
        std::for_each(playingActions.rbegin(), playingActions.rend(), [](const ActionPtr& action) { action->Complete(); });
    else
        playingActions.front()->Complete();  // any other playing actions were interrupted by Prepend()
}
void Sequence::CompleteOnlyPlayingSequences() {
    if (!IsPlaying()) return;
    const auto keepAlive = weak_from_this().lock();  // a callback may remove this sequence
    CompletePlayingActions();
    ForEachTrack([](Sequence& track) {
        if (track.IsPlaying()) track.Complete();
    });
}

void Sequence::OnTimeScaleChanged() {
    for (const ActionPtr& action : _actions) action->SetParentTimeScale(TimeScale());
    for (const Track& track : _trackSequences) track.Sequence->SetParentTimeScale(TimeScale());
}

}  // namespace Orvik::SequenceActions
