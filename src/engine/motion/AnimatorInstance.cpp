#include "engine/motion/AnimatorInstance.h"

#include <cmath>

#include "engine/core/Log.h"
#include "engine/core/TryOrLog.h"
#include "engine/motion/Animator.h"
#include "engine/motion/ClipCalls.h"
#include "engine/scene/SceneObject.h"

namespace Engine {
namespace {

// Moves `value` towards `target` by `weight`. Rotations are quaternions and turn the shorter way.
void Blend(Vec4& value, Vec4 target, float weight, bool isRotation) {
    if (!isRotation) {
        value += (target - value) * weight;
        return;
    }
    if (glm::dot(value, target) < 0) target = -target;
    value += (target - value) * weight;
    value *= 1 / std::sqrt(glm::dot(value, value));
}

}  // namespace

AnimatorInstance::AnimatorInstance(Animator& animator, Ref<AnimatorController> controller) : _animator(animator), _controller(controller) {
    for (const AnimatorController::Parameter& parameter : controller->Parameters()) _parameters.push_back(parameter.InitialValue);
    for (const AnimatorController::Slot& slot : controller->Slots()) {
        _properties.emplace_back(animator.GetTransform(), slot.Object, slot.Channel);
        _restPose.push_back(_properties.back().Read());
    }
    _finalPose = _restPose;
    _usedTriggers.reserve(controller->Layers().size());
    _queuedCalls.reserve(16);
    for (const AnimatorLayer& layer : controller->Layers()) _layers.emplace_back().Weight = layer._Weight;
    ResetLayers();
    StoreInitialTransforms(animator.GetTransform());
}

void AnimatorInstance::StoreInitialTransforms(Transform& parent) {
    for (Transform& child : parent.Children()) {
        _initialTransforms.push_back({&child, &parent, child.LocalPosition(), child.LocalRotation(), child.LocalScale()});
        StoreInitialTransforms(child);
    }
}

void AnimatorInstance::ResetLayers() {
    for (std::size_t i = 0; i < _layers.size(); ++i) {
        Layer& layer = _layers[i];
        layer.State = 0;
        layer.ExitedState = -1;
        layer.IsEntering = true;
        layer.Time = layer.FadeElapsed = layer.FadeDuration = 0;
        layer.Current.Values.assign(_restPose.size(), Vec4(0));
        layer.Current.Weights.assign(_restPose.size(), 0);
        layer.FadeStart = layer.Current;
    }
}

// ---- Parameters, layers and states

void AnimatorInstance::WarnOnce(std::string_view missing, int id) {
    if (std::find(_warnedIds.begin(), _warnedIds.end(), id) != _warnedIds.end()) return;
    _warnedIds.push_back(id);
    Log::Warning("The animator has no " + std::string(missing), &_animator);
}

void AnimatorInstance::SetParameter(int id, float value) {
    const int index = _controller->FindParameter(id);
    if (index >= 0)
        _parameters[index] = value;
    else
        WarnOnce("parameter with the number " + std::to_string(id), id);
}

int AnimatorInstance::FindLayer(std::string_view name) {
    for (std::size_t i = 0; i < _layers.size(); ++i)
        if (LayerDefinition(static_cast<int>(i))._Name == name) return static_cast<int>(i);
    WarnOnce("layer '" + std::string(name) + "'", Animator::Hash(name));
    return -1;
}

float AnimatorInstance::Weight(int layer) { return layer >= 0 && layer < static_cast<int>(_layers.size()) ? _layers[layer].Weight : 0; }

void AnimatorInstance::SetWeight(int layer, float weight) {
    if (layer >= 0 && layer < static_cast<int>(_layers.size()))
        _layers[layer].Weight = weight;
    else
        WarnOnce("layer " + std::to_string(layer), layer);
}

void AnimatorInstance::Play(std::string_view name) {
    for (std::size_t i = 0; i < _layers.size(); ++i) {
        const std::vector<AnimatorState>& states = LayerDefinition(static_cast<int>(i))._States;
        const auto found = std::find_if(states.begin(), states.end(), [&](const AnimatorState& state) { return state._Name == name; });
        if (found == states.end()) continue;
        Layer& layer = _layers[i];
        if (!layer.IsEntering) layer.ExitedState = layer.State;
        layer.State = static_cast<int>(found - states.begin());
        layer.IsEntering = true;
        layer.Time = layer.FadeElapsed = layer.FadeDuration = 0;
        return;
    }
    WarnOnce("state '" + std::string(name) + "'", Animator::Hash(name));
}

// ---- Update

void AnimatorInstance::Update(float delta) {
    const bool isEnteringMachine = !_isMachineEntered;
    _isMachineEntered = true;
    for (int i = 0; i < static_cast<int>(_layers.size()); ++i) {
        if (isEnteringMachine) _queuedCalls.push_back({.Kind = CallKind::MachineEntered, .Layer = i});
        AdvanceLayer(i, delta);
    }
    for (int trigger : _usedTriggers) _parameters[trigger] = 0;
    _usedTriggers.clear();
    WritePose();
}

void AnimatorInstance::AdvanceLayer(int index, float delta) {
    Layer& layer = _layers[index];
    if (layer.ExitedState >= 0) {
        _queuedCalls.push_back({.Kind = CallKind::StateLeft, .Layer = index, .State = layer.ExitedState});
        layer.ExitedState = -1;
    }
    if (layer.IsEntering) {
        layer.IsEntering = false;
        _queuedCalls.push_back({.Kind = CallKind::StateEntered, .Layer = index, .State = layer.State});
        QueueEvents(index, -1, 0);
    } else {
        const double from = layer.Time;
        const int pace = LayerDefinition(index)._States[layer.State].SpeedParameterIndex;
        layer.Time += pace < 0 ? delta : delta * _parameters[pace];
        layer.FadeElapsed += delta;
        QueueEvents(index, from, layer.Time);
    }
    TryTransitions(index);
}

void AnimatorInstance::TryTransitions(int index) {
    Layer& layer = _layers[index];
    const AnimatorLayer& authored = LayerDefinition(index);
    for (const AnimatorTransition& transition : authored._Transitions) {
        if (!CanTake(transition, layer, authored._States[layer.State])) continue;
        if (transition.TriggerIndex >= 0) _usedTriggers.push_back(transition.TriggerIndex);
        _queuedCalls.push_back({.Kind = CallKind::StateLeft, .Layer = index, .State = layer.State});
        _queuedCalls.push_back({.Kind = CallKind::StateEntered, .Layer = index, .State = transition.ToIndex});
        layer.FadeStart = layer.Current;  // copies into vectors of the same size, so nothing is allocated
        layer.State = transition.ToIndex;
        layer.Time = layer.FadeElapsed = 0;
        layer.FadeDuration = transition._Fade;
        QueueEvents(index, -1, 0);
        return;
    }
}

bool AnimatorInstance::CanTake(const AnimatorTransition& transition, const Layer& layer, const AnimatorState& state) const {
    if (transition.ToIndex < 0) return false;
    const bool isFromAnyState = transition.FromIndex < 0;
    if (!isFromAnyState && transition.FromIndex != layer.State) return false;
    if (isFromAnyState && transition.ToIndex == layer.State && transition.TriggerIndex < 0) return false;
    if (transition._AtEnd && !(state.CanEnd && layer.Time >= state.Length)) return false;
    if (transition.TriggerIndex >= 0 && _parameters[transition.TriggerIndex] == 0) return false;
    for (const AnimatorCondition& condition : transition._When) {
        const float value = _parameters[condition.ParameterIndex];
        if (condition._Above && !(value > *condition._Above)) return false;
        if (condition._Below && !(value < *condition._Below)) return false;
    }
    return true;
}

// Queues the events in (from, to]; a negative `from` includes those at 0.
void AnimatorInstance::QueueEvents(int index, double from, double to) {
    const AnimatorState& state = LayerDefinition(index)._States[_layers[index].State];
    ComputeClipWeights(state);
    for (std::size_t i = 0; i < state._Clips.size(); ++i)
        if (_clipWeights[i] > 0) QueueEvents(*state._Clips[i]._Clip, from, to);
}

void AnimatorInstance::QueueEvents(const AnimationClip& clip, double from, double to) {
    ForEachPassedEvent(clip, from, to, [&](std::size_t event) {
        _queuedCalls.push_back({.Kind = CallKind::Event, .Events = clip.SharedEvents(), .Event = event});
    });
}

// ---- Queued calls

// Any call may destroy or disable the animator, or play another state.
void AnimatorInstance::RunQueuedCalls() {
    const Ref<Animator> alive = &_animator;
    for (std::size_t i = 0; i < _queuedCalls.size() && alive && alive->IsActiveAndEnabled(); ++i) {
        const QueuedCall call = _queuedCalls[i];
        TryOrLog([&] { Run(call); }, alive);
    }
    _queuedCalls.clear();
}

void AnimatorInstance::Run(const QueuedCall& call) {
    const std::vector<AnimatorState>& states = LayerDefinition(call.Layer)._States;
    switch (call.Kind) {
        case CallKind::Event:
            CallEvent(_animator.GetSceneObject(), (*call.Events)[call.Event]);
            break;
        case CallKind::StateEntered:
            for (const auto& behaviour : states[call.State]._Behaviours) behaviour->OnStateEntered(_animator);
            break;
        case CallKind::StateLeft:
            for (const auto& behaviour : states[call.State]._Behaviours) behaviour->OnStateLeft(_animator);
            break;
        case CallKind::MachineEntered:
            for (const AnimatorState& state : states)
                for (const auto& behaviour : state._Behaviours) behaviour->OnMachineEntered(_animator);
            break;
    }
}

void AnimatorInstance::LeaveMachine() {
    if (!_isMachineEntered) return;
    _isMachineEntered = false;
    _queuedCalls.clear();
    ResetLayers();
    for (const AnimatorLayer& layer : _controller->Layers())
        for (const AnimatorState& state : layer._States)
            for (const auto& behaviour : state._Behaviours) behaviour->OnMachineLeft(_animator);
}

// ---- Pose

// Fills _clipWeights. Clips without a parameter share what the weights of the others leave of 1.
void AnimatorInstance::ComputeClipWeights(const AnimatorState& state) {
    _clipWeights.resize(std::max(_clipWeights.size(), state._Clips.size()));
    float sum = 0;
    int unparameterizedCount = 0;
    for (std::size_t i = 0; i < state._Clips.size(); ++i) {
        const StateClip& clip = state._Clips[i];
        _clipWeights[i] = clip.ParameterIndex < 0 ? 0 : std::clamp(_parameters[clip.ParameterIndex] / clip._To, 0.f, 1.f);
        sum += _clipWeights[i];
        unparameterizedCount += clip.ParameterIndex < 0;
    }
    for (std::size_t i = 0; i < state._Clips.size(); ++i) {
        if (state._Clips[i].ParameterIndex < 0)
            _clipWeights[i] = std::max(1 - sum, 0.f) / static_cast<float>(unparameterizedCount);
        else if (sum > 1)
            _clipWeights[i] /= sum;
    }
}

void AnimatorInstance::SampleLayer(int index) {
    Layer& layer = _layers[index];
    std::fill(layer.Current.Weights.begin(), layer.Current.Weights.end(), 0.f);
    if (layer.Weight <= 0) return;
    const AnimatorState& state = LayerDefinition(index)._States[layer.State];
    ComputeClipWeights(state);
    for (std::size_t i = 0; i < state._Clips.size(); ++i)
        if (_clipWeights[i] > 0) BlendInClip(layer.Current, state._Clips[i], layer.Time, _clipWeights[i]);
    if (layer.FadeElapsed < layer.FadeDuration) CrossFade(layer);
}

// Adds the values of a clip to the pose, as a weighted running average.
void AnimatorInstance::BlendInClip(Pose& pose, const StateClip& clip, double elapsed, float weight) {
    const float time = clip._Clip->WrappedTime(elapsed);
    const std::vector<ClipTrack>& tracks = clip._Clip->Tracks();
    for (std::size_t i = 0; i < clip.SlotIndices.size() && i < tracks.size(); ++i) {
        const std::size_t slot = clip.SlotIndices[i];
        float& totalWeight = pose.Weights[slot];
        const Vec4 value = tracks[i].Evaluate(time);
        if (totalWeight == 0)
            pose.Values[slot] = value;
        else
            Blend(pose.Values[slot], value, weight / (totalWeight + weight), IsRotation(slot));
        totalWeight += weight;
    }
}

// Blends from the pose at the last transition to the current one.
void AnimatorInstance::CrossFade(Layer& layer) {
    const float progress = layer.FadeElapsed / layer.FadeDuration;
    for (std::size_t slot = 0; slot < _restPose.size(); ++slot) {
        const float oldWeight = layer.FadeStart.Weights[slot] * (1 - progress), newWeight = layer.Current.Weights[slot] * progress;
        if (oldWeight > 0) {
            Vec4 value = layer.FadeStart.Values[slot];
            if (newWeight > 0) Blend(value, layer.Current.Values[slot], newWeight / (oldWeight + newWeight), IsRotation(slot));
            layer.Current.Values[slot] = value;
        }
        layer.Current.Weights[slot] = oldWeight + newWeight;
    }
}

// Blends all layers over the rest pose, the first layer at the bottom.
void AnimatorInstance::WritePose() {
    _finalPose = _restPose;
    for (int i = 0; i < static_cast<int>(_layers.size()); ++i) {
        SampleLayer(i);
        const Layer& layer = _layers[i];
        for (std::size_t slot = 0; slot < _finalPose.size(); ++slot) {
            const float weight = std::min(layer.Weight, 1.f) * std::min(layer.Current.Weights[slot], 1.f);
            if (weight > 0.9999f)
                _finalPose[slot] = layer.Current.Values[slot];
            else if (weight > 0)
                Blend(_finalPose[slot], layer.Current.Values[slot], weight, IsRotation(slot));
        }
    }
    for (std::size_t slot = 0; slot < _finalPose.size(); ++slot) _properties[slot].Write(_finalPose[slot]);
}

void AnimatorInstance::Reset() {
    for (std::size_t i = 0; i < _parameters.size(); ++i) _parameters[i] = _controller->Parameters()[i].InitialValue;
    for (std::size_t i = 0; i < _layers.size(); ++i) _layers[i].Weight = LayerDefinition(static_cast<int>(i))._Weight;
    _queuedCalls.clear();
    _usedTriggers.clear();
    _isMachineEntered = false;
    ResetLayers();
    for (const InitialTransform& initial : _initialTransforms) {
        if (!initial.Target || initial.Target->Parent() != initial.Parent.Get()) continue;
        initial.Target->SetLocalPosition(initial.Position);
        initial.Target->SetLocalRotation(initial.Rotation);
        initial.Target->SetLocalScale(initial.Scale);
    }
    WritePose();
}

}  // namespace Engine
