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

constexpr double Tiny = 1e-9;           // what sums of times may be off
constexpr double ShortestRound = 1e-4;  // shorter sequences do one round an update
constexpr long MostRounds = 1000;       // that one update goes through; others before them are left out

}  // namespace

double TweenRecord::Total() const { return Loops < 0 ? std::numeric_limits<double>::infinity() : Duration * Loops; }

TweenPool& TweenPool::Shared() {
    static constinit ProcessState<TweenPool> state;
    return *state;
}

TweenPool::~TweenPool() { Clear(); }

// ---- Making and finding

TweenRecord& TweenPool::MakeRecord(const Object& owner) {
    std::uint32_t slot;
    if (_free.empty()) {
        slot = static_cast<std::uint32_t>(_records.size());
        _records.push_back(std::make_unique<TweenRecord>());
    } else {
        slot = _free.back();
        _free.pop_back();
    }
    TweenRecord& tween = *_records[slot];
    tween.Slot = slot;
    tween.Number = ++_lastNumber;
    tween.Owner = tween.Partner = &owner;
    tween.Tag = owner;
    _order.push_back(&tween);
    return tween;
}

Tween TweenPool::Make(const Object& owner, std::unique_ptr<TweenAccess> access, const TweenPlan& plan) {
    TweenRecord& tween = MakeRecord(owner);
    tween.Access = std::move(access);
    tween.Plan = plan;
    tween.Handed = plan.From;
    tween.Duration = std::max(plan.Duration, 0.f);
    if (plan.Way == TweenPlan::Shape::Punch || plan.Way == TweenPlan::Shape::Shake) tween.Ease = Ease::Linear;
    return {tween.Slot, tween.Number};
}

TweenSequence TweenPool::MakeSequence(const Object& owner) {
    const TweenRecord& tween = MakeRecord(owner);
    return TweenSequence({tween.Slot, tween.Number});
}

TweenRecord* TweenPool::Find(const Tween& tween) const {
    if (tween._number == 0 || tween._slot >= _records.size()) return nullptr;
    TweenRecord& record = *_records[tween._slot];
    return record.Number == tween._number && !record.IsOver ? &record : nullptr;
}

TweenRecord* TweenPool::FindOwn(const Tween& tween) const {
    TweenRecord* record = Find(tween);
    return record && !record->IsChild ? record : nullptr;
}

// An exception ends this tween and nothing else.
template <class Work> void TweenPool::KillIfItFails(TweenRecord& tween, Work work) {
    if (!Guarded(work, tween.Owner)) Kill(tween);
}

// ---- The frame

void TweenPool::Update(TweenUpdate kind, float delta, float unscaledDelta) {
    if (!(_kinds >> static_cast<int>(kind) & 1)) return;
    ++_depth;
    const std::size_t count = _order.size();  // those made meanwhile begin in the next update
    for (std::size_t i = 0; i < count; ++i) {
        TweenRecord& tween = *_order[i];
        if (tween.IsOver || tween.IsChild || tween.Kind != kind) continue;
        if (!tween.Owner || !tween.Partner)
            Kill(tween);
        else if (!tween.IsPaused)
            KillIfItFails(tween, [&] { Step(tween, tween.IsUnscaled ? unscaledDelta : delta); });
    }
    if (--_depth == 0 && _isStale) Sweep();
}

void TweenPool::Begin(TweenRecord& tween) {
    KillIfItFails(tween, [&] { Step(tween, 0); });
}

void TweenPool::Step(TweenRecord& tween, double delta) {
    double step = std::exchange(tween.IsBegun, true) ? delta * tween.TimeScale : 0;
    if (tween.Wait > 0) {
        tween.Wait -= step;
        if (tween.Wait > Tiny) return;
        step = std::max(-tween.Wait, 0.0);
        tween.Wait = 0;
    }
    const double from = std::max(tween.Position, 0.0);
    const double to = tween.IsBackwards ? from - step : from + step;
    MoveTo(tween, tween.IsBackwards && to <= Tiny ? TweenRecord::Before : to, Calls::All);
    RestIfDone(tween);
}

void TweenPool::RestIfDone(TweenRecord& tween) {
    if (tween.IsOver) return;
    if (tween.IsBackwards ? tween.Position >= 0 : tween.Position < tween.Total()) return;
    if (tween.StaysAtEnd)
        tween.IsPaused = true;
    else
        End(tween);
}

// Moves it to a place in its own time: before its start, within, or at its end.
void TweenPool::MoveTo(TweenRecord& tween, double position, Calls calls) {
    const double total = tween.Total();
    if (position < 0)
        position = TweenRecord::Before;
    else if (position > total - Tiny)
        position = total;
    if (tween.IsStarted && position == tween.Position) return;

    const unsigned move = ++tween.Moves;
    if (!tween.IsStarted) {
        tween.IsStarted = true;
        if (calls != Calls::None) Notify(tween, TweenRecord::Event::Start);
        if (tween.Moves != move || !tween.Owner) return;
    }
    // Not above: whoever is told of the start may jump to the end.
    if (!std::exchange(tween.KnowsStart, true) && tween.Access) FindStart(tween);
    const double from = std::exchange(tween.Position, position);
    if (tween.Access)
        WriteValue(tween);
    else
        MoveRounds(tween, from, position, calls);
    if (tween.Moves != move || calls == Calls::None) return;

    if (position > from && position >= total)
        Notify(tween, TweenRecord::Event::Complete);
    else if (position < 0)
        Notify(tween, TweenRecord::Event::Rewound);
}

// ---- Sequences

void TweenPool::MoveRounds(TweenRecord& sequence, double from, double to, Calls calls) {
    const unsigned move = sequence.Moves;
    const double length = sequence.Duration;
    const bool turns = sequence.Loop == LoopType::BackAndForth, addsUp = sequence.Loop == LoopType::AddUp;
    const auto roundOf = [&](double position) {
        if (position <= 0 || length <= 0) return 0L;
        const auto round = static_cast<long>(position / length);
        return sequence.Loops < 0 ? round : std::min(round, static_cast<long>(sequence.Loops) - 1);
    };
    const auto placeIn = [&](long round, double position) {
        const double place = position - static_cast<double>(round) * length;
        return turns && round % 2 ? length - place : std::min(place, length);
    };
    const auto restart = [&](double place) {
        if (addsUp)
            GoOn(sequence);
        else if (!turns)
            Walk(sequence, place, Calls::None);
    };
    if (addsUp && to < 0) {
        ReturnToFirst(sequence);
        return Walk(sequence, TweenRecord::Before, calls);
    }

    if (length < ShortestRound && sequence.Loops < 0 && calls == Calls::All) {
        restart(TweenRecord::Before);
        Walk(sequence, length, calls);
        return;
    }
    const long last = roundOf(to);
    if (calls == Calls::All || addsUp) {  // else it is a jump
        const Calls within = calls == Calls::All ? calls : Calls::None;
        for (long round = std::clamp(roundOf(from), last - MostRounds, last + MostRounds); round != last && sequence.Moves == move;) {
            const bool onwards = round < last;
            Walk(sequence, placeIn(round, static_cast<double>(onwards ? round + 1 : round) * length), within);
            round += onwards ? 1 : -1;
            if (sequence.Moves == move) restart(onwards ? TweenRecord::Before : length);
        }
        if (sequence.Moves != move) return;
    }
    Walk(sequence, to < 0 ? TweenRecord::Before : placeIn(last, to), calls);
}

// The next round begins where this one has ended.
void TweenPool::GoOn(TweenRecord& sequence) {
    sequence.Place = TweenRecord::Before;
    for (TweenRecord::Item& item : sequence.Items) {
        item.IsPassed = false;
        if (!item.Child || !item.Child->IsStarted) continue;
        TweenRecord& child = *item.Child;
        if (!child.FirstPlan) child.FirstPlan = std::make_unique<TweenPlan>(child.Plan);
        child.Position = TweenRecord::Before;
        child.KnowsStart = false;
        GoOn(child);
    }
}
void TweenPool::ReturnToFirst(TweenRecord& sequence) {
    sequence.Place = 0;
    for (TweenRecord::Item& item : sequence.Items) {
        if (!item.Child || !item.Child->FirstPlan) continue;
        TweenRecord& child = *item.Child;
        child.Plan = *std::exchange(child.FirstPlan, nullptr);
        child.Position = 0;  // from where it runs back
        child.KnowsStart = true;
        ReturnToFirst(child);
    }
}

// Going back visits the last first: of two that move one property, the earlier one has the last word.
void TweenPool::Walk(TweenRecord& sequence, double place, Calls calls) {
    const unsigned move = sequence.Moves;
    const double from = std::exchange(sequence.Place, place);
    auto& items = sequence.Items;
    if (place >= from) {
        for (std::size_t i = 0; i < items.size() && items[i].At <= place + Tiny && sequence.Moves == move; ++i) {
            if (items[i].Child)
                MoveChild(*items[i].Child, place - items[i].At, calls);
            else if (!std::exchange(items[i].IsPassed, true) && calls == Calls::All)
                items[i].Call();
        }
    } else {
        for (std::size_t i = items.size(); i-- > 0 && sequence.Moves == move;) {
            if (items[i].Child)
                MoveChild(*items[i].Child, place - items[i].At, calls);
            else if (items[i].At >= place)
                items[i].IsPassed = false;
        }
    }
}

void TweenPool::MoveChild(TweenRecord& child, double time, Calls calls) {
    if (child.IsOver || !child.Owner || !child.Partner) return;
    double position = time - child.Delay;
    if (position < 0 && position > -Tiny) position = 0;
    if (position < 0 && !child.IsStarted) return;
    KillIfItFails(child, [&] { MoveTo(child, position, calls); });
}

void TweenPool::Put(const Tween& into, Order order, double at, TweenRecord::Item item, double length) {
    TweenRecord* sequence = Find(into);
    if (!sequence) return;
    if (sequence->IsStarted) {
        Log::Error("Nothing can be added to a sequence that has begun", sequence->Owner);
        return;
    }
    if (order == Order::Prepend) {
        for (TweenRecord::Item& each : sequence->Items) each.At += length;
        sequence->Duration += length;
    }
    item.At = order == Order::Append   ? sequence->Duration
              : order == Order::Join   ? sequence->LastAt
              : order == Order::Insert ? std::max(at, 0.0)
                                       : 0;
    if (order == Order::Append || order == Order::Prepend) sequence->LastAt = item.At;
    sequence->Duration = std::max(sequence->Duration, item.At + length);
    if (!item.Child && !item.Call) return;  // a pause

    if (item.Child) item.Child->IsChild = _isStale = true;
    const auto isBehind = [&](const TweenRecord::Item& each) { return order == Order::Prepend ? each.At >= item.At : each.At > item.At; };
    sequence->Items.insert(std::find_if(sequence->Items.begin(), sequence->Items.end(), isBehind), std::move(item));
}

void TweenPool::Put(const Tween& into, Order order, double at, const Tween& added) {
    TweenRecord* child = Find(added);
    if (!child) return;
    if (child->IsBegun || child->IsStarted || child->IsChild || child == Find(into)) {
        Log::Error("A tween that has begun or is part of a sequence cannot be added to one", child->Owner);
        return;
    }
    if (child->Loops < 0) child->Loops = 1;  // or the sequence had no end
    Put(into, order, at, {.Child = child}, child->Delay + child->Total());
}

// ---- Ends

void TweenPool::Complete(TweenRecord& tween, bool withCallbacks) {
    if (tween.Loops < 0 && !tween.IsBackwards) {
        const double round = tween.Duration > 0 ? std::floor(std::max(tween.Position, 0.0) / tween.Duration) : 0;
        tween.Loops = static_cast<int>(std::min(round, 1e9)) + 1;
        if (tween.Position >= tween.Total()) tween.Position = TweenRecord::Before;  // rounds without length
    }
    tween.Wait = 0;
    const double end = tween.IsBackwards ? TweenRecord::Before : tween.Total();
    KillIfItFails(tween, [&] { MoveTo(tween, end, withCallbacks ? Calls::Own : Calls::None); });
    RestIfDone(tween);
}

void TweenPool::Rewind(TweenRecord& tween) {
    if (tween.IsStarted) KillIfItFails(tween, [&] { MoveTo(tween, TweenRecord::Before, Calls::None); });
}

void TweenPool::Kill(TweenRecord& tween) {
    if (tween.IsOver) return;
    End(tween);
    Guarded([&] { Notify(tween, TweenRecord::Event::Killed); }, tween.Owner);
}

void TweenPool::Kill(TweenTag tag, bool complete) {
    if (!tag) return;
    for (std::size_t i = 0, count = _order.size(); i < count; ++i) {
        TweenRecord& tween = *_order[i];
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
    tween.IsOver = _isStale = true;
    ++tween.Moves;
    for (const TweenRecord::Item& item : tween.Items)
        if (item.Child) End(*item.Child);
}

void TweenPool::Notify(TweenRecord& tween, TweenRecord::Event event) {
    const unsigned move = tween.Moves;
    for (std::size_t i = 0, count = tween.Listeners.size(); i < count && tween.Moves == move; ++i) {
        if (tween.Listeners[i].When != event) continue;
        const Callback<void()> call = tween.Listeners[i].Call;  // the list may grow meanwhile
        call();
    }
}

// ---- Memory

void TweenPool::Sweep() {
    _isStale = false;
    std::vector<TweenRecord*> over = std::move(_swept);
    std::erase_if(_order, [&](TweenRecord* tween) {
        if (tween->IsOver && !tween->IsChild) over.push_back(tween);
        return tween->IsOver || tween->IsChild;
    });
    for (TweenRecord* tween : over) Free(*tween);
    over.clear();
    _swept = std::move(over);
}

void TweenPool::Free(TweenRecord& tween) {
    for (const TweenRecord::Item& item : tween.Items)
        if (item.Child) Free(*item.Child);
    const std::uint32_t slot = tween.Slot;
    const TweenRecord old = std::exchange(tween, TweenRecord());  // what its closures held may call back while it goes
    _free.push_back(slot);
}

void TweenPool::Clear() {
    for (TweenRecord* tween : _order)
        if (!tween->IsChild) End(*tween);
    Sweep();
}

}  // namespace Engine
