#pragma once
#include <optional>
#include <vector>

#include "engine/motion/AnimatedProperty.h"
#include "engine/motion/AnimatorController.h"

namespace Engine {

// The state of a running Animator: its parameters, its layers and the pose they result in. Only used within this folder.
class AnimatorInstance {
public:
    AnimatorInstance(Animator& animator, Ref<AnimatorController> controller);

    AnimatorController& Controller() const { return *_controller; }
    void SetParameter(int id, float value);
    int FindLayer(std::string_view name);
    float Weight(int layer);
    void SetWeight(int layer, float weight);
    void Play(std::string_view state);

    void Update(float delta);  // advances all layers and writes the pose; clip events and state behaviours are only queued
    void RunQueuedCalls();
    void Reset();
    void LeaveMachine();  // resets the layers and calls OnMachineLeft, if OnMachineEntered has been called

private:
    struct Pose {  // of one layer; both lists are indexed like AnimatorController::Slots()
        std::vector<Vec4> Values;
        std::vector<float> Weights;  // 0 if the layer does not animate the slot
    };
    struct Layer {
        int State = 0;
        int ExitedState = -1;    // the state that Play() has left and whose OnStateLeft is not queued yet, or -1
        bool IsEntering = true;  // State begins with the next update
        float Weight = 1;
        double Time = 0;  // seconds since State began, scaled by AnimatorState::Pace
        float FadeElapsed = 0, FadeDuration = 0;
        Pose Current, FadeStart;  // FadeStart: the pose at the moment of the last transition
    };
    enum class CallKind { Event, StateEntered, StateLeft, MachineEntered };
    struct QueuedCall {
        CallKind Kind;
        int Layer = 0, State = 0;
        AnimationClip::EventList Events = nullptr;
        std::size_t Event = 0;  // index in Events
    };
    struct InitialTransform {
        Ref<Transform> Target, Parent;
        Vec3 Position;
        Quat Rotation;
        Vec3 Scale;
    };

    void StoreInitialTransforms(Transform& parent);
    void ResetLayers();
    void AdvanceLayer(int index, float delta);
    void TryTransitions(int index);  // the first one that is possible now, if any
    bool CanTake(const AnimatorTransition& transition, const Layer& layer, const AnimatorState& state) const;
    void QueueEvents(int index, double from, double to);
    void QueueEvents(const AnimationClip& clip, double from, double to);
    void ComputeClipWeights(const AnimatorState& state);
    void SampleLayer(int index);
    void BlendInClip(Pose& pose, const StateClip& clip, double elapsed, float weight);
    void CrossFade(Layer& layer);
    void WritePose();
    void Run(const QueuedCall& call);
    const AnimatorLayer& LayerDefinition(int index) const { return _controller->Layers()[index]; }
    bool IsRotation(std::size_t slot) const { return _controller->Slots()[slot].Channel == ClipChannel::Rotation; }
    void WarnOnce(std::string_view missing, int id);

    Animator& _animator;
    Ref<AnimatorController> _controller;
    std::vector<float> _parameters;
    std::vector<Layer> _layers;
    std::vector<AnimatedProperty> _properties;  // one for each slot, like the two poses below
    std::vector<Vec4> _restPose, _finalPose;
    std::vector<float> _clipWeights;  // result of ComputeClipWeights()
    std::vector<int> _usedTriggers;   // reset after all layers have been advanced, so that one trigger can start a transition in each
    std::vector<QueuedCall> _queuedCalls;
    std::vector<InitialTransform> _initialTransforms;
    std::vector<int> _warnedIds;  // unknown parameters, states and layers that have been logged
    bool _isMachineEntered = false;
};

}  // namespace Engine
