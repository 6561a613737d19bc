#include "engine/motion/ClipAnimation.h"

#include <cmath>
#include <limits>

#include "engine/core/Guarded.h"
#include "engine/core/ProcessState.h"
#include "engine/motion/AnimatedProperty.h"
#include "engine/motion/ClipCalls.h"
#include "engine/motion/RunningList.h"
#include "engine/scene/SceneObject.h"

namespace Engine {
namespace {

RunningList<ClipAnimation>& Running() {
    static constinit ProcessState<RunningList<ClipAnimation>> list;
    return *list;
}

}  // namespace

void ClipState::SetTime(float time) {
    _time = time;
    _told = std::nextafter(_time, -std::numeric_limits<double>::infinity());
}
float ClipState::Length() const { return _clip ? _clip->Length() : 0; }
float ClipState::NormalizedTime() const { return Length() > 0 ? Time() / Length() : 0; }

struct ClipAnimation::Moved {
    std::string Object;
    ClipChannel Channel;
    AnimatedProperty Property;
    Vec4 Before;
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

ClipState& ClipAnimation::StateOf(Ref<AnimationClip> clip, std::string_view name) {
    ClipState* state = State(name);
    if (!state) {
        state = _states.emplace_back(std::make_unique<ClipState>()).get();
        state->_name = name;
    }
    state->_clip = clip;
    return *state;
}

void ClipAnimation::AddClip(Ref<AnimationClip> clip, std::string name) { StateOf(clip, name); }

void ClipAnimation::Play(std::string_view name) {
    ClipState* state = name.empty() ? _Clip ? &StateOf(_Clip, _Clip->Name()) : nullptr : State(name);
    if (!state || !state->_clip) return;
    if (!state->_clip->Loops() && state->_told >= state->Length()) state->SetTime(0);
    _playing = state;
    Bind();
    if (IsActiveAndEnabled() && !std::exchange(_isRunning, true)) Running().Join(*this);
}

void ClipAnimation::Bind() {
    _tracks.clear();
    for (const ClipTrack& track : _playing->_clip->Tracks()) {
        const auto isSame = [&](const Moved& moved) { return moved.Object == track.Object && moved.Channel == track.Channel; };
        auto found = std::find_if(_moved.begin(), _moved.end(), isSame);
        if (found == _moved.end()) {
            const AnimatedProperty property(GetTransform(), track.Object, track.Channel);
            found = _moved.insert(found, {track.Object, track.Channel, property, property.Read()});
        }
        _tracks.push_back(static_cast<std::size_t>(found - _moved.begin()));
    }
}

// ---- Running

void ClipAnimation::OnEnable() {
    if (_playing)
        Play(std::string(_playing->_name));
    else if (_PlayAutomatically)
        Play();
}

void ClipAnimation::OnDisable() {
    if (std::exchange(_isRunning, false)) Running().Leave(*this);
}

void ClipAnimation::OnDestroy() {
    for (const Moved& moved : _moved) moved.Property.Write(moved.Before);
}

void ClipAnimation::UpdateAll(float delta) {
    Running().ForEach([&](ClipAnimation& player) { player.Update(delta); });
}

void ClipAnimation::Update(float delta) {
    const Ref<AnimationClip> clip = _playing->_clip;
    if (!clip || _playing->_speed == 0) return;
    const double from = _playing->_told;
    _playing->_time = std::max(_playing->_told, _playing->_time + (from < 0 ? 0 : delta * _playing->_speed));
    _playing->_told = _playing->_time;

    const float time = clip->TimeIn(_playing->_time);
    for (std::size_t i = 0; i < _tracks.size() && i < clip->Tracks().size(); ++i)
        _moved[_tracks[i]].Property.Write(clip->Tracks()[i].At(time));

    _passed.clear();
    ForEachPassed(*clip, from, _playing->_time, [this](std::size_t event) { _passed.push_back(event); });
    if (!clip->Loops() && _playing->_time >= clip->Length()) OnDisable();  // nothing moves any more

    const AnimationClip::EventList events = clip->SharedEvents();
    const Ref<ClipAnimation> alive = this;
    for (std::size_t i = 0; i < _passed.size() && alive; ++i) Guarded([&] { CallEvent(GetSceneObject(), (*events)[_passed[i]]); }, alive);
}

}  // namespace Engine
