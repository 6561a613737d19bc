#include "engine/motion/TweenPool.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <optional>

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
    if (position < 0) return TweenRecord::BeforeStart;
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

// Subtracts the elapsed time from the delay. Returns the time that remains after the delay, or nullopt if the delay has not ended.
std::optional<double> ConsumeDelay(TweenRecord& tween, double elapsed) {
    const bool hasDelay = tween.RemainingDelay > 0;
    if (!hasDelay) return elapsed;

    tween.RemainingDelay -= elapsed;
    if (tween.RemainingDelay > Epsilon) return std::nullopt;
    const double timeAfterDelay = std::max(-tween.RemainingDelay, 0.0);
    tween.RemainingDelay = 0;
    return timeAfterDelay;
}

// Returns the position after playing for `elapsed` seconds, forwards or backwards.
double PositionAfter(const TweenRecord& tween, double elapsed) {
    const double currentPosition = std::max(tween.Position, 0.0);  // a tween that has not started plays from 0
    if (!tween.IsBackwards) return currentPosition + elapsed;

    const double newPosition = currentPosition - elapsed;
    const bool isBackAtStart = newPosition <= Epsilon;
    return isBackAtStart ? TweenRecord::BeforeStart : newPosition;
}

// Removed tweens, and tweens that were added to a sequence, stay in TweenPool::_topLevel until the next FreeRemovedTweens().
bool IsActiveTopLevel(const TweenRecord& tween) { return !tween.IsRemoved && !tween.IsChild; }

bool CanJoinSequence(const TweenRecord& tween) {
    const bool hasBegun = tween.HadFirstUpdate || tween.IsStarted;
    return !hasBegun && !tween.IsChild;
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
    tween.Owner = &owner;
    tween.SecondOwner = &owner;  // KillWhenDestroyed() can set another object
    tween.Tag = owner;
    _topLevel.push_back(&tween);
    return tween;
}

Tween TweenPool::Make(const Object& owner, std::unique_ptr<TweenAccessor> accessor, const TweenSettings& settings) {
    TweenRecord& tween = MakeRecord(owner);
    tween.Accessor = std::move(accessor);
    tween.Settings = settings;
    tween.LastValue = settings.From;
    tween.Duration = std::max(settings.Duration, 0.f);

    using Motion = TweenSettings::MotionType;
    const bool isPunchOrShake = settings.Motion == Motion::Punch || settings.Motion == Motion::Shake;
    if (isPunchOrShake) tween.Ease = Ease::Linear;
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
    const bool exists = record.Id == tween._id && !record.IsRemoved;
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

    // Callbacks may call Update() again. The outermost call frees the removed tweens.
    ++_updateDepth;
    const std::size_t count = _topLevel.size();  // callbacks may add tweens, which have to wait for the next call
    for (std::size_t i = 0; i < count; ++i) {
        TweenRecord& tween = *_topLevel[i];
        if (!IsActiveTopLevel(tween) || tween.UpdateKind != kind) continue;
        UpdateTween(tween, tween.IsUnscaled ? unscaledDelta : delta);
    }
    --_updateDepth;

    if (_updateDepth == 0 && _needsCleanup) FreeRemovedTweens();
}

void TweenPool::UpdateTween(TweenRecord& tween, float delta) {
    if (tween.IsOwnerDestroyed()) {
        Kill(tween);
        return;
    }
    if (!tween.IsPaused) KillOnException(tween, [&] { Advance(tween, delta); });
}

void TweenPool::BeginNow(TweenRecord& tween) {
    KillOnException(tween, [&] { Advance(tween, 0); });
}

void TweenPool::Advance(TweenRecord& tween, double delta) {
    // The first update does not advance the time, so that the delay and the tween begin at time 0.
    const double scaledDelta = tween.HadFirstUpdate ? delta * tween.TimeScale : 0;
    tween.HadFirstUpdate = true;

    const std::optional<double> elapsed = ConsumeDelay(tween, scaledDelta);
    if (!elapsed) return;  // the delay has not ended

    SeekTo(tween, PositionAfter(tween, *elapsed), CallbackMode::All);
    PauseOrRemoveIfDone(tween);
}

void TweenPool::PauseOrRemoveIfDone(TweenRecord& tween) {
    const bool isDone = tween.IsBackwards ? tween.Position < 0 : tween.Position >= tween.TotalDuration();
    if (!isDone || tween.IsRemoved) return;
    if (tween.StaysAtEnd)
        tween.IsPaused = true;
    else
        Remove(tween);
}

// Sets the position, writes the value at this position and calls the listeners.
void TweenPool::SeekTo(TweenRecord& tween, double requestedPosition, CallbackMode mode) {
    const bool isValueDestroyed = tween.Accessor && !tween.Owner;  // the next update will kill the tween
    if (isValueDestroyed) return;

    const double totalDuration = tween.TotalDuration();
    const double position = LimitPosition(tween, requestedPosition);
    if (tween.IsStarted && position == tween.Position) return;

    // If a callback moves or removes the tween, the version changes and the remaining steps are skipped.
    const unsigned expectedVersion = ++tween.Version;
    if (!tween.IsStarted) {
        tween.IsStarted = true;
        if (mode != CallbackMode::None) Notify(tween, TweenRecord::Event::Start);
        if (tween.Version != expectedVersion || !tween.Owner) return;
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
    if (tween.Version != expectedVersion || mode == CallbackMode::None) return;

    const bool hasReachedEnd = position > previousPosition && position >= totalDuration;
    if (hasReachedEnd)
        Notify(tween, TweenRecord::Event::Complete);
    else if (position < 0)
        Notify(tween, TweenRecord::Event::Rewound);
}

// ---- Playing sequences

// Moves a sequence from one position to another. Both positions are seconds since the start of the first loop.
void TweenPool::SeekSequence(TweenRecord& sequence, double currentPosition, double targetPosition, CallbackMode mode) {
    const bool isRewound = targetPosition < 0;
    const bool hasShortEndlessLoops = sequence.LoopCount < 0 && sequence.Duration < MinLoopDuration;

    if (isRewound && sequence.LoopMode == LoopType::Accumulate)
        RewindAccumulatedLoops(sequence, mode);
    else if (hasShortEndlessLoops && mode == CallbackMode::All)
        PlayOneLoop(sequence);  // too many of these loops would fit into one update
    else
        SeekAcrossLoops(sequence, currentPosition, targetPosition, mode);
}

// With LoopType::Accumulate, each loop has changed the start and end values. Restores them instead of playing all loops backwards.
void TweenPool::RewindAccumulatedLoops(TweenRecord& sequence, CallbackMode mode) {
    RestoreFirstLoop(sequence);
    SeekWithinLoop(sequence, TweenRecord::BeforeStart, mode);
}

// Moves to the loop that contains the target position, and then to the position in this loop.
void TweenPool::SeekAcrossLoops(TweenRecord& sequence, double currentPosition, double targetPosition, CallbackMode mode) {
    const long currentLoop = LoopAt(sequence, currentPosition);
    const long targetLoop = LoopAt(sequence, targetPosition);
    const bool hasReachedLoop = TryMoveToLoop(sequence, currentLoop, targetLoop, mode);
    if (!hasReachedLoop) return;  // a callback has moved or removed the sequence

    SeekWithinLoop(sequence, PositionInLoop(sequence, targetLoop, targetPosition), mode);
}

// Starts a loop again and plays it to its end.
void TweenPool::PlayOneLoop(TweenRecord& sequence) {
    PrepareNextLoop(sequence, TweenRecord::BeforeStart);
    SeekWithinLoop(sequence, sequence.Duration, CallbackMode::All);
}

// Plays or skips the loops between the current position and the target loop.
bool TweenPool::TryMoveToLoop(TweenRecord& sequence, long currentLoop, long targetLoop, CallbackMode mode) {
    const bool isPlaying = mode == CallbackMode::All;
    if (isPlaying) return PlayLoopsBetween(sequence, currentLoop, targetLoop, CallbackMode::All);

    // Complete() and Rewind() skip the loops between both positions. Only with LoopType::Accumulate, these loops are played without
    // callbacks, because each loop starts with the end values of the previous one.
    if (sequence.LoopMode != LoopType::Accumulate) return true;
    return PlayLoopsBetween(sequence, currentLoop, targetLoop, CallbackMode::None);
}

// Plays from the current loop, forwards or backwards, until the target loop begins. If more than MaxLoopsPerUpdate loops lie in between,
// skips the first ones.
bool TweenPool::PlayLoopsBetween(TweenRecord& sequence, long currentLoop, long targetLoop, CallbackMode mode) {
    const bool isForwards = currentLoop < targetLoop;
    const long step = isForwards ? 1 : -1;
    const long firstLoop = std::clamp(currentLoop, targetLoop - MaxLoopsPerUpdate, targetLoop + MaxLoopsPerUpdate);
    for (long loop = firstLoop; loop != targetLoop; loop += step)
        if (!FinishLoop(sequence, loop, isForwards, mode)) return false;
    return true;
}

// Plays the rest of a loop, forwards or backwards, and prepares the loop that follows.
bool TweenPool::FinishLoop(TweenRecord& sequence, long loop, bool isForwards, CallbackMode mode) {
    const unsigned expectedVersion = sequence.Version;
    const double startOfLoop = static_cast<double>(loop) * sequence.Duration;
    const double endOfLoop = static_cast<double>(loop + 1) * sequence.Duration;
    SeekWithinLoop(sequence, PositionInLoop(sequence, loop, isForwards ? endOfLoop : startOfLoop), mode);
    if (sequence.Version != expectedVersion) return false;

    PrepareNextLoop(sequence, isForwards ? TweenRecord::BeforeStart : sequence.Duration);
    return sequence.Version == expectedVersion;
}

// Prepares a sequence for its next loop. The loop begins at `loopPosition`: at BeforeStart or, when playing backwards, at the end of the
// loop.
void TweenPool::PrepareNextLoop(TweenRecord& sequence, double loopPosition) {
    if (sequence.LoopMode == LoopType::Accumulate) RestartChildren(sequence);
    if (sequence.LoopMode == LoopType::Restart) SeekWithinLoop(sequence, loopPosition, CallbackMode::None);
}

// For LoopType::Accumulate: lets all tweens of the sequence start again. Tweens that can accumulate continue from the values that they have
// reached.
void TweenPool::RestartChildren(TweenRecord& sequence) {
    sequence.LoopPosition = TweenRecord::BeforeStart;
    for (TweenRecord::Item& item : sequence.Items) {
        item.WasCallbackReached = false;  // lets a callback run again
        if (item.Child && item.Child->IsStarted) RestartChild(*item.Child);
    }
}

void TweenPool::RestartChild(TweenRecord& child) {
    // The next loop changes the start and end values. Keep those of the first loop for RestoreFirstLoop().
    if (!child.FirstLoopSettings) child.FirstLoopSettings = std::make_unique<TweenSettings>(child.Settings);

    child.Position = TweenRecord::BeforeStart;
    child.HasStartValue = false;  // lets SeekTo() determine new start and end values
    RestartChildren(child);       // the child may be a sequence, too
}

// For LoopType::Accumulate, where each loop changes the start and end values: restores the values of the first loop.
void TweenPool::RestoreFirstLoop(TweenRecord& sequence) {
    sequence.LoopPosition = 0;
    for (TweenRecord::Item& item : sequence.Items) {
        const bool hasChangedValues = item.Child && item.Child->FirstLoopSettings;
        if (hasChangedValues) RestoreFirstLoopOfChild(*item.Child);
    }
}

void TweenPool::RestoreFirstLoopOfChild(TweenRecord& child) {
    child.Settings = *child.FirstLoopSettings;
    child.FirstLoopSettings = nullptr;
    child.HasStartValue = true;

    // The sequence will call SeekTo(BeforeStart), which only writes the start value if the position changes.
    child.Position = 0;
    RestoreFirstLoop(child);  // the child may be a sequence, too
}

// Moves a sequence to a position in the current loop.
void TweenPool::SeekWithinLoop(TweenRecord& sequence, double loopPosition, CallbackMode mode) {
    const bool isForwards = loopPosition >= sequence.LoopPosition;
    sequence.LoopPosition = loopPosition;

    if (isForwards)
        PlayItemsUntil(sequence, loopPosition, mode);
    else
        RewindItemsTo(sequence, loopPosition, mode);
}

// Plays all items that have been reached, in the order of their start times.
void TweenPool::PlayItemsUntil(TweenRecord& sequence, double loopPosition, CallbackMode mode) {
    const unsigned expectedVersion = sequence.Version;
    std::vector<TweenRecord::Item>& items = sequence.Items;
    for (std::size_t i = 0; i < items.size(); ++i) {
        const bool isReached = items[i].StartTime <= loopPosition + Epsilon;
        if (!isReached) return;
        PlayItemUntil(items[i], loopPosition, mode);
        if (sequence.Version != expectedVersion) return;  // a callback has moved or removed the sequence
    }
}

void TweenPool::PlayItemUntil(TweenRecord::Item& item, double loopPosition, CallbackMode mode) {
    if (item.Child) {
        SeekChild(*item.Child, loopPosition - item.StartTime, mode);
        return;
    }
    if (item.WasCallbackReached) return;
    item.WasCallbackReached = true;
    if (mode == CallbackMode::All) item.Callback();
}

// Visits the items in reverse order: if two tweens change the same property, the value of the earlier tween remains.
void TweenPool::RewindItemsTo(TweenRecord& sequence, double loopPosition, CallbackMode mode) {
    const unsigned expectedVersion = sequence.Version;
    for (auto item = sequence.Items.rbegin(); item != sequence.Items.rend(); ++item) {
        RewindItemTo(*item, loopPosition, mode);
        if (sequence.Version != expectedVersion) return;  // a callback has moved or removed the sequence
    }
}

void TweenPool::RewindItemTo(TweenRecord::Item& item, double loopPosition, CallbackMode mode) {
    if (item.Child) {
        SeekChild(*item.Child, loopPosition - item.StartTime, mode);
        return;
    }
    const bool isCallbackAhead = item.StartTime >= loopPosition;
    if (isCallbackAhead) item.WasCallbackReached = false;  // lets the callback run again
}

// Moves a tween that is part of a sequence. `time` is the time since the start of the tween, including its delay.
void TweenPool::SeekChild(TweenRecord& child, double time, CallbackMode mode) {
    if (child.IsRemoved || child.IsOwnerDestroyed()) return;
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

    const bool isSequenceItself = child == Find(sequence);
    if (isSequenceItself || !CanJoinSequence(*child)) {
        Log::Error("A tween that has begun or is part of a sequence cannot be added to a sequence", child->Owner);
        return;
    }

    if (child->LoopCount < 0) child->LoopCount = 1;  // an endless tween would make the sequence endless, so it plays only once
    const double duration = child->Delay + child->TotalDuration();
    AddItem(sequence, placement, startTime, {.Child = child}, duration);
}

void TweenPool::AddCallback(const Tween& sequence, Placement placement, Callback<void()> callback, double startTime) {
    constexpr double duration = 0;
    AddItem(sequence, placement, startTime, {.Callback = std::move(callback)}, duration);
}

void TweenPool::AddInterval(const Tween& sequence, Placement placement, double seconds) {
    constexpr double insertTime = 0;  // only used by Placement::Insert
    if (TweenRecord* record = FindExtendableSequence(sequence)) ReserveTime(*record, placement, insertTime, std::max(seconds, 0.0));
}

// Returns null if the sequence was removed, or if it has started and can no longer be changed.
TweenRecord* TweenPool::FindExtendableSequence(const Tween& sequence) const {
    TweenRecord* record = Find(sequence);
    if (!record || !record->IsStarted) return record;
    Log::Error("Nothing can be added to a sequence that has started", record->Owner);
    return nullptr;
}

// Adds a tween or a callback to a sequence. `startTime` is only used by Placement::Insert.
void TweenPool::AddItem(const Tween& sequenceHandle, Placement placement, double startTime, TweenRecord::Item item, double duration) {
    TweenRecord* sequence = FindExtendableSequence(sequenceHandle);
    if (!sequence) return;

    item.StartTime = ReserveTime(*sequence, placement, startTime, duration);
    if (item.Child) {
        item.Child->IsChild = true;
        _needsCleanup = true;  // FreeRemovedTweens() will remove the child from _topLevel
    }
    const bool isPrepended = placement == Placement::Prepend;
    InsertSorted(sequence->Items, std::move(item), isPrepended);
}

// Extends the sequence for a new item or an interval. Returns the start time of the item.
double TweenPool::ReserveTime(TweenRecord& sequence, Placement placement, double insertTime, double duration) {
    double startTime = 0;
    switch (placement) {
        case Placement::Prepend:
            // Move all existing items back by the duration of the new item.
            for (TweenRecord::Item& existing : sequence.Items) existing.StartTime += duration;
            sequence.Duration += duration;
            sequence.JoinTime = 0;
            return 0;
        case Placement::Append:
            startTime = sequence.Duration;
            sequence.JoinTime = startTime;  // the next joined item starts together with this one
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
    KillOnException(tween, [&] { SeekTo(tween, end, withCallbacks ? CallbackMode::Listeners : CallbackMode::None); });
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
    if (tween.IsStarted) KillOnException(tween, [&] { SeekTo(tween, TweenRecord::BeforeStart, CallbackMode::None); });
}

void TweenPool::Kill(TweenRecord& tween) {
    if (tween.IsRemoved) return;
    Remove(tween);
    TryOrLog([&] { Notify(tween, TweenRecord::Event::Killed); }, tween.Owner);
}

void TweenPool::Kill(TweenTag tag, bool complete) {
    if (!tag) return;
    const std::size_t count = _topLevel.size();  // callbacks may add tweens, which are not killed
    for (std::size_t i = 0; i < count; ++i) {
        TweenRecord& tween = *_topLevel[i];
        if (!IsActiveTopLevel(tween) || tween.Tag != tag) continue;
        if (complete)
            CompleteAndRemove(tween);
        else
            Kill(tween);
    }
}

void TweenPool::Remove(TweenRecord& tween) {
    if (tween.IsRemoved) return;
    tween.IsRemoved = true;
    _needsCleanup = true;
    ++tween.Version;
    for (const TweenRecord::Item& item : tween.Items)
        if (item.Child) Remove(*item.Child);
}

// Calls the listeners of an event, until one of them moves or removes the tween.
void TweenPool::Notify(TweenRecord& tween, TweenRecord::Event event) {
    const unsigned expectedVersion = tween.Version;
    const std::size_t count = tween.Listeners.size();
    for (std::size_t i = 0; i < count && tween.Version == expectedVersion; ++i) {
        if (tween.Listeners[i].Event != event) continue;
        const Callback<void()> call = tween.Listeners[i].Call;  // a copy, which stays valid if the callback adds listeners
        call();
    }
}

// ---- Memory

void TweenPool::FreeRemovedTweens() {
    _needsCleanup = false;

    // Reuse the memory of the member, but fill a local list, because Free() may cause a nested call of this function.
    std::vector<TweenRecord*> tweensToFree = std::move(_reusableList);

    // Tweens in sequences also leave _topLevel, but they are freed together with their sequence.
    for (TweenRecord* tween : _topLevel)
        if (tween->IsRemoved && !tween->IsChild) tweensToFree.push_back(tween);
    std::erase_if(_topLevel, [](const TweenRecord* tween) { return tween->IsRemoved || tween->IsChild; });
    for (TweenRecord* tween : tweensToFree) Free(*tween);

    tweensToFree.clear();
    _reusableList = std::move(tweensToFree);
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
    FreeRemovedTweens();
}

}  // namespace Engine
