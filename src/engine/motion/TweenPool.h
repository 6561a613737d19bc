#pragma once
#include <memory>
#include <vector>

#include "engine/core/Object.h"
#include "engine/motion/AnimationCurve.h"
#include "engine/motion/Tweens.h"

// All tweens that exist. Each one is a function of its own time, so running backwards, loops and jumps to the end need no code of
// their own. Private to the room.
namespace Engine {

struct TweenRecord {
    enum class Event : std::uint8_t { Start, Complete, Rewound, Killed };
    struct Listener {
        Event When;
        Callback<void()> Call;
    };
    struct Item {  // in a sequence: a tween or a callback
        double At = 0;
        TweenRecord* Child = nullptr;
        Callback<void()> Call;
        bool IsPassed = false;
    };
    static constexpr double Before = -1;  // a position: not begun, or run back to the start

    double Total() const;  // all rounds, without the delay

    std::uint32_t Slot = 0, Number = 0;  // Number: counts all tweens ever made; 0: free
    unsigned Moves = 0;                  // raised by each change of position, so that a call can see that it was overtaken
    bool IsOver = false, IsChild = false, IsBegun = false, IsStarted = false, IsPaused = false, IsBackwards = false;
    bool IsUnscaled = false, StaysAtEnd = false, KnowsStart = false;
    TweenUpdate Kind = TweenUpdate::Frame;
    LoopType Loop = LoopType::Restart;
    Engine::Ease Ease = Ease::OutQuad;
    int Loops = 1;
    double Delay = 0, Duration = 0, TimeScale = 1;
    double Wait = 0;           // what is left of the delay
    double Position = Before;  // within all rounds

    Ref<const Object> Owner, Partner;     // it ends with either; without a partner: the owner again
    std::unique_ptr<TweenAccess> Access;  // none: a sequence
    TweenPlan Plan;
    std::unique_ptr<TweenPlan> FirstPlan;  // of the first round, once a sequence that adds up has gone on
    TweenValue Handed;                     // By: what has been handed over so far

    std::vector<Item> Items;  // in order of time
    double Place = Before;    // within the present round of a sequence
    double LastAt = 0;        // where the last element was appended or prepended

    EaseFunction Function = nullptr;
    std::unique_ptr<AnimationCurve> Curve;
    std::vector<Listener> Listeners;
    TweenTag Tag;
};

class TweenPool {
public:
    static TweenPool& Shared();
    ~TweenPool();

    Tween Make(const Object& owner, std::unique_ptr<TweenAccess> access, const TweenPlan& plan);
    TweenSequence MakeSequence(const Object& owner);
    TweenRecord* Find(const Tween& tween) const;     // none: over
    TweenRecord* FindOwn(const Tween& tween) const;  // none: over, or part of a sequence
    void Use(TweenUpdate kind) { _kinds |= 1u << static_cast<int>(kind); }

    void Update(TweenUpdate kind, float delta, float unscaledDelta);
    void Begin(TweenRecord& tween);
    void Complete(TweenRecord& tween, bool withCallbacks);
    void Rewind(TweenRecord& tween);
    void Kill(TweenRecord& tween);
    void End(TweenRecord& tween);
    void Kill(TweenTag tag, bool complete);
    void Clear();

    enum class Order { Append, Prepend, Join, Insert };
    void Put(const Tween& sequence, Order order, double at, const Tween& child);
    void Put(const Tween& sequence, Order order, double at, TweenRecord::Item item, double length);  // an empty item: a pause

private:
    enum class Calls { None, Own, All };  // All: also what is placed in sequences

    TweenRecord& MakeRecord(const Object& owner);
    void Step(TweenRecord& tween, double delta);
    void MoveTo(TweenRecord& tween, double position, Calls calls);
    void MoveRounds(TweenRecord& sequence, double from, double to, Calls calls);
    void Walk(TweenRecord& sequence, double place, Calls calls);
    void MoveChild(TweenRecord& child, double time, Calls calls);
    static void GoOn(TweenRecord& sequence);
    static void ReturnToFirst(TweenRecord& sequence);
    void RestIfDone(TweenRecord& tween);
    template <class Work> void KillIfItFails(TweenRecord& tween, Work work);
    static void Notify(TweenRecord& tween, TweenRecord::Event event);
    void Sweep();
    void Free(TweenRecord& tween);

    std::vector<std::unique_ptr<TweenRecord>> _records;
    std::vector<std::uint32_t> _free;
    std::vector<TweenRecord*> _order, _swept;  // free-standing ones, in order of making
    std::uint32_t _lastNumber = 0;
    unsigned _kinds = 1;
    int _depth = 0;
    bool _isStale = false;
};

}  // namespace Engine
