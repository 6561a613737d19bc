#pragma once
#include <functional>
#include <span>
#include <string_view>
#include <utility>

#include "framework/sequencing/sequencer/SequenceAction.h"

namespace Orvik::SequenceActions {

// Holds actions in a list and in named tracks, which play at the same time as the list. A track's name may be a path: "Level.Intro" is
// the track "Intro" inside the track "Level". Tracks are created when an action is added to them and removed when they are completed.
class ISequenceContainer {
public:
    using Action = std::shared_ptr<ASequenceAction>;
    enum class Position { Last, AfterPlaying, First };
    virtual ~ISequenceContainer() = default;

    void Append(Action action, std::string_view track = {}) { Insert({&action, 1}, track, Position::Last); }
    void Append(std::span<const Action> actions, std::string_view track = {}) { Insert(actions, track, Position::Last); }
    void Append(Engine::Callback<void()> callback, float delay = 0, std::string_view track = {});
    // Inserts the action after the one that is playing. If afterPlayingAction is false, inserts it before the playing action, which is then
    // not updated until the new one is completed.
    void Prepend(Action action, std::string_view track = {}, bool afterPlayingAction = true) {
        Prepend(std::span<const Action>(&action, 1), track, afterPlayingAction);
    }
    void Prepend(std::span<const Action> actions, std::string_view track = {}, bool afterPlayingAction = true) {
        Insert(actions, track, afterPlayingAction ? Position::AfterPlaying : Position::First);
    }
    void Prepend(Engine::Callback<void()> callback, float delay = 0, bool afterPlayingAction = true, std::string_view track = {});

    bool ContainsTrackSequence(std::string_view track) const { return GetTrackSequence(track) != nullptr; }
    virtual Sequence* GetTrackSequence(std::string_view track) const = 0;  // finds no nested tracks; null if there is no such track

    // Returns the first action with this id, or null. Searches the list, then the tracks, and if recursive also sequences within the list.
    Action GetSequenceAction(int id, bool recursive = true) const;
    Action GetSequenceAction(std::string_view stringID, bool recursive = true) const;
    Action GetSequenceAction(Engine::Ref<Engine::Object> objectID, bool recursive = true) const;

    virtual void Insert(std::span<const Action> actions, std::string_view track, Position position) = 0;
    virtual Action FindAction(const std::function<bool(const ASequenceAction&)>& test, bool recursive) const = 0;
};

// Plays the actions in its list one after the other, or all at once if RunActionsInParallel is set, and its tracks at the same time. It is
// completed when the list and the tracks are empty, and plays again when another action is added. If the update of an action throws, the
// action stays in the list and is updated again in the next frame.
class Sequence : public ASequenceAction, public virtual ISequenceContainer {
public:
    static constexpr char Separator = '.';
    bool RunActionsInParallel = false;

    const std::vector<Action>& Actions() const { return _actions; }
    bool HasActions() const { return !_actions.empty() || !_trackSequences.empty(); }
    bool RemoveAction(const ASequenceAction& action, bool recursive = false);  // without disposing it
    bool RemoveTrack(std::string_view track);
    void CompleteOnlyPlayingSequences();

    Sequence* GetTrackSequence(std::string_view track) const override;
    void Insert(std::span<const Action> actions, std::string_view track, Position position) override;
    Action FindAction(const std::function<bool(const ASequenceAction&)>& test, bool recursive) const override;

    void Update(float parentDeltaTime) override;
    void Play() override;
    void Pause() override;
    void Complete(bool withCallbacks = true) override;
    void Kill(bool complete = false) override;

protected:
    void OnTimeScaleChanged() override;

private:
    using Track = std::pair<std::string, std::shared_ptr<Sequence>>;
    Sequence& GetOrAddTrackSequence(std::string_view name);
    void AttachAction(ASequenceAction& action);
    void DisposeAction(ASequenceAction& action) { RemoveAction(action); }  // called when an action is disposed
    void UpdateInParallel(float deltaTime);
    void UpdateInOrder(float deltaTime);
    void UpdateTracks(float deltaTime);
    template <class Call> void ForEachTrack(Call call);  // the call may add or remove tracks

    std::vector<Action> _actions;
    std::vector<Track> _trackSequences;
    int _currentUpdateIndex = -1;  // index in _actions during UpdateInParallel(), otherwise -1
};

}  // namespace Orvik::SequenceActions
