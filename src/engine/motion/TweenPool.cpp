#include "engine/motion/TweenPool.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "engine/core/Guarded.h"
#include "engine/core/Log.h"
#include "engine/core/ProcessState.h"
#include "engine/motion/TweenShape.h"

namespace Engine {
namespace {

constexpr double Epsilon = 1e-9;          // tolerance for rounding errors in sums of times
constexpr double MinLoopDuration = 1e-4;  // an endless sequence that is shorter plays one loop an update
constexpr long MaxLoopsPerUpdate = 1000;  // if an update spans more loops, the first ones are skipped

}  // namespace

double TweenRecord::TotalDuration() const { return LoopCount < 0 ? std::numeric_limits<double>::infinity() : Duration * LoopCount; }

TweenPool& TweenPool::Shared() {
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
    tween.Owner = tween.Partner = &owner;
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
    if (!Guarded(work, tween.Owner)) Kill(tween);
}

// ---- Update

void TweenPool::Update(TweenUpdate kind, float delta, float unscaledDelta) {
    if (!(_enabledUpdates >> static_cast<int>(kind) & 1)) return;
    ++_updateDepth;
    const std::size_t count = _topLevel.size();  // tweens made by callbacks begin in the next update
    for (std::size_t i = 0; i < count; ++i) {
        TweenRecord& tween = *_topLevel[i];
        if (tween.IsOver || tween.IsChild || tween.UpdateKind != kind) continue;
        if (!tween.Owner || !tween.Partner)
            Kill(tween);
        else if (!tween.IsPaused)
            KillOnException(tween, [&] { Advance(tween, tween.IsUnscaled ? unscaledDelta : delta); });
    }
    if (--_updateDepth == 0 && _needsSweep) Sweep();
}

void TweenPool::Begin(TweenRecord& tween) {
    KillOnException(tween, [&] { Advance(tween, 0); });
}

void TweenPool::Advance(TweenRecord& tween, double delta) {
    double step = std::exchange(tween.IsBegun, true) ? delta * tween.TimeScale : 0;
    if (tween.RemainingDelay > 0) {
        tween.RemainingDelay -= step;
        if (tween.RemainingDelay > Epsilon) return;
        step = std::max(-tween.RemainingDelay, 0.0);
        tween.RemainingDelay = 0;
    }
    const double from = std::max(tween.Position, 0.0);
    const double to = tween.IsBackwards ? from - step : from + step;
    MoveTo(tween, tween.IsBackwards && to <= Epsilon ? TweenRecord::BeforeStart : to, Calls::All);
    PauseOrEndIfDone(tween);
}

void TweenPool::PauseOrEndIfDone(TweenRecord& tween) {
    if (tween.IsOver) return;
    if (tween.IsBackwards ? tween.Position >= 0 : tween.Position < tween.TotalDuration()) return;
    if (tween.StaysAtEnd)
        tween.IsPaused = true;
    else
        End(tween);
}

// Sets the position, writes the value that belongs to it and calls the listeners.
void TweenPool::MoveTo(TweenRecord& tween, double position, Calls calls) {
    const double total = tween.TotalDuration();
    if (position < 0)
        position = TweenRecord::BeforeStart;
    else if (position > total - Epsilon)
        position = total;
    if (tween.IsStarted && position == tween.Position) return;

    const unsigned moveCount = ++tween.MoveCount;
    if (!tween.IsStarted) {
        tween.IsStarted = true;
        if (calls != Calls::None) Notify(tween, TweenRecord::Event::Start);
        if (tween.MoveCount != moveCount || !tween.Owner) return;
    }
    // Not in the block above: if OnStart completes the tween, the inner MoveTo() has to read the start value.
    if (!std::exchange(tween.HasStartValue, true) && tween.Access) FindStart(tween);
    const double from = std::exchange(tween.Position, position);
    if (tween.Access)
        WriteValue(tween);
    else
        MoveSequence(tween, from, position, calls);
    if (tween.MoveCount != moveCount || calls == Calls::None) return;

    if (position > from && position >= total)
        Notify(tween, TweenRecord::Event::Complete);
    else if (position < 0)
        Notify(tween, TweenRecord::Event::Rewound);
}

// ---- Sequences

void TweenPool::MoveSequence(TweenRecord& sequence, double from, double to, Calls calls) {
    const unsigned moveCount = sequence.MoveCount;
    const double length = sequence.Duration;
    const bool isBackAndForth = sequence.LoopMode == LoopType::BackAndForth, addsUp = sequence.LoopMode == LoopType::AddUp;
    const auto loopAt = [&](double position) {
        if (position <= 0 || length <= 0) return 0L;
        const auto loop = static_cast<long>(position / length);
        return sequence.LoopCount < 0 ? loop : std::min(loop, static_cast<long>(sequence.LoopCount) - 1);
    };
    const auto positionInLoop = [&](long loop, double position) {
        const double loopPosition = position - static_cast<double>(loop) * length;
        return isBackAndForth && loop % 2 ? length - loopPosition : std::min(loopPosition, length);
    };
    const auto restartAt = [&](double loopPosition) {
        if (addsUp)
            BeginNextLoop(sequence);
        else if (!isBackAndForth)
            MoveWithinLoop(sequence, loopPosition, Calls::None);
    };
    if (addsUp && to < 0) {
        RestoreFirstLoop(sequence);
        return MoveWithinLoop(sequence, TweenRecord::BeforeStart, calls);
    }

    if (length < MinLoopDuration && sequence.LoopCount < 0 && calls == Calls::All) {
        restartAt(TweenRecord::BeforeStart);
        MoveWithinLoop(sequence, length, calls);
        return;
    }
    const long lastLoop = loopAt(to);
    if (calls == Calls::All || addsUp) {  // otherwise jump directly to the last loop
        const Calls callsOnTheWay = calls == Calls::All ? calls : Calls::None;
        for (long loop = std::clamp(loopAt(from), lastLoop - MaxLoopsPerUpdate, lastLoop + MaxLoopsPerUpdate);
             loop != lastLoop && sequence.MoveCount == moveCount;) {
            const bool isForwards = loop < lastLoop;
            MoveWithinLoop(sequence, positionInLoop(loop, static_cast<double>(isForwards ? loop + 1 : loop) * length), callsOnTheWay);
            loop += isForwards ? 1 : -1;
            if (sequence.MoveCount == moveCount) restartAt(isForwards ? TweenRecord::BeforeStart : length);
        }
        if (sequence.MoveCount != moveCount) return;
    }
    MoveWithinLoop(sequence, to < 0 ? TweenRecord::BeforeStart : positionInLoop(lastLoop, to), calls);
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
void TweenPool::MoveWithinLoop(TweenRecord& sequence, double loopPosition, Calls calls) {
    const unsigned moveCount = sequence.MoveCount;
    const double from = std::exchange(sequence.LoopPosition, loopPosition);
    auto& items = sequence.Items;
    if (loopPosition >= from) {
        for (std::size_t i = 0; i < items.size() && items[i].StartTime <= loopPosition + Epsilon && sequence.MoveCount == moveCount; ++i) {
            if (items[i].Child)
                MoveChild(*items[i].Child, loopPosition - items[i].StartTime, calls);
            else if (!std::exchange(items[i].IsPassed, true) && calls == Calls::All)
                items[i].Call();
        }
    } else {
        for (std::size_t i = items.size(); i-- > 0 && sequence.MoveCount == moveCount;) {
            if (items[i].Child)
                MoveChild(*items[i].Child, loopPosition - items[i].StartTime, calls);
            else if (items[i].StartTime >= loopPosition)
                items[i].IsPassed = false;
        }
    }
}

void TweenPool::MoveChild(TweenRecord& child, double time, Calls calls) {
    if (child.IsOver || !child.Owner || !child.Partner) return;
    double position = time - child.Delay;
    if (position < 0 && position > -Epsilon) position = 0;
    if (position < 0 && !child.IsStarted) return;
    KillOnException(child, [&] { MoveTo(child, position, calls); });
}

void TweenPool::AddToSequence(const Tween& handle, Placement placement, double time, TweenRecord::Item item, double length) {
    TweenRecord* sequence = Find(handle);
    if (!sequence) return;
    if (sequence->IsStarted) {
        Log::Error("Nothing can be added to a sequence that has begun", sequence->Owner);
        return;
    }
    if (placement == Placement::Prepend) {
        for (TweenRecord::Item& existing : sequence->Items) existing.StartTime += length;
        sequence->Duration += length;
    }
    item.StartTime = placement == Placement::Append   ? sequence->Duration
                     : placement == Placement::Join   ? sequence->JoinTime
                     : placement == Placement::Insert ? std::max(time, 0.0)
                                                      : 0;
    if (placement == Placement::Append || placement == Placement::Prepend) sequence->JoinTime = item.StartTime;
    sequence->Duration = std::max(sequence->Duration, item.StartTime + length);
    if (!item.Child && !item.Call) return;  // an interval

    if (item.Child) item.Child->IsChild = _needsSweep = true;
    const auto comesAfter = [&](const TweenRecord::Item& existing) {
        return placement == Placement::Prepend ? existing.StartTime >= item.StartTime : existing.StartTime > item.StartTime;
    };
    sequence->Items.insert(std::find_if(sequence->Items.begin(), sequence->Items.end(), comesAfter), std::move(item));
}

void TweenPool::AddToSequence(const Tween& sequence, Placement placement, double time, const Tween& tween) {
    TweenRecord* child = Find(tween);
    if (!child) return;
    if (child->IsBegun || child->IsStarted || child->IsChild || child == Find(sequence)) {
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
    KillOnException(tween, [&] { MoveTo(tween, end, withCallbacks ? Calls::Listeners : Calls::None); });
    PauseOrEndIfDone(tween);
}

void TweenPool::Rewind(TweenRecord& tween) {
    if (tween.IsStarted) KillOnException(tween, [&] { MoveTo(tween, TweenRecord::BeforeStart, Calls::None); });
}

void TweenPool::Kill(TweenRecord& tween) {
    if (tween.IsOver) return;
    End(tween);
    Guarded([&] { Notify(tween, TweenRecord::Event::Killed); }, tween.Owner);
}

void TweenPool::Kill(TweenTag tag, bool complete) {
    if (!tag) return;
    for (std::size_t i = 0, count = _topLevel.size(); i < count; ++i) {
        TweenRecord& tween = *_topLevel[i];
        if (tween.IsOver || tween.IsChild || tween.Tag != tag) continue;
        if (complete) Complete(tween, true);
        if (complete)
            End(tween);
        else
            Kill(tween);
    }
}

void TweenPool::End(TweenRecord& tween) {
    if (tween.IsOver) return;
    tween.IsOver = _needsSweep = true;
    ++tween.MoveCount;
    for (const TweenRecord::Item& item : tween.Items)
        if (item.Child) End(*item.Child);
}

void TweenPool::Notify(TweenRecord& tween, TweenRecord::Event event) {
    const unsigned moveCount = tween.MoveCount;
    for (std::size_t i = 0, count = tween.Listeners.size(); i < count && tween.MoveCount == moveCount; ++i) {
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
        if (!tween->IsChild) End(*tween);
    Sweep();
}

}  // namespace Engine
