#pragma once
#include <memory>
#include <vector>

#include "engine/core/Object.h"
#include "engine/motion/AnimationCurve.h"
#include "engine/motion/Tweens.h"

// The storage and update of all tweens. The value of a tween depends only on its position in time, so playing backwards, looping and
// jumping to the end need no code of their own. Only used within this folder.
namespace Engine {

struct TweenRecord {
    enum class Event : std::uint8_t { Start, Complete, Rewound, Killed };
    struct Listener {
        Event When;
        Callback<void()> Call;
    };
    struct Item {  // part of a sequence: either a tween or a callback
        double StartTime = 0;
        TweenRecord* Child = nullptr;
        Callback<void()> Call;
        bool IsPassed = false;  // passed in this loop, so Call is not called again
    };
    static constexpr double BeforeStart = -1;  // a Position: the tween has not started, or has been rewound

    double TotalDuration() const;  // of all loops, without the delay

    std::uint32_t Slot = 0;       // index in the pool
    std::uint32_t Id = 0;         // unique among all tweens ever made; 0 while the slot is free
    unsigned ChangeCount = 0;     // incremented when the tween moves or ends; shows whether a callback has done so
    bool IsOver = false;          // finished or killed; freed by the next Sweep()
    bool IsChild = false;         // part of a sequence
    bool HadFirstUpdate = false;  // has had its first update
    bool IsStarted = false;       // the delay has passed
    bool IsPaused = false, IsBackwards = false, IsUnscaled = false;
    bool StaysAtEnd = false;
    bool HasStartValue = false;
    TweenUpdate UpdateKind = TweenUpdate::Frame;
    LoopType LoopMode = LoopType::Restart;
    Engine::Ease Ease = Ease::OutQuad;
    int LoopCount = 1;  // -1: endless
    double Delay = 0, Duration = 0, TimeScale = 1;
    double RemainingDelay = 0;
    double Position = BeforeStart;  // seconds since the start, over all loops

    Ref<const Object> Owner,
        SecondOwner;  // the tween is killed when either is destroyed; Partner is the owner unless set by KillWhenDestroyed()
    std::unique_ptr<TweenAccess> Access;  // null for a sequence
    TweenPlan Plan;
    std::unique_ptr<TweenPlan> FirstLoopPlan;  // the original Plan, while a sequence with LoopType::AddUp is in a later loop
    TweenValue LastValue;                      // for Motion::By, which passes on the difference to it

    // Only for sequences:
    std::vector<Item> Items;            // sorted by StartTime
    double LoopPosition = BeforeStart;  // seconds since the start of the current loop
    double JoinTime = 0;                // start time of the next item added by Join()

    EaseFunction CustomEase = nullptr;
    std::unique_ptr<AnimationCurve> EaseCurve;
    std::vector<Listener> Listeners;
    TweenTag Tag;
};

class TweenPool {
public:
    static TweenPool& Instance();
    ~TweenPool();

    Tween Make(const Object& owner, std::unique_ptr<TweenAccess> access, const TweenPlan& plan);
    TweenSequence MakeSequence(const Object& owner);
    TweenRecord* Find(const Tween& tween) const;          // null if the tween is over
    TweenRecord* FindTopLevel(const Tween& tween) const;  // null if the tween is over or part of a sequence
    void EnableUpdate(TweenUpdate kind) { _enabledUpdates |= 1u << static_cast<int>(kind); }

    void Update(TweenUpdate kind, float delta, float unscaledDelta);
    void BeginNow(TweenRecord& tween);
    void Complete(TweenRecord& tween, bool withCallbacks);
    void Rewind(TweenRecord& tween);
    void Kill(TweenRecord& tween);
    void Remove(TweenRecord& tween);  // like Kill(), but without calling OnKilled
    void Kill(TweenTag tag, bool complete);
    void Clear();

    enum class Placement { Append, Prepend, Join, Insert };  // `time` is only used by Insert
    void AddToSequence(const Tween& sequence, Placement placement, double time, const Tween& child);
    void AddToSequence(const Tween& sequence, Placement placement, double time, TweenRecord::Item item,
                       double length);  // empty item: an interval

private:
    enum class Calls { None, Listeners, All };  // All: listeners and the callbacks that were added to sequences

    TweenRecord& MakeRecord(const Object& owner);
    void Advance(TweenRecord& tween, double delta);
    void SeekTo(TweenRecord& tween, double position, Calls calls);
    void SeekSequence(TweenRecord& sequence, double from, double to, Calls calls);
    void RestartLoop(TweenRecord& sequence, double loopPosition);
    void SeekWithinLoop(TweenRecord& sequence, double loopPosition, Calls calls);
    void SeekChild(TweenRecord& child, double time, Calls calls);
    static void BeginNextLoop(TweenRecord& sequence);
    static void RestoreFirstLoop(TweenRecord& sequence);
    void PauseOrRemoveIfDone(TweenRecord& tween);
    template <class Work> void KillOnException(TweenRecord& tween, Work work);
    static void Notify(TweenRecord& tween, TweenRecord::Event event);
    void Sweep();
    void Free(TweenRecord& tween);

    std::vector<std::unique_ptr<TweenRecord>> _records;
    std::vector<std::uint32_t> _freeSlots;
    std::vector<TweenRecord*> _topLevel;     // tweens and sequences that are not part of a sequence, in order of creation
    std::vector<TweenRecord*> _sweepBuffer;  // empty between calls of Sweep(), kept for its memory
    std::uint32_t _lastId = 0;
    unsigned _enabledUpdates = 1;  // bit mask of the TweenUpdate values in use; Update() skips the others
    int _updateDepth = 0;
    bool _needsSweep = false;
};

}  // namespace Engine
