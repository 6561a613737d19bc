#pragma once
#include "engine/core/Error.h"
#include "engine/core/Routine.h"
#include "engine/core/Value.h"
#include "engine/scene/Component.h"
#include "framework/core/AGame.h"
#include "framework/core/LoadingRoutine.h"
#include "framework/sequencing/sequencer/Sequence.h"

namespace Orvik::SequenceActions {

// The service that plays actions one after the other; for example, to prevent pop-ups from overlapping. Each named track is a separate
// queue, and all queues play at the same time:
//
//     auto* sequencer = AGame::Service<ISequencer>();
//     sequencer->Append(std::make_shared<TweenSequenceAction>(flight, 0.2f), "PopUps");  // plays after earlier actions in this track
//     sequencer->AddSingleImmediate(_barAction);                                         // does not wait for other actions
class ISequencer : public virtual ISequenceContainer {
public:
    virtual bool IsPlaying() const = 0;  // also returns true if actions are waiting to be played; ignores immediate actions
    virtual bool IsPaused() const = 0;
    virtual bool IsCompleted() const = 0;
    virtual float TimeScale() const = 0;
    virtual void SetTimeScale(float scale) = 0;
    virtual void AddSingleImmediate(ActionPtr sequenceAction) = 0;
    virtual void RemoveSingleImmediate(const ActionPtr& sequenceAction) = 0;
    virtual void Pause(bool pause) = 0;  // also pauses or resumes the immediate actions
    virtual void Dispose() = 0;
};

class Sequencer : public Engine::RefTarget,
                  public virtual Engine::AnyObject,
                  public virtual ISequencer,
                  public virtual Core::IUpdateHandler {
public:
    Sequence& MainSequence() const { return *_mainSequence; }

    Sequence* GetTrackSequence(std::string_view track) const override { return _mainSequence->GetTrackSequence(track); }
    void Insert(std::span<const ActionPtr> actions, std::string_view track, Position position) override {
        _mainSequence->Insert(actions, track, position);
    }
    ActionPtr FindAction(const std::function<bool(const ASequenceAction&)>& test, bool recursive) const override {
        return _mainSequence->FindAction(test, recursive);
    }
    bool IsPlaying() const override { return _mainSequence->IsPlaying() || _mainSequence->HasActions(); }
    bool IsPaused() const override { return _mainSequence->IsPaused(); }
    bool IsCompleted() const override { return _mainSequence->IsCompleted(); }
    float TimeScale() const override { return _mainSequence->LocalTimeScale(); }
    void SetTimeScale(float scale) override { _mainSequence->SetLocalTimeScale(scale); }
    void AddSingleImmediate(ActionPtr sequenceAction) override { _immediateActions.push_back(std::move(sequenceAction)); }
    void RemoveSingleImmediate(const ActionPtr& sequenceAction) override;
    void Pause(bool pause) override;
    void Dispose() override { _mainSequence->Dispose(); }
    void OnUpdate() override;

private:
    void UpdateImmediateActions(float deltaTime);
    void RemoveAndDispose(const ActionPtr& immediateAction);

    std::shared_ptr<Sequence> _mainSequence = std::make_shared<Sequence>();
    std::vector<ActionPtr> _immediateActions;
};

// Lets a coroutine wait until all actions of a track are completed, or all queued actions if no track is given.
template <class T> class WaitForSequenceEndOf final : public Engine::WaitObject {
public:
    explicit WaitForSequenceEndOf(std::string track = {}) : _track(std::move(track)), _sequencer(Core::AGame::Service<T>()) {
        if (!_sequencer) throw Engine::Error("ISequencer not available in Services");
    }
    bool KeepWaiting() override {
        if (!_sequencer) return false;
        if (_track.empty()) return !_sequencer->IsCompleted();
        const Sequence* track = _sequencer->GetTrackSequence(_track);
        return track && !track->IsCompleted();
    }

private:
    std::string _track;
    Engine::Ref<T> _sequencer;
};
using WaitForSequenceEnd = WaitForSequenceEndOf<ISequencer>;

// Registers the ISequencer service unless it is already registered, and destroys itself.
class RegisterISequencer : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<RegisterISequencer>& type);

protected:
    void OnStart() override;
};
// Registers the ISequencer service while the game is loading, unless it is already registered, and destroys its scene object.
class SequencerInitializer : public Engine::Component, public virtual Core::IHasLoadingRoutine {
public:
    static void Describe(Engine::TypeBuilder<SequencerInitializer>& type);
    Engine::Routine LoadingRoutine() override;
    float GetLoadingProgress() const override { return 1; }
};

}  // namespace Orvik::SequenceActions
