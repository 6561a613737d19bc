#include "engine/motion/AnimatorBody.h"

#include <cmath>

#include "engine/core/Guarded.h"
#include "engine/core/Log.h"
#include "engine/motion/Animator.h"
#include "engine/motion/ClipCalls.h"
#include "engine/scene/SceneObject.h"

namespace Engine {
namespace {

// Rotations turn on the shorter side; a is changed in place.
void Mix(Vec4& a, Vec4 b, float k, bool isRotation) {
    if (!isRotation) {
        a += (b - a) * k;
        return;
    }
    if (glm::dot(a, b) < 0) b = -b;
    a += (b - a) * k;
    a *= 1 / std::sqrt(glm::dot(a, a));
}

}  // namespace

AnimatorBody::AnimatorBody(Animator& animator, Ref<AnimatorController> controller) : _animator(animator), _controller(controller) {
    for (const AnimatorController::Parameter& parameter : controller->Parameters()) _parameters.push_back(parameter.Start);
    for (const AnimatorController::Slot& slot : controller->Slots()) {
        _properties.emplace_back(animator.GetTransform(), slot.Object, slot.Channel);
        _rest.push_back(_properties.back().Read());
    }
    _result = _rest;
    _taken.reserve(controller->Layers().size());
    _notes.reserve(16);
    for (const AnimatorLayer& layer : controller->Layers()) _layers.emplace_back().Weight = layer._Weight;
    StartLayers();
    Remember(animator.GetTransform());
}

void AnimatorBody::Remember(Transform& transform) {
    for (int i = 0; i < transform.ChildCount(); ++i) {
        Transform& child = transform.Child(i);
        _places.push_back({&child, &transform, child.LocalPosition(), child.LocalRotation(), child.LocalScale()});
        Remember(child);
    }
}

void AnimatorBody::StartLayers() {
    for (std::size_t i = 0; i < _layers.size(); ++i) {
        Layer& layer = _layers[i];
        layer.State = 0;
        layer.Left = -1;
        layer.IsEntering = true;
        layer.Time = layer.Faded = layer.Fade = 0;
        layer.Now.Values.assign(_rest.size(), Vec4(0));
        layer.Now.Covers.assign(_rest.size(), 0);
        layer.Frozen = layer.Now;
    }
}

// ---- What the game sets

void AnimatorBody::Warn(std::string_view what, int id) {
    if (std::find(_unknown.begin(), _unknown.end(), id) != _unknown.end()) return;
    _unknown.push_back(id);
    Log::Warning("The animator has no " + std::string(what), &_animator);
}

void AnimatorBody::SetParameter(int id, float value) {
    const int index = _controller->FindParameter(id);
    if (index >= 0)
        _parameters[index] = value;
    else
        Warn("parameter with the number " + std::to_string(id), id);
}

int AnimatorBody::FindLayer(std::string_view name) {
    for (std::size_t i = 0; i < _layers.size(); ++i)
        if (Authored(static_cast<int>(i))._Name == name) return static_cast<int>(i);
    Warn("layer '" + std::string(name) + "'", Animator::Hash(name));
    return -1;
}

float AnimatorBody::Weight(int layer) { return layer >= 0 && layer < static_cast<int>(_layers.size()) ? _layers[layer].Weight : 0; }

void AnimatorBody::SetWeight(int layer, float weight) {
    if (layer >= 0 && layer < static_cast<int>(_layers.size()))
        _layers[layer].Weight = weight;
    else
        Warn("layer " + std::to_string(layer), layer);
}

void AnimatorBody::Play(std::string_view name) {
    for (std::size_t i = 0; i < _layers.size(); ++i) {
        const std::vector<AnimatorState>& states = Authored(static_cast<int>(i))._States;
        const auto found = std::find_if(states.begin(), states.end(), [&](const AnimatorState& state) { return state._Name == name; });
        if (found == states.end()) continue;
        Layer& layer = _layers[i];
        if (!layer.IsEntering) layer.Left = layer.State;
        layer.State = static_cast<int>(found - states.begin());
        layer.IsEntering = true;
        layer.Time = layer.Faded = layer.Fade = 0;
        return;
    }
    Warn("state '" + std::string(name) + "'", Animator::Hash(name));
}

// ---- One update

void AnimatorBody::Update(float delta) {
    const bool isFirst = !std::exchange(_isMachineEntered, true);
    for (int i = 0; i < static_cast<int>(_layers.size()); ++i) {
        if (isFirst) _notes.push_back({Call::MachineEntered, i, 0, nullptr, 0});
        Advance(i, delta);
    }
    for (int trigger : _taken) _parameters[trigger] = 0;
    _taken.clear();
    WritePose();
}

void AnimatorBody::Advance(int index, float delta) {
    Layer& layer = _layers[index];
    if (layer.Left >= 0) _notes.push_back({Call::StateLeft, index, std::exchange(layer.Left, -1), nullptr, 0});
    if (std::exchange(layer.IsEntering, false)) {
        _notes.push_back({Call::StateEntered, index, layer.State, nullptr, 0});
        NoteEvents(index, -1, 0);
    } else {
        const double from = layer.Time;
        const int pace = Authored(index)._States[layer.State].Pace;
        layer.Time += pace < 0 ? delta : delta * _parameters[pace];
        layer.Faded += delta;
        NoteEvents(index, from, layer.Time);
    }
    TakeTransition(index);
}

void AnimatorBody::TakeTransition(int index) {
    Layer& layer = _layers[index];
    const AnimatorLayer& authored = Authored(index);
    for (const AnimatorTransition& transition : authored._Transitions) {
        if (!Holds(transition, layer, authored._States[layer.State])) continue;
        if (transition.Trigger >= 0) _taken.push_back(transition.Trigger);
        _notes.push_back({Call::StateLeft, index, layer.State, nullptr, 0});
        _notes.push_back({Call::StateEntered, index, transition.To, nullptr, 0});
        layer.Frozen = layer.Now;  // same lengths: nothing is allocated
        layer.State = transition.To;
        layer.Time = layer.Faded = 0;
        layer.Fade = transition._Fade;
        NoteEvents(index, -1, 0);
        return;
    }
}

bool AnimatorBody::Holds(const AnimatorTransition& transition, const Layer& layer, const AnimatorState& state) const {
    if (transition.To < 0) return false;
    if (transition.From >= 0 ? transition.From != layer.State : transition.To == layer.State && transition.Trigger < 0) return false;
    if (transition._AtEnd && !(state.Ends && layer.Time >= state.Length)) return false;
    if (transition.Trigger >= 0 && _parameters[transition.Trigger] == 0) return false;
    for (const AnimatorCondition& condition : transition._When) {
        const float value = _parameters[condition.Parameter];
        if (condition._Above && !(value > *condition._Above)) return false;
        if (condition._Below && !(value < *condition._Below)) return false;
    }
    return true;
}

// ---- Events, in (from, to]; from below 0: the very beginning too

void AnimatorBody::NoteEvents(int index, double from, double to) {
    const AnimatorState& state = Authored(index)._States[_layers[index].State];
    WeighClips(state);
    for (std::size_t i = 0; i < state._Clips.size(); ++i)
        if (_weights[i] > 0) NoteEvents(*state._Clips[i]._Clip, from, to);
}

void AnimatorBody::NoteEvents(const AnimationClip& clip, double from, double to) {
    ForEachPassed(clip, from, to, [&](std::size_t event) { _notes.push_back({Call::Event, 0, 0, clip.SharedEvents(), event}); });
}

// ---- Calls; they may destroy, disable or replay the animator

void AnimatorBody::CallNoted() {
    const Ref<Animator> alive = &_animator;
    for (std::size_t i = 0; i < _notes.size() && alive && alive->IsActiveAndEnabled(); ++i) {
        const Note note = _notes[i];
        Guarded([&] { Run(note); }, alive);
    }
    _notes.clear();
}

void AnimatorBody::Run(const Note& note) {
    if (note.Kind == Call::Event) return CallEvent(_animator.GetSceneObject(), (*note.Events)[note.Event]);
    const std::vector<AnimatorState>& states = Authored(note.Layer)._States;
    if (note.Kind == Call::MachineEntered) {
        for (const AnimatorState& state : states)
            for (const auto& behaviour : state._Behaviours) behaviour->OnMachineEntered(_animator);
    } else {
        for (const auto& behaviour : states[note.State]._Behaviours)
            note.Kind == Call::StateEntered ? behaviour->OnStateEntered(_animator) : behaviour->OnStateLeft(_animator);
    }
}

void AnimatorBody::LeaveMachine() {
    if (!std::exchange(_isMachineEntered, false)) return;
    _notes.clear();
    StartLayers();
    for (const AnimatorLayer& layer : _controller->Layers())
        for (const AnimatorState& state : layer._States)
            for (const auto& behaviour : state._Behaviours) behaviour->OnMachineLeft(_animator);
}

// ---- The pose

void AnimatorBody::WeighClips(const AnimatorState& state) {
    _weights.resize(std::max(_weights.size(), state._Clips.size()));
    float sum = 0;
    int free = 0;
    for (std::size_t i = 0; i < state._Clips.size(); ++i) {
        const StateClip& clip = state._Clips[i];
        _weights[i] = clip.Parameter < 0 ? 0 : std::clamp(_parameters[clip.Parameter] / clip._To, 0.f, 1.f);
        sum += _weights[i];
        free += clip.Parameter < 0;
    }
    for (std::size_t i = 0; i < state._Clips.size(); ++i) {
        if (state._Clips[i].Parameter < 0)
            _weights[i] = std::max(1 - sum, 0.f) / static_cast<float>(free);
        else if (sum > 1)
            _weights[i] /= sum;
    }
}

void AnimatorBody::Sample(int index) {
    Layer& layer = _layers[index];
    std::fill(layer.Now.Covers.begin(), layer.Now.Covers.end(), 0.f);
    if (layer.Weight <= 0) return;
    const AnimatorState& state = Authored(index)._States[layer.State];
    WeighClips(state);
    for (std::size_t i = 0; i < state._Clips.size(); ++i)
        if (_weights[i] > 0) AddClip(layer.Now, state._Clips[i], layer.Time, _weights[i]);
    if (layer.Faded < layer.Fade) FadeIn(layer);
}

void AnimatorBody::AddClip(Pose& pose, const StateClip& clip, double played, float weight) {
    const float time = clip._Clip->TimeIn(played);
    const std::vector<ClipTrack>& tracks = clip._Clip->Tracks();
    for (std::size_t i = 0; i < clip.Slots.size() && i < tracks.size(); ++i) {
        const std::size_t slot = clip.Slots[i];
        float& cover = pose.Covers[slot];
        const Vec4 value = tracks[i].At(time);
        if (cover == 0)
            pose.Values[slot] = value;
        else
            Mix(pose.Values[slot], value, weight / (cover + weight), IsRotation(slot));
        cover += weight;
    }
}

void AnimatorBody::FadeIn(Layer& layer) {
    const float k = layer.Faded / layer.Fade;
    for (std::size_t slot = 0; slot < _rest.size(); ++slot) {
        const float before = layer.Frozen.Covers[slot] * (1 - k), now = layer.Now.Covers[slot] * k;
        if (before > 0) {
            Vec4 value = layer.Frozen.Values[slot];
            if (now > 0) Mix(value, layer.Now.Values[slot], now / (before + now), IsRotation(slot));
            layer.Now.Values[slot] = value;
        }
        layer.Now.Covers[slot] = before + now;
    }
}

// What a layer leaves open comes from below, at last from the rest pose.
void AnimatorBody::WritePose() {
    _result = _rest;
    for (int i = 0; i < static_cast<int>(_layers.size()); ++i) {
        Sample(i);
        const Layer& layer = _layers[i];
        for (std::size_t slot = 0; slot < _result.size(); ++slot) {
            const float weight = std::min(layer.Weight, 1.f) * std::min(layer.Now.Covers[slot], 1.f);
            if (weight > 0.9999f)
                _result[slot] = layer.Now.Values[slot];
            else if (weight > 0)
                Mix(_result[slot], layer.Now.Values[slot], weight, IsRotation(slot));
        }
    }
    for (std::size_t slot = 0; slot < _result.size(); ++slot) _properties[slot].Write(_result[slot]);
}

void AnimatorBody::Reset() {
    for (std::size_t i = 0; i < _parameters.size(); ++i) _parameters[i] = _controller->Parameters()[i].Start;
    for (std::size_t i = 0; i < _layers.size(); ++i) _layers[i].Weight = Authored(static_cast<int>(i))._Weight;
    _notes.clear();
    _taken.clear();
    _isMachineEntered = false;
    StartLayers();
    for (const Place& place : _places) {
        if (!place.Target || place.Target->Parent() != place.Parent.Get()) continue;
        place.Target->SetLocalPosition(place.Position);
        place.Target->SetLocalRotation(place.Rotation);
        place.Target->SetLocalScale(place.Scale);
    }
    WritePose();
}

}  // namespace Engine
