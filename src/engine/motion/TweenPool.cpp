#include "engine/motion/TweenPool.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "engine/core/Log.h"
#include "engine/core/Resettable.h"
#include "engine/core/TryOrLog.h"
#include "engine/motion/TweenShape.h"

namespace Engine {
namespace {

constexpr double Epsilon = 1e-9;          // tolerance for rounding errors in sums of times
constexpr double MinLoopDuration = 1e-4;  // endless sequences with shorter loops play one loop per update
constexpr long MaxLoopsPerUpdate = 1000;  // if an update passes more loops of a sequence, the first ones are skipped

long LoopAt(const TweenRecord& sequence, double position) {
    if (position <= 0 || sequence.Duration <= 0) return 0;
    const auto loop = static_cast<long>(position / sequence.Duration);
    return sequence.LoopCount < 0 ? loop : std::min(loop, static_cast<long>(sequence.LoopCount) - 1);
}

// Converts a position to the time since the start of its loop. Reversed loops run from the end to the start.
double PositionInLoop(const TweenRecord& sequence, long loop, double position) {
    const double loopPosition = position - static_cast<double>(loop) * sequence.Duration;
    const bool isReversed = sequence.LoopMode == LoopType::BackAndForth && loop % 2 != 0;
    return isReversed ? sequence.Duration - loopPosition : std::min(loopPosition, sequence.Duration);
}

// Makes the current loop of an endless tween its last loop.
void EndWithCurrentLoop(TweenRecord& tween) {
    constexpr double maxLoop = 1e9;  // fits into an int
    const double currentLoop = tween.Duration > 0 ? std::floor(std::max(tween.Position, 0.0) / tween.Duration) : 0;
    tween.LoopCount = static_cast<int>(std::min(currentLoop, maxLoop)) + 1;
    // If the loops have no duration, the tween is already at its end. Move it back, because SeekTo() ignores a tween that is already at the
    // requested position.
    if (tween.Position >= tween.TotalDuration()) tween.Position = TweenRecord::BeforeStart;
}

// Returns BeforeStart for all positions before the start, and exactly the total duration at and after the end.
double LimitPosition(const TweenRecord& tween, double position) {
    if (position < 0) return TweenRecord::BeforeStart;
    const double totalDuration = tween.TotalDuration();
    return position > totalDuration - Epsilon ? totalDuration : position;
}

// Keeps the items sorted by start time. At the same start time, a prepended item comes before all existing items, and any other item comes
// after them.
void InsertSorted(std::vector<TweenRecord::Item>& items, TweenRecord::Item item, bool isPrepended) {
    auto insertPosition = items.begin();
    if (!isPrepended) {
        const auto startsLater = [&](const TweenRecord::Item& existing) { return existing.StartTime > item.StartTime; };
        insertPosition = std::find_if(items.begin(), items.end(), startsLater);
    }
    items.insert(insertPosition, std::move(item));
}

}  // namespace

double TweenRecord::TotalDuration() const { return LoopCount < 0 ? std::numeric_limits<double>::infinity() : Duration * LoopCount; }

TweenPool& TweenPool::Instance() {
    static constinit Resettable<TweenPool> state;
    return *state;
}

TweenPool::~TweenPool() { Clear(); }

// ---- Making and finding

std::uint32_t TweenPool::AcquireSlot() {
    if (_freeSlots.empty()) {
        _records.push_back(std::make_unique<TweenRecord>());
        return static_cast<std::uint32_t>(_records.size() - 1);
    }
    const std::uint32_t slot = _freeSlots.back();
    _freeSlots.pop_back();
    return slot;
}

TweenRecord& TweenPool::MakeRecord(const Object& owner) {
    const std::uint32_t slot = AcquireSlot();
    TweenRecord& tween = *_records[slot];
    tween.Slot = slot;
    tween.Id = ++_lastId;
    tween.Owner = tween.SecondOwner = &owner;
    tween.Tag = owner;
    _topLevel.push_back(&tween);
    return tween;
}

Tween TweenPool::Make(const Object& owner, std::unique_ptr<TweenAccessor> accessor, const TweenPlan& plan) {
    TweenRecord& tween = MakeRecord(owner);
    tween.Accessor = std::move(accessor);
    tween.Plan = plan;
    tween.LastValue = plan.From;
    tween.Duration = std::max(plan.Duration, 0.f);
    if (plan.Motion == TweenPlan::MotionType::Punch || plan.Motion == TweenPlan::MotionType::Shake) tween.Ease = Ease::Linear;
    return {tween.Slot, tween.Id};
}

TweenSequence TweenPool::MakeSequence(const Object& owner) {
    const TweenRecord& tween = MakeRecord(owner);
    return TweenSequence({tween.Slot, tween.Id});
}

TweenRecord* TweenPool::Find(const Tween& tween) const {
    const bool isEmptyHandle = tween._id == 0;
    if (isEmptyHandle || tween._slot >= _records.size()) return nullptr;
    TweenRecord& record = *_records[tween._slot];
    const bool exists = record.Id == tween._id && !record.IsOver;
    return exists ? &record : nullptr;
}

TweenRecord* TweenPool::FindTopLevel(const Tween& tween) const {
    TweenRecord* record = Find(tween);
    return record && !record->IsChild ? record : nullptr;
}

// Calls `work`. If it throws an exception, logs the exception and kills this tween.
template <class Work> void TweenPool::KillOnException(TweenRecord& tween, Work work) {
    if (!TryOrLog(work, tween.Owner)) Kill(tween);
}

// ---- Update

void TweenPool::Update(TweenUpdate kind, float delta, float unscaledDelta) {
    const bool isUsed = (_enabledUpdates & MaskOf(kind)) != 0;
    if (!isUsed) return;

    // Callbacks may call Update() again. The outermost call frees the finished tweens.
    ++_updateDepth;
    const std::size_t count = _topLevel.size();  // callbacks may add tweens, which have to wait for the next call
    for (std::size_t i = 0; i < count; ++i) {
        TweenRecord& tween = *_topLevel[i];
        if (tween.IsOver || tween.IsChild || tween.UpdateKind != kind) continue;

        const bool isOwnerDestroyed = !tween.Owner || !tween.SecondOwner;
        if (isOwnerDestroyed)
            Kill(tween);
        else if (!tween.IsPaused)
            KillOnException(tween, [&] { Advance(tween, tween.IsUnscaled ? unscaledDelta : delta); });
    }
    --_updateDepth;

    if (_updateDepth == 0 && _needsSweep) Sweep();
}

void TweenPool::BeginNow(TweenRecord& tween) {
    KillOnException(tween, [&] { Advance(tween, 0); });
}

void TweenPool::Advance(TweenRecord& tween, double delta) {
    double elapsed = tween.HadFirstUpdate ? delta * tween.TimeScale : 0;  // the first update begins at time 0
    tween.HadFirstUpdate = true;

    if (tween.RemainingDelay > 0) {
        tween.RemainingDelay -= elapsed;
        if (tween.RemainingDelay > Epsilon) return;
        elapsed = std::max(-tween.RemainingDelay, 0.0);  // the time that remains after the delay
        tween.RemainingDelay = 0;
    }

    // A tween that has not started, or has been rewound, has the position BeforeStart. It plays from 0.
    double position = std::max(tween.Position, 0.0);
    position += tween.IsBackwards ? -elapsed : elapsed;
    if (tween.IsBackwards && position <= Epsilon) position = TweenRecord::BeforeStart;

    SeekTo(tween, position, CallMode::All);
    PauseOrRemoveIfDone(tween);
}

void TweenPool::PauseOrRemoveIfDone(TweenRecord& tween) {
    const bool isDone = tween.IsBackwards ? tween.Position < 0 : tween.Position >= tween.TotalDuration();
    if (!isDone || tween.IsOver) return;
    if (tween.StaysAtEnd)
        tween.IsPaused = true;
    else
        Remove(tween);
}

// Sets the position, writes the value at this position and calls the listeners.
void TweenPool::SeekTo(TweenRecord& tween, double requestedPosition, CallMode mode) {
    const bool isValueDestroyed = tween.Accessor && !tween.Owner;  // the next update will kill the tween
    if (isValueDestroyed) return;

    const double totalDuration = tween.TotalDuration();
    const double position = LimitPosition(tween, requestedPosition);
    if (tween.IsStarted && position == tween.Position) return;

    // If a callback moves or removes the tween, ChangeCount changes and the remaining steps are skipped.
    const unsigned expectedChangeCount = ++tween.ChangeCount;
    if (!tween.IsStarted) {
        tween.IsStarted = true;
        if (mode != CallMode::None) Notify(tween, TweenRecord::Event::Start);
        if (tween.ChangeCount != expectedChangeCount || !tween.Owner) return;
    }

    // Determine the start value after OnStart, which may have changed the current value.
    if (!tween.HasStartValue) {
        tween.HasStartValue = true;
        if (tween.Accessor) DetermineStartAndEnd(tween);
    }

    // Write the value at the new position. A sequence moves its items instead.
    const double previousPosition = tween.Position;
    tween.Position = position;
    if (tween.Accessor)
        WriteValue(tween);
    else
        SeekSequence(tween, previousPosition, position, mode);
    if (tween.ChangeCount != expectedChangeCount || mode == CallMode::None) return;

    const bool hasReachedEnd = position > previousPosition && position >= totalDuration;
    if (hasReachedEnd)
        Notify(tween, TweenRecord::Event::Complete);
    else if (position < 0)
        Notify(tween, TweenRecord::Event::Rewound);
}

// ---- Playing sequences

// Plays a sequence from one position to another, loop by loop.
void TweenPool::SeekSequence(TweenRecord& sequence, double from, double to, CallMode mode) {
    const bool accumulates = sequence.LoopMode == LoopType::Accumulate;
    if (accumulates && to < 0) {
        RestoreFirstLoop(sequence);
        SeekWithinLoop(sequence, TweenRecord::BeforeStart, mode);
        return;
    }
    const bool hasShortEndlessLoops = sequence.LoopCount < 0 && sequence.Duration < MinLoopDuration;
    if (hasShortEndlessLoops && mode == CallMode::All) {  // too many loops would fit into one update, so play only one
        PrepareNextLoop(sequence, TweenRecord::BeforeStart);
        SeekWithinLoop(sequence, sequence.Duration, mode);
        return;
    }

    // Complete() and Rewind() jump to the target and skip the loops before it. With LoopType::Accumulate, each loop starts with the end
    // values of the previous one, so the earlier loops are played without callbacks.
    const bool isJump = mode != CallMode::All;
    const bool skipsEarlierLoops = isJump && !accumulates;
    const CallMode earlierLoopsMode = isJump ? CallMode::None : CallMode::All;
    const long targetLoop = LoopAt(sequence, to);
    const long firstLoop = skipsEarlierLoops ? targetLoop : LoopAt(sequence, from);
    if (!PlayLoopsBefore(sequence, firstLoop, targetLoop, earlierLoopsMode)) return;

    const double targetPosition = to < 0 ? TweenRecord::BeforeStart : PositionInLoop(sequence, targetLoop, to);
    SeekWithinLoop(sequence, targetPosition, mode);
}

// Plays the loops from `firstLoop` on, forwards or backwards, and stops before `targetLoop`. Returns false if a callback has moved or
// removed the sequence.
bool TweenPool::PlayLoopsBefore(TweenRecord& sequence, long firstLoop, long targetLoop, CallMode mode) {
    const unsigned expectedChangeCount = sequence.ChangeCount;
    const double loopDuration = sequence.Duration;
    long loop = std::clamp(firstLoop, targetLoop - MaxLoopsPerUpdate, targetLoop + MaxLoopsPerUpdate);
    while (loop != targetLoop) {
        const bool isForwards = loop < targetLoop;
        const double loopBoundary = static_cast<double>(isForwards ? loop + 1 : loop) * loopDuration;
        SeekWithinLoop(sequence, PositionInLoop(sequence, loop, loopBoundary), mode);
        if (sequence.ChangeCount != expectedChangeCount) return false;

        loop += isForwards ? 1 : -1;
        PrepareNextLoop(sequence, isForwards ? TweenRecord::BeforeStart : loopDuration);
        if (sequence.ChangeCount != expectedChangeCount) return false;
    }
    return true;
}

// Prepares a sequence for its next loop. The loop begins at `loopPosition`: at BeforeStart or, when playing backwards, at the end of the
// loop.
void TweenPool::PrepareNextLoop(TweenRecord& sequence, double loopPosition) {
    if (sequence.LoopMode == LoopType::Accumulate) RestartChildren(sequence);
    if (sequence.LoopMode == LoopType::Restart) SeekWithinLoop(sequence, loopPosition, CallMode::None);
}

// For LoopType::Accumulate: lets all tweens of the sequence start again, from the values that they have reached.
void TweenPool::RestartChildren(TweenRecord& sequence) {
    sequence.LoopPosition = TweenRecord::BeforeStart;
    for (TweenRecord::Item& item : sequence.Items) {
        item.IsPassed = false;  // lets a callback run again
        if (!item.Child || !item.Child->IsStarted) continue;
        TweenRecord& child = *item.Child;

        // The next loop changes the start and end values. Keep those of the first loop for RestoreFirstLoop().
        if (!child.FirstLoopPlan) child.FirstLoopPlan = std::make_unique<TweenPlan>(child.Plan);

        child.Position = TweenRecord::BeforeStart;
        child.HasStartValue = false;  // lets SeekTo() determine new start and end values
        RestartChildren(child);
    }
}

// For LoopType::Accumulate: restores the start and end values that the tweens of the sequence had in the first loop.
void TweenPool::RestoreFirstLoop(TweenRecord& sequence) {
    sequence.LoopPosition = 0;
    for (TweenRecord::Item& item : sequence.Items) {
        if (!item.Child || !item.Child->FirstLoopPlan) continue;
        TweenRecord& child = *item.Child;

        child.Plan = *child.FirstLoopPlan;
        child.FirstLoopPlan = nullptr;
        child.HasStartValue = true;

        child.Position = 0;  // SeekTo(BeforeStart) follows; it writes the start value only if the position changes
        RestoreFirstLoop(child);
    }
}

// Moves a sequence to a position in the current loop.
void TweenPool::SeekWithinLoop(TweenRecord& sequence, double loopPosition, CallMode mode) {
    const bool isForwards = loopPosition >= sequence.LoopPosition;
    sequence.LoopPosition = loopPosition;

    if (isForwards)
        PlayItemsUntil(sequence, loopPosition, mode);
    else
        RewindItemsTo(sequence, loopPosition, mode);
}

// Plays all items that have been reached, in the order of their start times. Stops if a callback moves or removes the sequence, which
// changes the ChangeCount.
void TweenPool::PlayItemsUntil(TweenRecord& sequence, double loopPosition, CallMode mode) {
    const unsigned expectedChangeCount = sequence.ChangeCount;
    std::vector<TweenRecord::Item>& items = sequence.Items;
    for (std::size_t i = 0; i < items.size() && sequence.ChangeCount == expectedChangeCount; ++i) {
        TweenRecord::Item& item = items[i];
        const bool isReached = item.StartTime <= loopPosition + Epsilon;
        if (!isReached) break;
        if (item.Child) {
            SeekChild(*item.Child, loopPosition - item.StartTime, mode);
        } else if (!item.IsPassed) {
            item.IsPassed = true;
            if (mode == CallMode::All) item.OnReached();
        }
    }
}

// Visits the items in reverse order: if two tweens change the same property, the value of the earlier tween remains.
void TweenPool::RewindItemsTo(TweenRecord& sequence, double loopPosition, CallMode mode) {
    const unsigned expectedChangeCount = sequence.ChangeCount;
    std::vector<TweenRecord::Item>& items = sequence.Items;
    for (std::size_t i = items.size(); i > 0 && sequence.ChangeCount == expectedChangeCount; --i) {
        TweenRecord::Item& item = items[i - 1];
        if (item.Child)
            SeekChild(*item.Child, loopPosition - item.StartTime, mode);
        else if (item.StartTime >= loopPosition)
            item.IsPassed = false;  // lets the callback run again
    }
}

// Moves a tween that is part of a sequence. `time` is the time since the start of the tween, including its delay.
void TweenPool::SeekChild(TweenRecord& child, double time, CallMode mode) {
    if (child.IsOver || !child.Owner || !child.SecondOwner) return;
    double position = time - child.Delay;
    if (position < 0 && position > -Epsilon) position = 0;
    const bool isInDelay = position < 0 && !child.IsStarted;
    if (isInDelay) return;
    KillOnException(child, [&] { SeekTo(child, position, mode); });
}

// ---- Building sequences

void TweenPool::AddTween(const Tween& sequence, Placement placement, const Tween& tween, double startTime) {
    TweenRecord* child = Find(tween);
    if (!child) return;

    const bool hasBegun = child->HadFirstUpdate || child->IsStarted;
    const bool isSequenceItself = child == Find(sequence);
    if (hasBegun || child->IsChild || isSequenceItself) {
        Log::Error("A tween that has begun or is part of a sequence cannot be added to a sequence", child->Owner);
        return;
    }

    if (child->LoopCount < 0) child->LoopCount = 1;  // an endless tween would make the sequence endless, so it plays only once
    const double duration = child->Delay + child->TotalDuration();
    AddItem(sequence, placement, startTime, {.Child = child}, duration);
}

void TweenPool::AddCallback(const Tween& sequence, Placement placement, Callback<void()> callback, double startTime) {
    constexpr double duration = 0;
    AddItem(sequence, placement, startTime, {.OnReached = std::move(callback)}, duration);
}

void TweenPool::AddInterval(const Tween& sequence, Placement placement, double seconds) {
    constexpr double startTime = 0;
    AddItem(sequence, placement, startTime, {}, std::max(seconds, 0.0));
}

// Adds a tween or a callback to a sequence. An empty item is an interval, which makes the sequence longer.
void TweenPool::AddItem(const Tween& sequenceHandle, Placement placement, double startTime, TweenRecord::Item item, double duration) {
    TweenRecord* sequence = Find(sequenceHandle);
    if (!sequence) return;
    if (sequence->IsStarted) {
        Log::Error("Nothing can be added to a sequence that has started", sequence->Owner);
        return;
    }

    // An interval reserves time in the sequence, but adds no item.
    item.StartTime = ReserveStartTime(*sequence, placement, startTime, duration);
    const bool isInterval = !item.Child && !item.OnReached;
    if (isInterval) return;

    if (item.Child) {
        item.Child->IsChild = true;
        _needsSweep = true;  // Sweep() will remove the child from _topLevel
    }
    const bool isPrepended = placement == Placement::Prepend;
    InsertSorted(sequence->Items, std::move(item), isPrepended);
}

// Extends the sequence for a new item and returns the start time of the item. Prepending moves all existing items.
double TweenPool::ReserveStartTime(TweenRecord& sequence, Placement placement, double insertTime, double duration) {
    double startTime = 0;
    switch (placement) {
        case Placement::Append:
            startTime = sequence.Duration;
            sequence.JoinTime = startTime;  // the next joined item starts together with this one
            break;
        case Placement::Prepend:
            // Move all existing items back to make room at the start.
            for (TweenRecord::Item& existing : sequence.Items) existing.StartTime += duration;
            sequence.Duration += duration;
            sequence.JoinTime = 0;
            break;
        case Placement::Join:
            startTime = sequence.JoinTime;
            break;
        case Placement::Insert:
            startTime = std::max(insertTime, 0.0);
            break;
    }

    sequence.Duration = std::max(sequence.Duration, startTime + duration);
    return startTime;
}

// ---- Completing and killing

void TweenPool::Complete(TweenRecord& tween, bool withCallbacks) {
    const bool isEndless = tween.LoopCount < 0;
    if (isEndless && !tween.IsBackwards) EndWithCurrentLoop(tween);
    tween.RemainingDelay = 0;
    const double end = tween.IsBackwards ? TweenRecord::BeforeStart : tween.TotalDuration();
    KillOnException(tween, [&] { SeekTo(tween, end, withCallbacks ? CallMode::Listeners : CallMode::None); });
    PauseOrRemoveIfDone(tween);
}

void TweenPool::CompleteAndRemove(TweenRecord& tween) {
    if (!tween.Owner) {
        Kill(tween);
        return;
    }
    constexpr bool withCallbacks = true;
    Complete(tween, withCallbacks);
    Remove(tween);
}

void TweenPool::Rewind(TweenRecord& tween) {
    if (tween.IsStarted) KillOnException(tween, [&] { SeekTo(tween, TweenRecord::BeforeStart, CallMode::None); });
}

void TweenPool::Kill(TweenRecord& tween) {
    if (tween.IsOver) return;
    Remove(tween);
    TryOrLog([&] { Notify(tween, TweenRecord::Event::Killed); }, tween.Owner);
}

void TweenPool::Kill(TweenTag tag, bool complete) {
    if (!tag) return;
    const std::size_t count = _topLevel.size();  // callbacks may add tweens, which are not killed
    for (std::size_t i = 0; i < count; ++i) {
        TweenRecord& tween = *_topLevel[i];
        if (tween.IsOver || tween.IsChild || tween.Tag != tag) continue;
        if (complete)
            CompleteAndRemove(tween);
        else
            Kill(tween);
    }
}

void TweenPool::Remove(TweenRecord& tween) {
    if (tween.IsOver) return;
    tween.IsOver = true;
    _needsSweep = true;
    ++tween.ChangeCount;
    for (const TweenRecord::Item& item : tween.Items)
        if (item.Child) Remove(*item.Child);
}

// Calls the listeners of an event, until one of them moves or removes the tween.
void TweenPool::Notify(TweenRecord& tween, TweenRecord::Event event) {
    const unsigned expectedChangeCount = tween.ChangeCount;
    const std::size_t count = tween.Listeners.size();
    for (std::size_t i = 0; i < count && tween.ChangeCount == expectedChangeCount; ++i) {
        if (tween.Listeners[i].Event != event) continue;
        const Callback<void()> call = tween.Listeners[i].Call;  // a copy, which stays valid if the callback adds listeners
        call();
    }
}

// ---- Memory

// Frees all removed tweens.
void TweenPool::Sweep() {
    _needsSweep = false;

    // Use a local list. Free() may cause a nested Sweep(), which uses the member.
    std::vector<TweenRecord*> finishedTweens = std::move(_sweepBuffer);

    // Tweens in sequences also leave _topLevel, but they are freed together with their sequence.
    std::erase_if(_topLevel, [&](TweenRecord* tween) {
        if (tween->IsOver && !tween->IsChild) finishedTweens.push_back(tween);
        return tween->IsOver || tween->IsChild;
    });
    for (TweenRecord* tween : finishedTweens) Free(*tween);

    finishedTweens.clear();
    _sweepBuffer = std::move(finishedTweens);
}

void TweenPool::Free(TweenRecord& tween) {
    for (const TweenRecord::Item& item : tween.Items)
        if (item.Child) Free(*item.Child);
    const std::uint32_t slot = tween.Slot;
    // Reset the record first. The old data is destroyed at the end of this function, and its destructors may use the pool.
    const TweenRecord oldData = std::exchange(tween, TweenRecord());
    _freeSlots.push_back(slot);
}

void TweenPool::Clear() {
    for (TweenRecord* tween : _topLevel)
        if (!tween->IsChild) Remove(*tween);
    Sweep();
}

}  // namespace Engine
