#include "engine/motion/AnimatorInstance.h"

#include "engine/core/Log.h"
#include "engine/core/TryOrLog.h"
#include "engine/motion/Animator.h"
#include "engine/motion/ClipCalls.h"
#include "engine/scene/SceneObject.h"

namespace Engine {
namespace {

// Moves `value` towards `target`: a weight of 0 keeps `value`, a weight of 1 results in `target`. Rotations are quaternions.
void Blend(Vec4& value, Vec4 target, float weight, bool isRotation) {
    // A quaternion and its negative are the same rotation. Choose the nearer one, so that the object turns the shorter way.
    if (isRotation && glm::dot(value, target) < 0) target = -target;
    value += (target - value) * weight;
    if (isRotation) value = glm::normalize(value);
}

bool CanStartFrom(const AnimatorTransition& transition, int state) {
    if (!transition.StartsFromAnyState()) return transition.FromStateIndex == state;

    // Without a trigger, the transition could restart its own state in every update.
    const bool restartsState = transition.ToStateIndex == state;
    return transition.HasTrigger() || !restartsState;
}

}  // namespace

AnimatorInstance::AnimatorInstance(Animator& animator, Ref<AnimatorController> controller) : _animator(animator), _controller(controller) {
    for (const AnimatorController::Parameter& parameter : controller->Parameters()) _parameters.push_back(parameter.InitialValue);
    CreateProperties();
    CreateLayers();
    StoreInitialTransforms(animator.GetTransform());

    // Reserve memory now, so that updates rarely have to allocate.
    constexpr std::size_t usualCallbackCount = 16;
    _queuedCallbacks.reserve(usualCallbackCount);
    _usedTriggers.reserve(controller->Layers().size());
}

// Finds the properties that the clips animate, and stores their current values as the rest pose.
void AnimatorInstance::CreateProperties() {
    for (const AnimatorController::PropertyPath& path : _controller->PropertyPaths()) {
        const AnimatedProperty& property = _properties.emplace_back(_animator.GetTransform(), path.Object, path.Channel);
        _restPose.push_back(property.Read());
    }
    _finalPose = _restPose;
}

void AnimatorInstance::CreateLayers() {
    _layers.resize(_controller->Layers().size());
    ResetLayerWeights();
    ResetLayers();
}

void AnimatorInstance::StoreInitialTransforms(Transform& parent) {
    for (Transform& child : parent.Children()) {
        _initialTransforms.push_back({&child, &parent, child.LocalPosition(), child.LocalRotation(), child.LocalScale()});
        StoreInitialTransforms(child);
    }
}

void AnimatorInstance::ResetLayers() {
    for (Layer& layer : _layers) {
        // Enter the first state in the next update, without a cross-fade.
        constexpr int firstState = 0;
        layer.JumpTo(firstState);
        layer.ExitedState = -1;  // a reset does not call OnStateLeft()

        // A weight of 0 means that the layer does not animate the property yet.
        layer.CurrentPose.Values.assign(_restPose.size(), Vec4(0));
        layer.CurrentPose.Weights.assign(_restPose.size(), 0);
        layer.FadeStartPose = layer.CurrentPose;
    }
}

// Starts the state without a cross-fade.
void AnimatorInstance::Layer::JumpTo(int newState) {
    // If OnStateEntered() was called for the current state, the next update calls OnStateLeft().
    if (IsStateEntered) ExitedState = State;

    State = newState;
    IsStateEntered = false;
    Time = 0;
    FadeElapsed = 0;
    FadeDuration = 0;
}

// ---- Parameters, layers and states

void AnimatorInstance::WarnOnce(std::string_view missing, int id) {
    if (std::find(_warnedIds.begin(), _warnedIds.end(), id) != _warnedIds.end()) return;
    _warnedIds.push_back(id);
    Log::Warning("The animator has no " + std::string(missing), &_animator);
}

void AnimatorInstance::SetParameter(int hash, float value) {
    const int index = _controller->FindParameter(hash);
    if (index >= 0)
        _parameters[index] = value;
    else
        WarnOnce("parameter whose name has the hash " + std::to_string(hash), hash);
}

int AnimatorInstance::FindLayer(std::string_view name) {
    for (int i = 0; i < static_cast<int>(_layers.size()); ++i)
        if (LayerDefinition(i)._Name == name) return i;
    WarnOnce("layer '" + std::string(name) + "'", Animator::Hash(name));
    return -1;
}

float AnimatorInstance::Weight(int layer) { return HasLayer(layer) ? _layers[layer].Weight : 0; }

void AnimatorInstance::SetWeight(int layer, float weight) {
    if (HasLayer(layer))
        _layers[layer].Weight = weight;
    else
        WarnOnce("layer " + std::to_string(layer), layer);
}

// Jumps to the state in the first layer that has a state with this name.
void AnimatorInstance::Play(std::string_view stateName) {
    for (int i = 0; i < static_cast<int>(_layers.size()); ++i) {
        const int state = LayerDefinition(i).FindState(stateName);
        if (state < 0) continue;
        _layers[i].JumpTo(state);
        return;
    }
    WarnOnce("state '" + std::string(stateName) + "'", Animator::Hash(stateName));
}

// ---- Update

void AnimatorInstance::Update(float delta) {
    const bool isEnteringMachine = !_isMachineEntered;
    _isMachineEntered = true;

    for (int i = 0; i < static_cast<int>(_layers.size()); ++i) {
        if (isEnteringMachine) _queuedCallbacks.push_back({.Kind = CallbackKind::MachineEntered, .Layer = i});
        AdvanceLayer(i, delta);
    }

    // Reset the triggers after all layers. One trigger can start a transition in several layers.
    for (int trigger : _usedTriggers) _parameters[trigger] = 0;
    _usedTriggers.clear();

    WritePose();
}

void AnimatorInstance::AdvanceLayer(int layerIndex, float delta) {
    Layer& layer = _layers[layerIndex];
    const bool hasLeftState = layer.ExitedState >= 0;  // Play() was called since the last update
    if (hasLeftState) {
        QueueStateCallback(CallbackKind::StateExited, layerIndex, layer.ExitedState);
        layer.ExitedState = -1;
    }

    if (layer.IsStateEntered) {
        AdvanceCurrentState(layerIndex, delta);
    } else {
        layer.IsStateEntered = true;
        QueueStateCallback(CallbackKind::StateEntered, layerIndex, layer.State);
        QueueEventsAtStart(layerIndex);
    }

    StartFirstPossibleTransition(layerIndex);
}

void AnimatorInstance::AdvanceCurrentState(int layerIndex, float delta) {
    Layer& layer = _layers[layerIndex];
    const int speedParameter = LayerDefinition(layerIndex)._States[layer.State].SpeedParameterIndex;
    const float speed = speedParameter < 0 ? 1 : _parameters[speedParameter];
    const double previousTime = layer.Time;
    layer.Time += delta * speed;
    layer.FadeElapsed += delta;
    QueueEvents(layerIndex, previousTime, layer.Time);
}

void AnimatorInstance::StartFirstPossibleTransition(int layerIndex) {
    const Layer& layer = _layers[layerIndex];
    const AnimatorLayer& definition = LayerDefinition(layerIndex);
    const AnimatorState& currentState = definition._States[layer.State];
    for (const AnimatorTransition& transition : definition._Transitions) {
        if (!CanStartTransition(transition, layer, currentState)) continue;
        StartTransition(transition, layerIndex);
        return;
    }
}

void AnimatorInstance::StartTransition(const AnimatorTransition& transition, int layerIndex) {
    Layer& layer = _layers[layerIndex];

    // Update() resets the trigger after all layers have seen it.
    if (transition.HasTrigger()) _usedTriggers.push_back(transition.TriggerIndex);
    QueueStateCallback(CallbackKind::StateExited, layerIndex, layer.State);
    QueueStateCallback(CallbackKind::StateEntered, layerIndex, transition.ToStateIndex);

    // Start the new state, and fade to it from the current pose.
    layer.FadeStartPose = layer.CurrentPose;  // the vectors have the same size, so this does not allocate
    layer.State = transition.ToStateIndex;
    layer.Time = 0;
    layer.FadeElapsed = 0;
    layer.FadeDuration = transition._FadeDuration;
    QueueEventsAtStart(layerIndex);
}

bool AnimatorInstance::CanStartTransition(const AnimatorTransition& transition, const Layer& layer, const AnimatorState& state) const {
    if (!transition.IsValid()) return false;

    const bool isTriggerMissing = transition.HasTrigger() && _parameters[transition.TriggerIndex] == 0;
    if (isTriggerMissing) return false;

    if (!CanStartFrom(transition, layer.State)) return false;

    const bool hasEnded = state.CanEnd && layer.Time >= state.Length;
    if (transition._WaitsForEnd && !hasEnded) return false;

    return AreConditionsFulfilled(transition);
}

bool AnimatorInstance::AreConditionsFulfilled(const AnimatorTransition& transition) const {
    for (const AnimatorCondition& condition : transition._Conditions) {
        const float value = _parameters[condition.ParameterIndex];
        if (condition._Above && !(value > *condition._Above)) return false;
        if (condition._Below && !(value < *condition._Below)) return false;
    }
    return true;
}

void AnimatorInstance::QueueStateCallback(CallbackKind kind, int layerIndex, int state) {
    _queuedCallbacks.push_back({.Kind = kind, .Layer = layerIndex, .State = state});
}

// Queues the events at time 0 of the current state.
void AnimatorInstance::QueueEventsAtStart(int layerIndex) {
    constexpr double beforeStart = -1;  // QueueEvents() only includes events that are later than this time
    QueueEvents(layerIndex, beforeStart, 0);
}

// Queues the events that are later than `from` and not later than `to`, for all clips of the current state with a weight above 0.
void AnimatorInstance::QueueEvents(int layerIndex, double from, double to) {
    const AnimatorState& state = LayerDefinition(layerIndex)._States[_layers[layerIndex].State];
    ComputeClipWeights(state);
    for (std::size_t i = 0; i < state._Clips.size(); ++i)
        if (_clipWeights[i] > 0) QueueEvents(*state._Clips[i]._Clip, from, to);
}

void AnimatorInstance::QueueEvents(const AnimationClip& clip, double from, double to) {
    ForEachPassedEvent(clip, from, to, [&](std::size_t eventIndex) {
        _queuedCallbacks.push_back({.Kind = CallbackKind::Event, .Events = clip.SharedEvents(), .EventIndex = eventIndex});
    });
}

// ---- Queued callbacks

// If a callback destroys or disables the animator, the remaining callbacks are skipped. Each callback is copied before it runs, because it
// may clear _queuedCallbacks with Animator::Reset().
void AnimatorInstance::RunQueuedCallbacks() {
    const Ref<Animator> animatorRef = &_animator;  // null once the animator has been destroyed
    for (std::size_t i = 0; i < _queuedCallbacks.size(); ++i) {
        if (!animatorRef || !animatorRef->IsActiveAndEnabled()) break;
        const QueuedCallback callback = _queuedCallbacks[i];
        TryOrLog([&] { Run(callback); }, animatorRef);
    }
    _queuedCallbacks.clear();
}

void AnimatorInstance::Run(const QueuedCallback& callback) {
    const std::vector<AnimatorState>& states = LayerDefinition(callback.Layer)._States;
    switch (callback.Kind) {
        case CallbackKind::Event:
            CallEvent(_animator.GetSceneObject(), (*callback.Events)[callback.EventIndex]);
            break;
        case CallbackKind::StateEntered:
            for (const auto& behaviour : states[callback.State]._Behaviours) behaviour->OnStateEntered(_animator);
            break;
        case CallbackKind::StateExited:
            for (const auto& behaviour : states[callback.State]._Behaviours) behaviour->OnStateLeft(_animator);
            break;
        case CallbackKind::MachineEntered:
            // Notify the behaviours of all states in the layer.
            for (const AnimatorState& state : states)
                for (const auto& behaviour : state._Behaviours) behaviour->OnMachineEntered(_animator);
            break;
    }
}

void AnimatorInstance::LeaveMachine() {
    if (!_isMachineEntered) return;
    _isMachineEntered = false;
    _queuedCallbacks.clear();
    ResetLayers();
    for (const AnimatorLayer& layer : _controller->Layers())
        for (const AnimatorState& state : layer._States)
            for (const auto& behaviour : state._Behaviours) behaviour->OnMachineLeft(_animator);
}

// ---- Pose

// Fills _clipWeights with the weights of the state's clips.
void AnimatorInstance::ComputeClipWeights(const AnimatorState& state) {
    const std::vector<StateClip>& clips = state._Clips;
    _clipWeights.resize(std::max(_clipWeights.size(), clips.size()));  // never shrinks

    const float parameterWeightSum = ComputeParameterWeights(clips);
    const float remainingWeight = std::max(1 - parameterWeightSum, 0.f);
    ShareRemainingWeight(clips, remainingWeight);

    // If the sum of all weights is greater than 1, scale them down to a sum of 1. The clips without a parameter then have the weight 0.
    if (parameterWeightSum > 1)
        for (std::size_t i = 0; i < clips.size(); ++i) _clipWeights[i] /= parameterWeightSum;
}

// Gives the clips without a parameter equal parts of the remaining weight.
void AnimatorInstance::ShareRemainingWeight(const std::vector<StateClip>& clips, float remainingWeight) {
    const auto hasNoParameter = [](const StateClip& clip) { return clip.ParameterIndex < 0; };
    const auto count = std::count_if(clips.begin(), clips.end(), hasNoParameter);
    for (std::size_t i = 0; i < clips.size(); ++i)
        if (hasNoParameter(clips[i])) _clipWeights[i] = remainingWeight / static_cast<float>(count);
}

// Sets the weights of the clips that have a parameter, and returns their sum.
float AnimatorInstance::ComputeParameterWeights(const std::vector<StateClip>& clips) {
    float sum = 0;
    for (std::size_t i = 0; i < clips.size(); ++i) {
        if (clips[i].ParameterIndex < 0) continue;
        _clipWeights[i] = std::clamp(_parameters[clips[i].ParameterIndex] / clips[i]._FullWeightValue, 0.f, 1.f);
        sum += _clipWeights[i];
    }
    return sum;
}

void AnimatorInstance::ComputeLayerPose(int layerIndex) {
    Layer& layer = _layers[layerIndex];
    std::fill(layer.CurrentPose.Weights.begin(), layer.CurrentPose.Weights.end(), 0.f);
    if (layer.Weight <= 0) return;
    const AnimatorState& state = LayerDefinition(layerIndex)._States[layer.State];
    ComputeClipWeights(state);
    for (std::size_t i = 0; i < state._Clips.size(); ++i)
        if (_clipWeights[i] > 0) BlendInClip(layer.CurrentPose, state._Clips[i], layer.Time, _clipWeights[i]);
    if (layer.FadeElapsed < layer.FadeDuration) CrossFade(layer);
}

void AnimatorInstance::BlendInClip(Pose& pose, const StateClip& clip, double elapsed, float weight) {
    const float time = clip._Clip->WrappedTime(elapsed);
    const std::vector<ClipTrack>& tracks = clip._Clip->Tracks();
    const std::size_t trackCount = std::min(tracks.size(), clip.PropertyIndices.size());
    for (std::size_t i = 0; i < trackCount; ++i) {
        const std::size_t propertyIndex = clip.PropertyIndices[i];
        pose.Add(propertyIndex, tracks[i].Evaluate(time), weight, IsRotation(propertyIndex));
    }
}

// Updates the weighted average of all values that have been added to the property so far.
void AnimatorInstance::Pose::Add(std::size_t propertyIndex, Vec4 value, float weight, bool isRotation) {
    Vec4& average = Values[propertyIndex];
    float& totalWeight = Weights[propertyIndex];
    if (totalWeight == 0)
        average = value;
    else
        Blend(average, value, weight / (totalWeight + weight), isRotation);
    totalWeight += weight;
}

// Replaces the current pose with a blend between the pose at the start of the transition and the current pose.
void AnimatorInstance::CrossFade(Layer& layer) {
    const Pose& oldPose = layer.FadeStartPose;
    Pose& newPose = layer.CurrentPose;
    const float progress = layer.FadeElapsed / layer.FadeDuration;
    for (std::size_t propertyIndex = 0; propertyIndex < _restPose.size(); ++propertyIndex) {
        const float oldWeight = oldPose.Weights[propertyIndex] * (1 - progress);
        const float newWeight = newPose.Weights[propertyIndex] * progress;
        newPose.Weights[propertyIndex] = oldWeight + newWeight;

        const bool isInOldPose = oldWeight > 0;
        if (!isInOldPose) continue;  // keep the new value

        Vec4 value = oldPose.Values[propertyIndex];
        const bool isInNewPose = newWeight > 0;
        if (isInNewPose) Blend(value, newPose.Values[propertyIndex], newWeight / (oldWeight + newWeight), IsRotation(propertyIndex));
        newPose.Values[propertyIndex] = value;
    }
}

void AnimatorInstance::WritePose() {
    // Blend all layers over the rest pose, one after the other.
    _finalPose = _restPose;
    for (int i = 0; i < static_cast<int>(_layers.size()); ++i) {
        ComputeLayerPose(i);
        BlendInLayer(_layers[i]);
    }

    for (std::size_t propertyIndex = 0; propertyIndex < _finalPose.size(); ++propertyIndex)
        _properties[propertyIndex].Write(_finalPose[propertyIndex]);
}

void AnimatorInstance::BlendInLayer(const Layer& layer) {
    constexpr float almostFullWeight = 0.9999f;  // treated as 1, to allow for rounding errors
    for (std::size_t propertyIndex = 0; propertyIndex < _finalPose.size(); ++propertyIndex) {
        const float weight = std::min(layer.Weight, 1.f) * std::min(layer.CurrentPose.Weights[propertyIndex], 1.f);
        if (weight > almostFullWeight)
            _finalPose[propertyIndex] = layer.CurrentPose.Values[propertyIndex];
        else if (weight > 0)
            Blend(_finalPose[propertyIndex], layer.CurrentPose.Values[propertyIndex], weight, IsRotation(propertyIndex));
    }
}

void AnimatorInstance::ResetParameters() {
    for (std::size_t i = 0; i < _parameters.size(); ++i) _parameters[i] = _controller->Parameters()[i].InitialValue;
}

void AnimatorInstance::ResetLayerWeights() {
    for (std::size_t i = 0; i < _layers.size(); ++i) _layers[i].Weight = LayerDefinition(static_cast<int>(i))._Weight;
}

void AnimatorInstance::Reset() {
    ResetParameters();
    ResetLayerWeights();
    _queuedCallbacks.clear();
    _usedTriggers.clear();
    _isMachineEntered = false;
    ResetLayers();

    RestoreInitialTransforms();
    WritePose();
}

// Moves all objects back, except those that now have another parent.
void AnimatorInstance::RestoreInitialTransforms() {
    for (const InitialTransform& initial : _initialTransforms) {
        const bool hasSameParent = initial.Target && initial.Target->Parent() == initial.Parent.Get();
        if (!hasSameParent) continue;
        initial.Target->SetLocalPosition(initial.Position);
        initial.Target->SetLocalRotation(initial.Rotation);
        initial.Target->SetLocalScale(initial.Scale);
    }
}

}  // namespace Engine
