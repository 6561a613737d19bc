#pragma once
#include <memory>
#include <vector>

#include "engine/core/Object.h"
#include "engine/motion/AnimationCurve.h"
#include "engine/motion/Tweens.h"

// Stores and updates all tweens.
namespace Engine {

// The data of a tween or a sequence.
struct TweenRecord {
    enum class Event : std::uint8_t { Start, Complete, Rewound, Killed };
    struct Listener {
        TweenRecord::Event Event;
        Callback<void()> Call;
    };
    struct Item {  // a part of a sequence, either a tween or a callback
        double StartTime = 0;
        TweenRecord* Child = nullptr;
        Engine::Callback<void()> Callback;
        bool WasCallbackReached = false;  // true if the current loop has already reached this callback
    };
    static constexpr double BeforeStart = -1;  // the Position of a tween that has not started or has been rewound

    double TotalDuration() const;  // duration of all loops without the delay; infinite if LoopCount is -1
    bool IsOwnerDestroyed() const { return !Owner || !SecondOwner; }

    std::uint32_t Slot = 0;  // index in the pool
    std::uint32_t Id = 0;    // different for each tween; 0 while the record is unused
    // Incremented when the position changes or the tween is removed. A different version after a callback means that the callback has moved
    // or removed the tween.
    unsigned Version = 0;

    bool IsPaused = false, IsBackwards = false, IsUnscaled = false;
    bool HadFirstUpdate = false;
    bool IsStarted = false;      // true after the delay
    bool HasStartValue = false;  // true after the start value has been read
    bool StaysAtEnd = false;     // true if the finished tween is not removed, see Tween::SetAutoRemove()
    bool IsRemoved = false;      // true after the tween has been removed; the next FreeRemovedTweens() frees the record
    bool IsChild = false;        // true if the tween is part of a sequence

    TweenUpdate UpdateKind = TweenUpdate::Frame;
    LoopType LoopMode = LoopType::Restart;
    Engine::Ease Ease = Ease::OutQuad;
    int LoopCount = 1;  // -1 if the tween repeats forever
    double Delay = 0, Duration = 0, TimeScale = 1;
    double RemainingDelay = 0;
    double Position = BeforeStart;  // seconds since the start, over all loops

    // The tween is killed when one of these objects is destroyed. Both are the same object unless KillWhenDestroyed() sets SecondOwner.
    Ref<const Object> Owner, SecondOwner;
    std::unique_ptr<TweenAccessor> Accessor;  // null for a sequence
    TweenSettings Settings;
    // In a sequence with LoopType::Accumulate, each loop changes the start and end values of the tween. This is a copy of the original
    // settings, and null during the first loop.
    std::unique_ptr<TweenSettings> FirstLoopSettings;
    TweenValue LastValue;  // the value of the previous update, for Motion::By

    // Only sequences use these fields.
    std::vector<Item> Items;            // sorted by StartTime
    double LoopPosition = BeforeStart;  // position in the current loop, in seconds; decreases in reversed loops
    double JoinTime = 0;                // start time of the next item that Join() adds

    EaseFunction CustomEase = nullptr;
    std::unique_ptr<AnimationCurve> EaseCurve;
    std::vector<Listener> Listeners;
    TweenTag Tag;
};

class TweenPool {
public:
    static TweenPool& Instance();
    ~TweenPool();

    enum class Placement { Append, Prepend, Join, Insert };  // only Insert uses the `startTime` of the functions below

    Tween Make(const Object& owner, std::unique_ptr<TweenAccessor> accessor, const TweenSettings& settings);
    TweenSequence MakeSequence(const Object& owner);
    void AddTween(const Tween& sequence, Placement placement, const Tween& tween, double startTime = 0);
    void AddCallback(const Tween& sequence, Placement placement, Callback<void()> callback, double startTime = 0);
    void AddInterval(const Tween& sequence, Placement placement, double seconds);

    TweenRecord* Find(const Tween& tween) const;          // returns null if the handle is empty or the tween was removed
    TweenRecord* FindTopLevel(const Tween& tween) const;  // like Find(), but also returns null if the tween is part of a sequence
    void EnableUpdate(TweenUpdate kind) { _enabledUpdates |= MaskOf(kind); }

    void Update(TweenUpdate kind, float delta, float unscaledDelta);
    void BeginNow(TweenRecord& tween);
    void Complete(TweenRecord& tween, bool withCallbacks);
    void Rewind(TweenRecord& tween);
    void Kill(TweenRecord& tween);
    void Remove(TweenRecord& tween);  // like Kill(), but without calling OnKilled
    void CompleteAndRemove(TweenRecord& tween);
    void Kill(TweenTag tag, bool complete);
    void Clear();

private:
    // Which callbacks are called when the position changes. Listeners: callbacks of tweens, such as OnComplete. All: also callbacks that
    // are items of a sequence.
    enum class CallbackMode { None, Listeners, All };

    static constexpr unsigned MaskOf(TweenUpdate kind) { return 1u << static_cast<int>(kind); }
    std::uint32_t AcquireSlot();
    TweenRecord& MakeRecord(const Object& owner);
    TweenRecord* FindExtendableSequence(const Tween& sequence) const;
    void AddItem(const Tween& sequence, Placement placement, double startTime, TweenRecord::Item item, double duration);
    static double ReserveTime(TweenRecord& sequence, Placement placement, double insertTime, double duration);

    void UpdateTween(TweenRecord& tween, float delta);
    void Advance(TweenRecord& tween, double delta);
    void SeekTo(TweenRecord& tween, double requestedPosition, CallbackMode mode);
    void SeekSequence(TweenRecord& sequence, double currentPosition, double targetPosition, CallbackMode mode);
    void RewindAccumulatedLoops(TweenRecord& sequence, CallbackMode mode);
    void SeekAcrossLoops(TweenRecord& sequence, double currentPosition, double targetPosition, CallbackMode mode);
    void PlayOneLoop(TweenRecord& sequence);
    // These functions return false if a callback has moved or removed the sequence.
    bool TryMoveToLoop(TweenRecord& sequence, long currentLoop, long targetLoop, CallbackMode mode);
    bool PlayLoopsBetween(TweenRecord& sequence, long currentLoop, long targetLoop, CallbackMode mode);
    bool FinishLoop(TweenRecord& sequence, long loop, bool isForwards, CallbackMode mode);
    void SeekWithinLoop(TweenRecord& sequence, double loopPosition, CallbackMode mode);
    void PlayItemsUntil(TweenRecord& sequence, double loopPosition, CallbackMode mode);
    void PlayItemUntil(TweenRecord::Item& item, double loopPosition, CallbackMode mode);
    void RewindItemsTo(TweenRecord& sequence, double loopPosition, CallbackMode mode);
    void RewindItemTo(TweenRecord::Item& item, double loopPosition, CallbackMode mode);
    void SeekChild(TweenRecord& child, double time, CallbackMode mode);
    void PrepareNextLoop(TweenRecord& sequence, double loopPosition);
    static void RestartChildren(TweenRecord& sequence);
    static void RestartChild(TweenRecord& child);
    static void RestoreFirstLoop(TweenRecord& sequence);
    static void RestoreFirstLoopOfChild(TweenRecord& child);
    void PauseOrRemoveIfDone(TweenRecord& tween);
    template <class Work> void KillOnException(TweenRecord& tween, Work work);
    static void Notify(TweenRecord& tween, TweenRecord::Event event);
    void FreeRemovedTweens();
    void Free(TweenRecord& tween);

    std::vector<std::unique_ptr<TweenRecord>> _records;
    std::vector<std::uint32_t> _freeSlots;
    std::vector<TweenRecord*> _topLevel;      // in order of creation; FreeRemovedTweens() removes tweens that are part of a sequence
    std::vector<TweenRecord*> _reusableList;  // empty list for FreeRemovedTweens(), kept to avoid allocations
    std::uint32_t _lastId = 0;
    unsigned _enabledUpdates = MaskOf(TweenUpdate::Frame);  // a bit for each TweenUpdate that was ever used; Update() skips the others
    int _updateDepth = 0;                                   // number of nested calls of Update()
    bool _needsCleanup = false;                             // true if FreeRemovedTweens() has something to do
};

}  // namespace Engine
