#pragma once
#include <functional>
#include <span>
#include <string_view>
#include <utility>

#include "framework/sequencing/sequencer/SequenceAction.h"

namespace Orvik::SequenceActions {

// Takes actions: into its own list, or into a named track, which plays beside the list and the other tracks. A track's name may be a
// path ("Level.Intro"): each part names one inside the one before. Tracks are made when needed and go when they are done.
class ISequenceContainer {
public:
    using Action = std::shared_ptr<ASequenceAction>;
    enum class Place { Last, BehindPlaying, First };
    virtual ~ISequenceContainer() = default;

    void Append(Action action, std::string_view track = {}) { Put({&action, 1}, track, Place::Last); }
    void Append(std::span<const Action> actions, std::string_view track = {}) { Put(actions, track, Place::Last); }
    void Append(Engine::Callback<void()> callback, float delay = 0, std::string_view track = {});
    // Behind the action that plays, or before it: then that one is not updated until the new one is completed.
    void Prepend(Action action, std::string_view track = {}, bool afterPlayingAction = true) {
        Prepend(std::span<const Action>(&action, 1), track, afterPlayingAction);
    }
    void Prepend(std::span<const Action> actions, std::string_view track = {}, bool afterPlayingAction = true) {
        Put(actions, track, afterPlayingAction ? Place::BehindPlaying : Place::First);
    }
    void Prepend(Engine::Callback<void()> callback, float delay = 0, bool afterPlayingAction = true, std::string_view track = {});

    bool ContainsTrackSequence(std::string_view track) const { return GetTrackSequence(track) != nullptr; }
    virtual Sequence* GetTrackSequence(std::string_view track) const = 0;  // of its own tracks, by one name; none once it is done

    // The first action with that id in the list, then in the tracks. Recursive: also in sequences that stand in the list.
    Action GetSequenceAction(int id, bool recursive = true) const;
    Action GetSequenceAction(std::string_view stringID, bool recursive = true) const;
    Action GetSequenceAction(Engine::Ref<Engine::Object> objectID, bool recursive = true) const;

    virtual void Put(std::span<const Action> actions, std::string_view track, Place place) = 0;
    virtual Action FindAction(const std::function<bool(const ASequenceAction&)>& test, bool recursive) const = 0;
};

// Plays its list one after the other, or all together, and its tracks beside it. It is completed when both are empty; whatever is added
// then makes it play again. An action that throws stays where it is and is updated again in the next frame.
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
    void Put(std::span<const Action> actions, std::string_view track, Place place) override;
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
    void Adopt(ASequenceAction& action);
    void DisposeAction(ASequenceAction& action) { RemoveAction(action); }
    void UpdateTogether(float deltaTime);
    void UpdateOneAfterTheOther(float deltaTime);
    void UpdateTracks(float deltaTime);
    template <class Call> void ForEachTrack(Call call);

    std::vector<Action> _actions;
    std::vector<Track> _trackSequences;
    int _currentUpdateIndex = -1;  // while all are updated together
};

}  // namespace Orvik::SequenceActions
