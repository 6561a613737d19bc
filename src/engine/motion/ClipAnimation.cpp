#include "engine/motion/ClipAnimation.h"

#include <cmath>
#include <limits>

#include "engine/core/Resettable.h"
#include "engine/core/TryOrLog.h"
#include "engine/motion/ActiveComponentList.h"
#include "engine/motion/AnimatedProperty.h"
#include "engine/motion/ClipCalls.h"
#include "engine/scene/SceneObject.h"

namespace Engine {
namespace {

ActiveComponentList<ClipAnimation>& RunningAnimations() {
    static constinit Resettable<ActiveComponentList<ClipAnimation>> list;
    return *list;
}

}  // namespace

void ClipState::SetTime(float time) {
    _time = time;
    // The next update calls the events after _playedUntil. Choose a slightly earlier time, to include events at exactly `time`.
    _playedUntil = std::nextafter(_time, -std::numeric_limits<double>::infinity());
}
float ClipState::Length() const { return _clip ? _clip->Length() : 0; }
float ClipState::NormalizedTime() const { return Length() > 0 ? Time() / Length() : 0; }

struct ClipAnimation::AnimatedChannel {
    std::string Object;
    ClipChannel Channel;
    AnimatedProperty Property;
    Vec4 InitialValue;
};

ClipAnimation::ClipAnimation() = default;
ClipAnimation::~ClipAnimation() = default;

void ClipAnimation::Describe(TypeBuilder<ClipAnimation>& type) {
    type.Base<Component>().Field<&ClipAnimation::_Clip>("_Clip").Field<&ClipAnimation::_PlayAutomatically>("_PlayAutomatically");
}

// ---- Clips

ClipState* ClipAnimation::State(std::string_view name) {
    for (const auto& state : _states)
        if (state->_name == name) return state.get();
    return nullptr;
}

ClipState& ClipAnimation::FindOrAddState(Ref<AnimationClip> clip, std::string_view name) {
    ClipState* state = State(name);
    if (!state) {
        state = _states.emplace_back(std::make_unique<ClipState>()).get();
        state->_name = name;
    }
    state->_clip = clip;
    return *state;
}

void ClipAnimation::AddClip(Ref<AnimationClip> clip, std::string name) { FindOrAddState(clip, name); }

void ClipAnimation::Play(std::string_view name) {
    ClipState* state = FindStateToPlay(name);
    if (!state || !state->_clip) return;

    // Continue a clip that was stopped, but start a finished clip again.
    const bool hasEnded = !state->_clip->Loops() && state->_playedUntil >= state->Length();
    if (hasEnded) state->SetTime(0);
    _playingState = state;
    BindTracks();

    // If the component is disabled, OnEnable() will play the clip.
    if (_isRunning || !IsActiveAndEnabled()) return;
    _isRunning = true;
    RunningAnimations().Add(*this);
}

// Returns the clip with this name or, if the name is empty, the default clip. Returns null if there is no such clip.
ClipState* ClipAnimation::FindStateToPlay(std::string_view name) {
    if (!name.empty()) return State(name);
    return _Clip ? &FindOrAddState(_Clip, _Clip->Name()) : nullptr;
}

void ClipAnimation::Stop() {
    if (_isRunning) RunningAnimations().Remove(*this);
    _isRunning = false;
}

void ClipAnimation::BindTracks() {
    _trackChannels.clear();
    for (const ClipTrack& track : _playingState->_clip->Tracks()) _trackChannels.push_back(FindOrAddChannel(track));
}

std::size_t ClipAnimation::FindOrAddChannel(const ClipTrack& track) {
    for (std::size_t i = 0; i < _channels.size(); ++i)
        if (_channels[i].Object == track.Object && _channels[i].Channel == track.Channel) return i;
    const AnimatedProperty property(GetTransform(), track.Object, track.Channel);
    _channels.push_back({track.Object, track.Channel, property, property.Read()});
    return _channels.size() - 1;
}

// ---- Playing

void ClipAnimation::OnEnable() {
    if (_playingState)
        Play(_playingState->_name);
    else if (_PlayAutomatically)
        Play();
}

void ClipAnimation::OnDisable() { Stop(); }

void ClipAnimation::OnDestroy() {
    for (const AnimatedChannel& channel : _channels) channel.Property.Write(channel.InitialValue);
}

void ClipAnimation::UpdateAll(float delta) {
    RunningAnimations().ForEach([&](ClipAnimation& animation) { animation.Update(delta); });
}

// Moves the time forwards. When a clip starts, its first update stays at time 0, so that the first pose is shown.
void ClipState::Advance(float delta) {
    const bool isFirstUpdate = _playedUntil < 0;
    if (!isFirstUpdate) _time += delta * _speed;
    _time = std::max(_time, _playedUntil);  // with a negative speed, the clip stands still
    _playedUntil = _time;
}

void ClipAnimation::ApplyPose(const AnimationClip& clip, float time) {
    const std::vector<ClipTrack>& tracks = clip.Tracks();
    const std::size_t trackCount = std::min(tracks.size(), _trackChannels.size());
    for (std::size_t i = 0; i < trackCount; ++i) _channels[_trackChannels[i]].Property.Write(tracks[i].Evaluate(time));
}

void ClipAnimation::Update(float delta) {
    ClipState& state = *_playingState;
    const Ref<AnimationClip> clip = state._clip;
    if (!clip || state._speed == 0) return;

    const double previousTime = state._playedUntil;
    state.Advance(delta);
    ApplyPose(*clip, clip->WrappedTime(state._time));

    _dueEvents.clear();
    ForEachPassedEvent(*clip, previousTime, state._time, [this](std::size_t eventIndex) { _dueEvents.push_back(eventIndex); });

    // Call the events last, after Stop(): an event may destroy this component or play another clip, which must not be stopped.
    const bool hasEnded = !clip->Loops() && state._time >= clip->Length();
    if (hasEnded) Stop();
    CallDueEvents(*clip);
}

// An event may replace the events of the clip, so `events` keeps the old list alive. If an event destroys this component, the remaining
// events are skipped.
void ClipAnimation::CallDueEvents(const AnimationClip& clip) {
    const AnimationClip::EventList events = clip.SharedEvents();
    const Ref<ClipAnimation> self = this;
    for (std::size_t i = 0; i < _dueEvents.size() && self; ++i)
        TryOrLog([&] { CallEvent(GetSceneObject(), (*events)[_dueEvents[i]]); }, self);
}

}  // namespace Engine
