#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "engine/core/Callback.h"

namespace Orvik::SequenceActions {
class Sequence;

// A unit of work that a Sequence or the Sequencer plays, such as a tween or a delayed callback. A sequence disposes its completed actions:
// they become inactive and lose their callbacks and delays. After Reset(), a disposed action can be added to a sequence again.
class ASequenceAction : public Engine::RefTarget, public std::enable_shared_from_this<ASequenceAction> {
public:
    using Callbacks = Engine::CallbackList<ASequenceAction&>;
    virtual ~ASequenceAction() = default;

    // Optional ids. ISequenceContainer::GetSequenceAction() finds an action by one of them.
    int ID = 0;
    std::string StringID;
    Engine::Ref<Engine::Object> ObjectID;
    Callbacks OnPlay, OnPause, OnComplete, OnKill, OnDisposed;  // OnPlay is also called when a paused action resumes

    bool IsPlaying() const { return _isPlaying; }
    bool IsPaused() const { return _isPaused; }
    bool IsCompleted() const { return _isCompleted; }
    bool IsActive() const { return _isActive; }

    // Update() first waits for Delay() seconds, then for FrameDelay() updates, and then starts the action.
    float Delay() const { return _delay; }
    void SetDelay(float seconds) { _delay = _remainingDelay = seconds; }
    float RemainingDelay() const { return _remainingDelay; }
    std::uint16_t FrameDelay() const { return _frameDelay; }
    void SetFrameDelay(std::uint16_t updates) { _frameDelay = _remainingFrameDelay = updates; }

    float TimeScale() const { return _timeScale; }  // LocalTimeScale() multiplied by the time scale of the parent sequence
    float LocalTimeScale() const { return _localTimeScale; }
    void SetLocalTimeScale(float scale);

    virtual void Update(float parentDeltaTime) = 0;
    bool TryUpdate(float parentDeltaTime);  // returns false if Update() throws; logs only the first of these errors
    virtual void Play();
    virtual void Pause();
    virtual void Complete(bool withCallbacks = true);
    virtual void Kill(bool complete = false);
    // Makes the action playable again, and removes its callbacks. Returns true if the action was disposed. A disposed action has to be
    // added to a sequence again.
    virtual bool Reset(float delay = 0, bool completeActiveTween = false, bool withCallbacks = false);
    virtual void Dispose();

    Sequence* ParentSequence() const { return _parentSequence.Get(); }
    std::vector<std::string> GetTrackPath() const;  // returns the StringIDs from the outermost sequence down to this action
    std::string PrintTrackPath(char divider = '.', char nullValueAs = '_') const;
    std::string PrintIDs() const;

protected:
    friend class Sequence;
    virtual void OnTimeScaleChanged() {}
    virtual void DisposeActionOnReset() {}
    virtual void SetAsComplete();
    void SetInactive() { _isActive = false; }
    bool IsWaitingToPlay() const { return !_isPlaying && !_isPaused && !_isCompleted; }
    bool ConsumeDelay(float deltaTime);  // returns true while the action must still wait
    float GetLocalDeltaTime(float parentDeltaTime) const { return parentDeltaTime * _localTimeScale; }

private:
    void Notify(const Callbacks& listeners);
    void EndPlayback(bool complete, bool withCallbacks);
    void SetParentTimeScale(float scale);
    void SetTimeScale(float scale);
    void ClearCallbacks();

    Engine::Ref<Sequence> _parentSequence;
    float _timeScale = 1, _parentTimeScale = 1, _localTimeScale = 1;
    float _delay = 0, _remainingDelay = 0;
    std::uint16_t _frameDelay = 0, _remainingFrameDelay = 0;
    bool _isPlaying = false, _isPaused = false, _isCompleted = false, _isActive = true, _hasFailed = false;
};
using ISequenceAction = ASequenceAction;

}  // namespace Orvik::SequenceActions
