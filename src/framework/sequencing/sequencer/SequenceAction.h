#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "engine/core/Callback.h"

namespace Orvik::SequenceActions {
class Sequence;

// One unit of timed work that a sequence or the sequencer plays: new, playing or paused, completed. Its holder updates it, and disposes
// it once it is completed; then it is inactive, without callbacks and delays, until Reset makes it playable again.
class ASequenceAction : public Engine::Living, public std::enable_shared_from_this<ASequenceAction> {
public:
    using Callbacks = Engine::CallbackList<ASequenceAction&>;
    virtual ~ASequenceAction() = default;

    int ID = 0;  // these three: whatever the caller finds it by
    std::string StringID;
    Engine::Ref<Engine::Object> ObjectID;
    Callbacks OnPlay, OnPause, OnComplete, OnKill, OnDisposed;  // OnPlay also when it goes on after a pause

    bool IsPlaying() const { return _isPlaying; }
    bool IsPaused() const { return _isPaused; }
    bool IsCompleted() const { return _isCompleted; }
    bool IsActive() const { return _isActive; }

    // A delay in seconds, then one in updates. A delay in seconds costs at least one update; without any it starts in its first.
    float Delay() const { return _delay; }
    void SetDelay(float seconds) { _delay = _remainingDelay = seconds; }
    float RemainingDelay() const { return _remainingDelay; }
    std::uint16_t FrameDelay() const { return _frameDelay; }
    void SetFrameDelay(std::uint16_t updates) { _frameDelay = _remainingFrameDelay = updates; }

    float TimeScale() const { return _timeScale; }  // its own and those of all its holders
    float LocalTimeScale() const { return _localTimeScale; }
    void SetLocalTimeScale(float scale);

    virtual void Update(float parentDeltaTime) = 0;
    bool TryUpdate(float parentDeltaTime);  // false: it threw; the first time is logged
    virtual void Play();
    virtual void Pause();
    virtual void Complete(bool withCallbacks = true);
    virtual void Kill(bool complete = false);
    // As new, without callbacks. False: it was still active, so that its holder has it already.
    virtual bool Reset(float delay = 0, bool completeActiveTween = false, bool withCallbacks = false);
    virtual void Dispose();

    Sequence* ParentSequence() const { return _parentSequence.Get(); }
    std::vector<std::string> GetTrackPath() const;  // the text ids from the outermost holder to this one
    std::string PrintTrackPath(char divider = '.', char nullValueAs = '_') const;
    std::string PrintIDs() const;

protected:
    friend class Sequence;
    virtual void OnTimeScaleChanged() {}
    virtual void DisposeActionOnReset() {}
    virtual void SetAsComplete();
    void SetInactive() { _isActive = false; }
    bool ConsumeDelay(float deltaTime);  // true: it must still wait
    float GetLocalDeltaTime(float parentDeltaTime) const { return parentDeltaTime * _localTimeScale; }

private:
    void Tell(const Callbacks& listeners);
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
