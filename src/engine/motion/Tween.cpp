#include "engine/motion/Tween.h"

#include <algorithm>

#include "engine/motion/TweenPool.h"

namespace Engine {
namespace {

TweenPool& Pool() { return TweenPool::Instance(); }

Tween& AddListener(Tween& tween, TweenRecord::Event event, Callback<void()> callback) {
    if (TweenRecord* record = Pool().Find(tween)) record->Listeners.push_back({event, std::move(callback)});
    return tween;
}

// Returns a number that no other object has. A later object can have the same index, but not the same generation.
std::uint64_t UniqueNumberOf(const Object& object) { return std::uint64_t(object.RefIndex()) << 32 | object.RefGeneration(); }

}  // namespace

TweenTag::TweenTag(const Object& object) : _kind(Kind::EngineObject), _value(UniqueNumberOf(object)) {}

// ---- Settings

Tween& Tween::SetEase(Engine::Ease ease) {
    if (TweenRecord* tween = Pool().Find(*this)) {
        tween->Ease = ease;

        // Remove the previous curve or function, which would be used instead of `ease`.
        tween->EaseCurve.reset();
        tween->CustomEase = nullptr;
    }
    return *this;
}

Tween& Tween::SetEase(const AnimationCurve& curve) {
    if (TweenRecord* tween = Pool().Find(*this)) tween->EaseCurve = std::make_unique<AnimationCurve>(curve);
    return *this;
}

Tween& Tween::SetEase(EaseFunction function) {
    if (TweenRecord* tween = Pool().Find(*this)) {
        tween->CustomEase = function;
        tween->EaseCurve.reset();
    }
    return *this;
}

Tween& Tween::SetDelay(float seconds) {
    TweenRecord* tween = Pool().FindTopLevel(*this);
    if (tween && !tween->HadFirstUpdate) {
        tween->Delay = std::max(seconds, 0.f);
        tween->RemainingDelay = tween->Delay;
    }
    return *this;
}

Tween& Tween::SetLoops(int count, LoopType type) {
    if (TweenRecord* tween = Pool().FindTopLevel(*this)) {
        tween->LoopCount = count < 0 ? -1 : std::max(count, 1);
        tween->LoopMode = type;
    }
    return *this;
}

Tween& Tween::SetUnscaled(bool unscaled) {
    if (TweenRecord* tween = Pool().Find(*this)) tween->IsUnscaled = unscaled;
    return *this;
}

Tween& Tween::SetTimeScale(float scale) {
    if (TweenRecord* tween = Pool().Find(*this)) tween->TimeScale = std::max(scale, 0.f);
    return *this;
}

Tween& Tween::SetUpdate(TweenUpdate kind) {
    if (TweenRecord* tween = Pool().Find(*this)) {
        tween->UpdateKind = kind;
        Pool().EnableUpdate(kind);
    }
    return *this;
}

Tween& Tween::SetTag(TweenTag tag) {
    if (TweenRecord* tween = Pool().Find(*this)) tween->Tag = tag;
    return *this;
}

Tween& Tween::KillWhenDestroyed(const Object& other) {
    if (TweenRecord* tween = Pool().Find(*this)) tween->SecondOwner = &other;
    return *this;
}

Tween& Tween::SetAutoRemove(bool remove) {
    if (TweenRecord* tween = Pool().Find(*this)) tween->StaysAtEnd = !remove;
    return *this;
}

// ---- Callbacks

Tween& Tween::OnStart(Callback<void()> callback) { return AddListener(*this, TweenRecord::Event::Start, std::move(callback)); }
Tween& Tween::OnComplete(Callback<void()> callback) { return AddListener(*this, TweenRecord::Event::Complete, std::move(callback)); }
Tween& Tween::OnRewound(Callback<void()> callback) { return AddListener(*this, TweenRecord::Event::Rewound, std::move(callback)); }
Tween& Tween::OnKilled(Callback<void()> callback) { return AddListener(*this, TweenRecord::Event::Killed, std::move(callback)); }

void Tween::RemoveOnComplete(const Callback<void()>& callback) {
    TweenRecord* tween = Pool().Find(*this);
    if (!tween) return;
    // Replace the listener by an empty callback. Erasing it would disturb Notify(), which may be iterating over the list.
    for (TweenRecord::Listener& listener : tween->Listeners)
        if (listener.Event == TweenRecord::Event::Complete && listener.Call == callback) listener.Call = {};
}

// ---- Playing

void Tween::BeginNow() {
    TweenRecord* tween = Pool().FindTopLevel(*this);
    if (tween && !tween->HadFirstUpdate && !tween->IsPaused) Pool().BeginNow(*tween);
}

void Tween::Play() {
    TweenRecord* tween = Pool().FindTopLevel(*this);
    if (!tween) return;
    tween->IsPaused = false;
    const bool isAtStart = tween->Position < 0;
    if (isAtStart) tween->IsBackwards = false;
}

void Tween::Pause() {
    if (TweenRecord* tween = Pool().FindTopLevel(*this)) tween->IsPaused = true;
}

void Tween::PlayBackwards(float delay) {
    TweenRecord* tween = Pool().FindTopLevel(*this);
    if (!tween) return;
    tween->IsBackwards = true;
    tween->IsPaused = false;
    tween->RemainingDelay = std::max(delay, 0.f);
}

void Tween::Rewind(bool includingDelay) {
    TweenRecord* tween = Pool().FindTopLevel(*this);
    if (!tween) return;
    tween->IsBackwards = false;
    tween->IsPaused = true;
    tween->RemainingDelay = includingDelay ? tween->Delay : 0;
    Pool().Rewind(*tween);
}

void Tween::Complete(bool withCallbacks) {
    if (TweenRecord* tween = Pool().FindTopLevel(*this)) Pool().Complete(*tween, withCallbacks);
}

void Tween::Kill(bool complete) {
    TweenRecord* tween = Pool().FindTopLevel(*this);
    if (!tween) return;
    if (complete)
        Pool().CompleteAndRemove(*tween);
    else
        Pool().Kill(*tween);
}

bool Tween::Exists() const { return Pool().Find(*this) != nullptr; }

bool Tween::HasStarted() const {
    const TweenRecord* tween = Pool().Find(*this);
    return tween && tween->IsStarted;
}

bool Tween::IsPlaying() const {
    const TweenRecord* tween = Pool().Find(*this);
    return tween && !tween->IsPaused;
}

bool Tween::IsComplete() const {
    const TweenRecord* tween = Pool().Find(*this);
    return tween && tween->IsStarted && tween->Position >= tween->TotalDuration();
}

// ---- Sequences

using Placement = TweenPool::Placement;

void TweenSequence::Append(Tween tween) { Pool().AddTween(*this, Placement::Append, tween); }
void TweenSequence::Prepend(Tween tween) { Pool().AddTween(*this, Placement::Prepend, tween); }
void TweenSequence::Join(Tween tween) { Pool().AddTween(*this, Placement::Join, tween); }
void TweenSequence::Insert(float startTime, Tween tween) { Pool().AddTween(*this, Placement::Insert, tween, startTime); }
void TweenSequence::AppendInterval(float seconds) { Pool().AddInterval(*this, Placement::Append, seconds); }
void TweenSequence::PrependInterval(float seconds) { Pool().AddInterval(*this, Placement::Prepend, seconds); }
void TweenSequence::AppendCallback(Callback<void()> callback) { Pool().AddCallback(*this, Placement::Append, std::move(callback)); }
void TweenSequence::PrependCallback(Callback<void()> callback) { Pool().AddCallback(*this, Placement::Prepend, std::move(callback)); }
void TweenSequence::InsertCallback(float startTime, Callback<void()> callback) {
    Pool().AddCallback(*this, Placement::Insert, std::move(callback), startTime);
}

namespace Tweens {

Tween Make(const Object& owner, std::unique_ptr<TweenAccessor> accessor, const TweenSettings& settings) {
    return Pool().Make(owner, std::move(accessor), settings);
}
TweenSequence Sequence(const Object& owner) { return Pool().MakeSequence(owner); }
void Kill(TweenTag tag, bool complete) { Pool().Kill(tag, complete); }
void Update(TweenUpdate kind, float delta, float unscaledDelta) { Pool().Update(kind, delta, unscaledDelta); }

}  // namespace Tweens

}  // namespace Engine
