#include "framework/sequencing/sequencer/SequenceAction.h"

#include <algorithm>

#include "engine/core/Log.h"
#include "engine/core/TryOrLog.h"
#include "engine/core/Type.h"
#include "framework/sequencing/sequencer/Sequence.h"

using namespace Engine;

namespace Orvik::SequenceActions {

// ---- States

void ASequenceAction::Notify(const Callbacks& listeners) {
    // If a listener throws, the sequence still has to pause, resume or kill its other actions.
    TryOrLog([&] { listeners(*this); });
}

void ASequenceAction::Play() {
    _isPaused = false;
    if (_isCompleted) return;
    _isPlaying = true;
    Notify(OnPlay);
}
void ASequenceAction::Pause() {
    _isPlaying = false;
    _isPaused = true;
    Notify(OnPause);
}
void ASequenceAction::SetAsComplete() {
    _isCompleted = true;
    _isPlaying = _isPaused = false;
    Notify(OnComplete);
}
void ASequenceAction::Complete(bool) {
    if (!_isCompleted) SetAsComplete();
}

void ASequenceAction::Kill(bool complete) {
    if (!_isActive) return;
    const auto keepAlive = weak_from_this().lock();  // a callback may remove this action from its sequence
    _isPlaying = _isPaused = false;
    Notify(OnKill);
    if (complete) Complete(true);
    Dispose();
}

void ASequenceAction::Dispose() {
    const auto keepAlive = weak_from_this().lock();  // OnDisposed removes this action from its sequence, which may be its only owner
    Notify(OnDisposed);

    // Release everything that belongs to the last playback.
    _parentSequence = nullptr;
    ObjectID = nullptr;
    _isActive = false;
    ClearCallbacks();
    _timeScale = 1;
    _parentTimeScale = 1;
    _localTimeScale = 1;
    SetDelay(0);
    SetFrameDelay(0);
}

void ASequenceAction::EndPlayback(bool complete, bool withCallbacks) {
    if (complete && !_isCompleted)
        Complete(withCallbacks);
    else
        DisposeActionOnReset();  // TweenSequenceAction kills its tween here
}

bool ASequenceAction::Reset(float delay, bool completeActiveTween, bool withCallbacks) {
    // A disposed action is no longer in a sequence. Then this function returns true, so that the caller adds the action again.
    const bool wasDisposed = !_isActive;
    if (!wasDisposed) EndPlayback(completeActiveTween, withCallbacks);

    // Make the action playable again.
    ClearCallbacks();
    _isActive = true;
    _isPlaying = false;
    _isPaused = false;
    _isCompleted = false;
    _hasFailed = false;
    SetDelay(delay);
    _remainingFrameDelay = _frameDelay;
    return wasDisposed;
}

void ASequenceAction::ClearCallbacks() {
    for (Callbacks* callbacks : {&OnPlay, &OnPause, &OnComplete, &OnKill, &OnDisposed}) callbacks->Clear();
}

// ---- Time

bool ASequenceAction::TryUpdate(float parentDeltaTime) {
    try {
        Update(parentDeltaTime);
        return true;
    } catch (const std::exception& error) {
        // Log only the first error, because the update may fail again in every frame.
        if (!_hasFailed) {
            _hasFailed = true;
            Log::Error("The update of the sequence action '" + PrintTrackPath() + "' has failed. It is called again in every frame.");
            Log::Exception(error);
        }
        return false;
    }
}

// Returns true if the action must not start in this update.
bool ASequenceAction::ConsumeDelay(float deltaTime) {
    const bool isDelayed = _remainingDelay > 0 || _remainingFrameDelay > 0;
    if (_remainingDelay > 0)
        _remainingDelay -= deltaTime;
    else if (_remainingFrameDelay > 0)
        --_remainingFrameDelay;  // the delay in frames begins after the delay in seconds
    return isDelayed;
}

void ASequenceAction::SetLocalTimeScale(float scale) {
    _localTimeScale = scale;
    SetTimeScale(_parentTimeScale * scale);
}
void ASequenceAction::SetParentTimeScale(float scale) {
    _parentTimeScale = scale;
    SetTimeScale(_localTimeScale * scale);
}
void ASequenceAction::SetTimeScale(float scale) {
    _timeScale = scale;
    OnTimeScaleChanged();
}

// ---- Texts for the log

std::vector<std::string> ASequenceAction::GetTrackPath() const {
    std::vector<std::string> path;
    for (const ASequenceAction* action = this; action; action = action->ParentSequence()) path.push_back(action->StringID);
    std::reverse(path.begin(), path.end());
    return path;
}
std::string ASequenceAction::PrintTrackPath(char divider, char nullValueAs) const {
    std::string text;
    for (const std::string& id : GetTrackPath()) {
        text += id.empty() ? std::string(1, nullValueAs) : id;
        text += divider;
    }
    text.pop_back();  // the last divider
    return text;
}
std::string ASequenceAction::PrintIDs() const {
    return "ID:" + std::to_string(ID) + ", S_ID:" + StringID + ", O_ID:" + (ObjectID ? ObjectID->GetType().Data().Name : "null");
}

}  // namespace Orvik::SequenceActions
