#include "engine/motion/ClipAnimation.h"

#include <cmath>
#include <limits>

#include "engine/core/ProcessState.h"
#include "engine/core/TryOrLog.h"
#include "engine/motion/ActiveComponentList.h"
#include "engine/motion/AnimatedProperty.h"
#include "engine/motion/ClipCalls.h"
#include "engine/scene/SceneObject.h"

namespace Engine {
namespace {

ActiveComponentList<ClipAnimation>& Running() {
    static constinit ProcessState<ActiveComponentList<ClipAnimation>> list;
    return *list;
}

}  // namespace

void ClipState::SetTime(float time) {
    _time = time;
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
    ClipState* state = nullptr;
    if (!name.empty())
        state = State(name);
    else if (_Clip)
        state = &FindOrAddState(_Clip, _Clip->Name());
    if (!state || !state->_clip) return;

    const bool hasEnded = !state->_clip->Loops() && state->_playedUntil >= state->Length();
    if (hasEnded) state->SetTime(0);
    _playingState = state;
    BindTracks();
    if (_isRunning || !IsActiveAndEnabled()) return;
    _isRunning = true;
    Running().Add(*this);
}

void ClipAnimation::Stop() {
    if (_isRunning) Running().Remove(*this);
    _isRunning = false;
}

void ClipAnimation::BindTracks() {
    _trackChannels.clear();
    for (const ClipTrack& track : _playingState->_clip->Tracks()) {
        const auto isSame = [&](const AnimatedChannel& channel) {
            return channel.Object == track.Object && channel.Channel == track.Channel;
        };
        auto found = std::find_if(_channels.begin(), _channels.end(), isSame);
        if (found == _channels.end()) {
            const AnimatedProperty property(GetTransform(), track.Object, track.Channel);
            found = _channels.insert(found, {track.Object, track.Channel, property, property.Read()});
        }
        _trackChannels.push_back(static_cast<std::size_t>(found - _channels.begin()));
    }
}

// ---- Playing

void ClipAnimation::OnEnable() {
    if (_playingState)
        Play(std::string(_playingState->_name));
    else if (_PlayAutomatically)
        Play();
}

void ClipAnimation::OnDisable() { Stop(); }

void ClipAnimation::OnDestroy() {
    for (const AnimatedChannel& channel : _channels) channel.Property.Write(channel.InitialValue);
}

void ClipAnimation::UpdateAll(float delta) {
    Running().ForEach([&](ClipAnimation& player) { player.Update(delta); });
}

void ClipAnimation::Update(float delta) {
    ClipState& state = *_playingState;
    const Ref<AnimationClip> clip = state._clip;
    if (!clip || state._speed == 0) return;

    const double from = state._playedUntil;
    const bool isFirstUpdate = from < 0;
    if (!isFirstUpdate) state._time += delta * state._speed;
    state._time = std::max(state._time, from);  // a clip does not play backwards
    state._playedUntil = state._time;

    const float time = clip->WrappedTime(state._time);
    for (std::size_t i = 0; i < _trackChannels.size() && i < clip->Tracks().size(); ++i)
        _channels[_trackChannels[i]].Property.Write(clip->Tracks()[i].Evaluate(time));

    _dueEvents.clear();
    ForEachPassedEvent(*clip, from, state._time, [this](std::size_t event) { _dueEvents.push_back(event); });
    if (!clip->Loops() && state._time >= clip->Length()) Stop();

    const AnimationClip::EventList events = clip->SharedEvents();
    const Ref<ClipAnimation> alive = this;
    for (std::size_t i = 0; i < _dueEvents.size() && alive; ++i)
        TryOrLog([&] { CallEvent(GetSceneObject(), (*events)[_dueEvents[i]]); }, alive);
}

}  // namespace Engine
