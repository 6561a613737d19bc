#pragma once
#include <functional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "framework/sequencing/sequencer/SequenceAction.h"

namespace Orvik::SequenceActions {

// Stores actions, which usually play one after the other. Actions without a track are in a list; the others are in named tracks, which play
// at the same time as the list. When you add an action, the name of the track may be a path: "Level.Intro" is the track "Intro" inside the
// track "Level". A track is created when an action is added to it, and removed when it is completed.
class ISequenceContainer {
public:
    using ActionPtr = std::shared_ptr<ASequenceAction>;
    enum class Position { Last, AfterPlaying, First };
    virtual ~ISequenceContainer() = default;

    void Append(ActionPtr action, std::string_view track = {}) { Insert({&action, 1}, track, Position::Last); }
    void Append(std::span<const ActionPtr> actions, std::string_view track = {}) { Insert(actions, track, Position::Last); }
    void Append(Engine::Callback<void()> callback, float delay = 0, std::string_view track = {});
    // Inserts the action after the one that is playing, but before all waiting actions. If afterPlayingAction is false, inserts the action
    // before all others, even if one of them is playing.
    void Prepend(ActionPtr action, std::string_view track = {}, bool afterPlayingAction = true) {
        Prepend(std::span<const ActionPtr>(&action, 1), track, afterPlayingAction);
    }
    void Prepend(std::span<const ActionPtr> actions, std::string_view track = {}, bool afterPlayingAction = true) {
        Insert(actions, track, afterPlayingAction ? Position::AfterPlaying : Position::First);
    }
    void Prepend(Engine::Callback<void()> callback, float delay = 0, bool afterPlayingAction = true, std::string_view track = {});

    bool ContainsTrackSequence(std::string_view track) const { return GetTrackSequence(track) != nullptr; }
    // Returns null if there is no track with this name. Does not search nested tracks.
    virtual Sequence* GetTrackSequence(std::string_view track) const = 0;

    // Returns the first action with the given id, or null. Searches the list, then the tracks. If recursive is true, also searches the
    // sequences that are actions of the list.
    ActionPtr GetSequenceAction(int id, bool recursive = true) const;
    ActionPtr GetSequenceAction(std::string_view stringID, bool recursive = true) const;
    ActionPtr GetSequenceAction(Engine::Ref<Engine::Object> objectID, bool recursive = true) const;

    virtual void Insert(std::span<const ActionPtr> actions, std::string_view trackPath, Position position) = 0;
    virtual ActionPtr FindAction(const std::function<bool(const ASequenceAction&)>& predicate, bool recursive) const = 0;
};

// Plays the actions of its list one after the other, or in parallel if RunActionsInParallel is true. Its tracks always play in parallel to
// the list. The sequence is completed when the list and all tracks are empty.
class Sequence : public ASequenceAction, public virtual ISequenceContainer {
public:
    static constexpr char Separator = '.';
    bool RunActionsInParallel = false;

    const std::vector<ActionPtr>& Actions() const { return _actions; }
    bool HasActions() const { return !_actions.empty() || !_trackSequences.empty(); }
    bool RemoveAction(const ASequenceAction& action, bool recursive = false);  // does not dispose the action; returns false if not found
    bool RemoveTrack(std::string_view track);
    void CompleteOnlyPlayingSequences();  // completes the playing actions and tracks, but not the actions that wait in the list

    Sequence* GetTrackSequence(std::string_view track) const override;
    void Insert(std::span<const ActionPtr> actions, std::string_view trackPath, Position position) override;
    ActionPtr FindAction(const std::function<bool(const ASequenceAction&)>& predicate, bool recursive) const override;

    void Update(float parentDeltaTime) override;
    void Play() override;
    void Pause() override;
    void Complete(bool withCallbacks = true) override;
    void Kill(bool complete = false) override;

protected:
    void OnTimeScaleChanged() override;

private:
    struct Track {
        std::string Name;
        std::shared_ptr<SequenceActions::Sequence> Sequence;
    };
    void InsertIntoTrack(std::span<const ActionPtr> actions, std::string_view trackPath, Position position);
    std::ptrdiff_t GetInsertIndex(Position position) const;
    Track& GetOrAddTrack(std::string_view name);  // the sequence of a new track is null
    Sequence& GetOrAddTrackSequence(std::string_view name);
    void AttachAction(ASequenceAction& action);
    void RemoveActionAt(std::size_t index);
    void DisposeAction(ASequenceAction& action) { RemoveAction(action); }  // called when an action is disposed
    void CompletePlayingActions();
    void UpdateInParallel(float deltaTime);
    void UpdateInOrder(float deltaTime);
    void UpdateTracks(float deltaTime);
    void RemoveCompletedTracks();
    template <class Function> void ForEachTrack(Function function);  // the function may add or remove tracks

    std::vector<ActionPtr> _actions;
    std::vector<Track> _trackSequences;
    int _currentUpdateIndex = -1;  // index of the action that UpdateInParallel() is updating, otherwise -1
};

}  // namespace Orvik::SequenceActions
