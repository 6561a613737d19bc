#include "engine/motion/TweenPool.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "engine/core/Log.h"
#include "engine/core/ProcessState.h"
#include "engine/core/TryOrLog.h"
#include "engine/motion/TweenShape.h"

namespace Engine {
namespace {

constexpr double Epsilon = 1e-9;          // tolerance for rounding errors in sums of times
constexpr double MinLoopDuration = 1e-4;  // an endless sequence that is shorter plays one loop per update
constexpr long MaxLoopsPerUpdate = 1000;  // if an update spans more loops, the first ones are skipped

// Returns the index of the loop to which a position belongs.
long LoopAt(const TweenRecord& sequence, double position) {
    if (position <= 0 || sequence.Duration <= 0) return 0;
    const auto loop = static_cast<long>(position / sequence.Duration);
    return sequence.LoopCount < 0 ? loop : std::min(loop, static_cast<long>(sequence.LoopCount) - 1);
}

double PositionInLoop(const TweenRecord& sequence, long loop, double position) {
    const double loopPosition = position - static_cast<double>(loop) * sequence.Duration;
    const bool isReversed = sequence.LoopMode == LoopType::BackAndForth && loop % 2 != 0;
    return isReversed ? sequence.Duration - loopPosition : std::min(loopPosition, sequence.Duration);
}

}  // namespace

double TweenRecord::TotalDuration() const { return LoopCount < 0 ? std::numeric_limits<double>::infinity() : Duration * LoopCount; }

TweenPool& TweenPool::Instance() {
    static constinit ProcessState<TweenPool> state;
    return *state;
}

TweenPool::~TweenPool() { Clear(); }

// ---- Making and finding

TweenRecord& TweenPool::MakeRecord(const Object& owner) {
    std::uint32_t slot;
    if (_freeSlots.empty()) {
        slot = static_cast<std::uint32_t>(_records.size());
        _records.push_back(std::make_unique<TweenRecord>());
    } else {
        slot = _freeSlots.back();
        _freeSlots.pop_back();
    }
    TweenRecord& tween = *_records[slot];
    tween.Slot = slot;
    tween.Id = ++_lastId;
    tween.Owner = tween.SecondOwner = &owner;
    tween.Tag = owner;
    _topLevel.push_back(&tween);
    return tween;
}

Tween TweenPool::Make(const Object& owner, std::unique_ptr<TweenAccess> access, const TweenPlan& plan) {
    TweenRecord& tween = MakeRecord(owner);
    tween.Access = std::move(access);
    tween.Plan = plan;
    tween.LastValue = plan.From;
    tween.Duration = std::max(plan.Duration, 0.f);
    if (plan.Type == TweenPlan::Motion::Punch || plan.Type == TweenPlan::Motion::Shake) tween.Ease = Ease::Linear;
    return {tween.Slot, tween.Id};
}

TweenSequence TweenPool::MakeSequence(const Object& owner) {
    const TweenRecord& tween = MakeRecord(owner);
    return TweenSequence({tween.Slot, tween.Id});
}

TweenRecord* TweenPool::Find(const Tween& tween) const {
    if (tween._id == 0 || tween._slot >= _records.size()) return nullptr;
    TweenRecord& record = *_records[tween._slot];
    return record.Id == tween._id && !record.IsOver ? &record : nullptr;
}

TweenRecord* TweenPool::FindTopLevel(const Tween& tween) const {
    TweenRecord* record = Find(tween);
    return record && !record->IsChild ? record : nullptr;
}

// An exception kills this tween and does not affect the others.
template <class Work> void TweenPool::KillOnException(TweenRecord& tween, Work work) {
    if (!TryOrLog(work, tween.Owner)) Kill(tween);
}

// ---- Update

void TweenPool::Update(TweenUpdate kind, float delta, float unscaledDelta) {
    if (!(_enabledUpdates >> static_cast<int>(kind) & 1)) return;
    ++_updateDepth;
    const std::size_t count = _topLevel.size();  // tweens made by callbacks begin in the next update
    for (std::size_t i = 0; i < count; ++i) {
        TweenRecord& tween = *_topLevel[i];
        if (tween.IsOver || tween.IsChild || tween.UpdateKind != kind) continue;
        if (!tween.Owner || !tween.SecondOwner)
            Kill(tween);
        else if (!tween.IsPaused)
            KillOnException(tween, [&] { Advance(tween, tween.IsUnscaled ? unscaledDelta : delta); });
    }
    if (--_updateDepth == 0 && _needsSweep) Sweep();
}

void TweenPool::BeginNow(TweenRecord& tween) {
    KillOnException(tween, [&] { Advance(tween, 0); });
}

void TweenPool::Advance(TweenRecord& tween, double delta) {
    double step = tween.HadFirstUpdate ? delta * tween.TimeScale : 0;  // the first update does not advance the time
    tween.HadFirstUpdate = true;
    if (tween.RemainingDelay > 0) {
        tween.RemainingDelay -= step;
        if (tween.RemainingDelay > Epsilon) return;
        step = std::max(-tween.RemainingDelay, 0.0);
        tween.RemainingDelay = 0;
    }
    double position = std::max(tween.Position, 0.0);
    position += tween.IsBackwards ? -step : step;
    if (tween.IsBackwards && position <= Epsilon) position = TweenRecord::BeforeStart;
    SeekTo(tween, position, Calls::All);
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

// Sets the position, writes the value that belongs to it and calls the listeners.
void TweenPool::SeekTo(TweenRecord& tween, double position, Calls calls) {
    const double total = tween.TotalDuration();
    if (position < 0)
        position = TweenRecord::BeforeStart;
    else if (position > total - Epsilon)
        position = total;
    if (tween.IsStarted && position == tween.Position) return;

    const unsigned moveCount = ++tween.ChangeCount;
    if (!tween.IsStarted) {
        tween.IsStarted = true;
        if (calls != Calls::None) Notify(tween, TweenRecord::Event::Start);
        if (tween.ChangeCount != moveCount || !tween.Owner) return;
    }
    // Not in the block above: if OnStart completes the tween, the inner MoveTo() has to read the start value.
    if (!tween.HasStartValue) {
        tween.HasStartValue = true;
        if (tween.Access) DetermineStartAndEnd(tween);
    }
    const double from = std::exchange(tween.Position, position);
    if (tween.Access)
        WriteValue(tween);
    else
        SeekSequence(tween, from, position, calls);
    if (tween.ChangeCount != moveCount || calls == Calls::None) return;

    if (position > from && position >= total)
        Notify(tween, TweenRecord::Event::Complete);
    else if (position < 0)
        Notify(tween, TweenRecord::Event::Rewound);
}

// ---- Sequences

// Plays a sequence from one position to another, loop by loop.
void TweenPool::SeekSequence(TweenRecord& sequence, double from, double to, Calls calls) {
    const unsigned moveCount = sequence.ChangeCount;
    const double length = sequence.Duration;
    const bool addsUp = sequence.LoopMode == LoopType::AddUp;
    if (addsUp && to < 0) {
        RestoreFirstLoop(sequence);
        SeekWithinLoop(sequence, TweenRecord::BeforeStart, calls);
        return;
    }
    if (length < MinLoopDuration && sequence.LoopCount < 0 && calls == Calls::All) {
        RestartLoop(sequence, TweenRecord::BeforeStart);
        SeekWithinLoop(sequence, length, calls);
        return;
    }

    const long lastLoop = LoopAt(sequence, to);
    const bool skipsLoops = calls != Calls::All && !addsUp;
    const Calls earlierCalls = calls == Calls::All ? Calls::All : Calls::None;  // Complete() calls only the listeners of the last loop
    long loop = skipsLoops ? lastLoop : LoopAt(sequence, from);
    loop = std::clamp(loop, lastLoop - MaxLoopsPerUpdate, lastLoop + MaxLoopsPerUpdate);
    while (loop != lastLoop) {
        const bool isForwards = loop < lastLoop;
        const double boundary = static_cast<double>(isForwards ? loop + 1 : loop) * length;
        SeekWithinLoop(sequence, PositionInLoop(sequence, loop, boundary), earlierCalls);
        if (sequence.ChangeCount != moveCount) return;

        loop += isForwards ? 1 : -1;
        RestartLoop(sequence, isForwards ? TweenRecord::BeforeStart : length);
        if (sequence.ChangeCount != moveCount) return;
    }
    SeekWithinLoop(sequence, to < 0 ? TweenRecord::BeforeStart : PositionInLoop(sequence, lastLoop, to), calls);
}

// Prepares a sequence for its next loop, which starts at `loopPosition`. With LoopType::BackAndForth there is nothing to do.
void TweenPool::RestartLoop(TweenRecord& sequence, double loopPosition) {
    if (sequence.LoopMode == LoopType::AddUp) BeginNextLoop(sequence);
    if (sequence.LoopMode == LoopType::Restart) SeekWithinLoop(sequence, loopPosition, Calls::None);
}

// For LoopType::AddUp: lets all children start again, from the values that they have reached.
void TweenPool::BeginNextLoop(TweenRecord& sequence) {
    sequence.LoopPosition = TweenRecord::BeforeStart;
    for (TweenRecord::Item& item : sequence.Items) {
        item.IsPassed = false;
        if (!item.Child || !item.Child->IsStarted) continue;
        TweenRecord& child = *item.Child;
        if (!child.FirstLoopPlan) child.FirstLoopPlan = std::make_unique<TweenPlan>(child.Plan);
        child.Position = TweenRecord::BeforeStart;
        child.HasStartValue = false;
        BeginNextLoop(child);
    }
}

// For LoopType::AddUp: gives all children back the start and end values of the first loop.
void TweenPool::RestoreFirstLoop(TweenRecord& sequence) {
    sequence.LoopPosition = 0;
    for (TweenRecord::Item& item : sequence.Items) {
        if (!item.Child || !item.Child->FirstLoopPlan) continue;
        TweenRecord& child = *item.Child;
        child.Plan = *std::exchange(child.FirstLoopPlan, nullptr);
        child.Position = 0;  // so that the following move to BeforeStart is a change and writes the start value
        child.HasStartValue = true;
        RestoreFirstLoop(child);
    }
}

// Moving backwards visits the items in reverse order: if two tweens change the same property, the value of the earlier one remains.
void TweenPool::SeekWithinLoop(TweenRecord& sequence, double loopPosition, Calls calls) {
    const unsigned moveCount = sequence.ChangeCount;
    const double from = std::exchange(sequence.LoopPosition, loopPosition);
    auto& items = sequence.Items;
    if (loopPosition >= from) {
        for (std::size_t i = 0; i < items.size() && items[i].StartTime <= loopPosition + Epsilon && sequence.ChangeCount == moveCount;
             ++i) {
            TweenRecord::Item& item = items[i];
            if (item.Child) {
                SeekChild(*item.Child, loopPosition - item.StartTime, calls);
            } else if (!item.IsPassed) {
                item.IsPassed = true;
                if (calls == Calls::All) item.Call();
            }
        }
    } else {
        for (std::size_t i = items.size(); i-- > 0 && sequence.ChangeCount == moveCount;) {
            if (items[i].Child)
                SeekChild(*items[i].Child, loopPosition - items[i].StartTime, calls);
            else if (items[i].StartTime >= loopPosition)
                items[i].IsPassed = false;
        }
    }
}

void TweenPool::SeekChild(TweenRecord& child, double time, Calls calls) {
    if (child.IsOver || !child.Owner || !child.SecondOwner) return;
    double position = time - child.Delay;
    if (position < 0 && position > -Epsilon) position = 0;
    if (position < 0 && !child.IsStarted) return;
    KillOnException(child, [&] { SeekTo(child, position, calls); });
}

void TweenPool::AddToSequence(const Tween& handle, Placement placement, double time, TweenRecord::Item item, double length) {
    TweenRecord* sequence = Find(handle);
    if (!sequence) return;
    if (sequence->IsStarted) {
        Log::Error("Nothing can be added to a sequence that has begun", sequence->Owner);
        return;
    }
    switch (placement) {
        case Placement::Append:
            item.StartTime = sequence->Duration;
            sequence->JoinTime = item.StartTime;
            break;
        case Placement::Prepend:
            for (TweenRecord::Item& existing : sequence->Items) existing.StartTime += length;
            sequence->Duration += length;
            item.StartTime = 0;
            sequence->JoinTime = 0;
            break;
        case Placement::Join:
            item.StartTime = sequence->JoinTime;
            break;
        case Placement::Insert:
            item.StartTime = std::max(time, 0.0);
            break;
    }
    sequence->Duration = std::max(sequence->Duration, item.StartTime + length);
    if (!item.Child && !item.Call) return;  // an interval

    if (item.Child) {
        item.Child->IsChild = true;
        _needsSweep = true;
    }
    // Among items with the same start time, a prepended item comes first and any other last.
    const auto startsLater = [&](const TweenRecord::Item& existing) { return existing.StartTime > item.StartTime; };
    std::vector<TweenRecord::Item>& items = sequence->Items;
    const auto next = placement == Placement::Prepend ? items.begin() : std::find_if(items.begin(), items.end(), startsLater);
    items.insert(next, std::move(item));
}

void TweenPool::AddToSequence(const Tween& sequence, Placement placement, double time, const Tween& tween) {
    TweenRecord* child = Find(tween);
    if (!child) return;
    if (child->HadFirstUpdate || child->IsStarted || child->IsChild || child == Find(sequence)) {
        Log::Error("A tween that has begun or is part of a sequence cannot be added to one", child->Owner);
        return;
    }
    if (child->LoopCount < 0) child->LoopCount = 1;  // an endless child would make the sequence endless
    AddToSequence(sequence, placement, time, {.Child = child}, child->Delay + child->TotalDuration());
}

// ---- Completing and killing

void TweenPool::Complete(TweenRecord& tween, bool withCallbacks) {
    if (tween.LoopCount < 0 && !tween.IsBackwards) {
        const double loop = tween.Duration > 0 ? std::floor(std::max(tween.Position, 0.0) / tween.Duration) : 0;
        tween.LoopCount = static_cast<int>(std::min(loop, 1e9)) + 1;
        if (tween.Position >= tween.TotalDuration())
            tween.Position = TweenRecord::BeforeStart;  // loops of zero duration: force a move to the end
    }
    tween.RemainingDelay = 0;
    const double end = tween.IsBackwards ? TweenRecord::BeforeStart : tween.TotalDuration();
    KillOnException(tween, [&] { SeekTo(tween, end, withCallbacks ? Calls::Listeners : Calls::None); });
    PauseOrRemoveIfDone(tween);
}

void TweenPool::Rewind(TweenRecord& tween) {
    if (tween.IsStarted) KillOnException(tween, [&] { SeekTo(tween, TweenRecord::BeforeStart, Calls::None); });
}

void TweenPool::Kill(TweenRecord& tween) {
    if (tween.IsOver) return;
    Remove(tween);
    TryOrLog([&] { Notify(tween, TweenRecord::Event::Killed); }, tween.Owner);
}

void TweenPool::Kill(TweenTag tag, bool complete) {
    if (!tag) return;
    for (std::size_t i = 0, count = _topLevel.size(); i < count; ++i) {
        TweenRecord& tween = *_topLevel[i];
        if (tween.IsOver || tween.IsChild || tween.Tag != tag) continue;
        if (complete) {
            constexpr bool withCallbacks = true;
            Complete(tween, withCallbacks);
            Remove(tween);
        } else {
            Kill(tween);
        }
    }
}

void TweenPool::Remove(TweenRecord& tween) {
    if (tween.IsOver) return;
    tween.IsOver = _needsSweep = true;
    ++tween.ChangeCount;
    for (const TweenRecord::Item& item : tween.Items)
        if (item.Child) Remove(*item.Child);
}

void TweenPool::Notify(TweenRecord& tween, TweenRecord::Event event) {
    const unsigned moveCount = tween.ChangeCount;
    for (std::size_t i = 0, count = tween.Listeners.size(); i < count && tween.ChangeCount == moveCount; ++i) {
        if (tween.Listeners[i].When != event) continue;
        const Callback<void()> call = tween.Listeners[i].Call;  // copied, because the callback may add listeners
        call();
    }
}

// ---- Memory

void TweenPool::Sweep() {
    _needsSweep = false;
    std::vector<TweenRecord*> over = std::move(_sweepBuffer);
    std::erase_if(_topLevel, [&](TweenRecord* tween) {
        if (tween->IsOver && !tween->IsChild) over.push_back(tween);
        return tween->IsOver || tween->IsChild;
    });
    for (TweenRecord* tween : over) Free(*tween);
    over.clear();
    _sweepBuffer = std::move(over);
}

void TweenPool::Free(TweenRecord& tween) {
    for (const TweenRecord::Item& item : tween.Items)
        if (item.Child) Free(*item.Child);
    const std::uint32_t slot = tween.Slot;
    const TweenRecord old =
        std::exchange(tween, TweenRecord());  // destroyed last, because captured objects may use the pool in their destructors
    _freeSlots.push_back(slot);
}

void TweenPool::Clear() {
    for (TweenRecord* tween : _topLevel)
        if (!tween->IsChild) Remove(*tween);
    Sweep();
}

}  // namespace Engine
