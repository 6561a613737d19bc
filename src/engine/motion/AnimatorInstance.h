#pragma once
#include <optional>
#include <vector>

#include "engine/motion/AnimatedProperty.h"
#include "engine/motion/AnimatorController.h"

namespace Engine {

// The runtime data of one Animator: the values of its parameters, the progress of its layers and the resulting pose.
class AnimatorInstance {
public:
    AnimatorInstance(Animator& animator, Ref<AnimatorController> controller);

    AnimatorController& Controller() const { return *_controller; }
    void SetParameter(int hash, float value);
    int FindLayer(std::string_view name);
    float Weight(int layer);
    void SetWeight(int layer, float weight);
    void Play(std::string_view stateName);

    // Advances all layers and writes the pose. RunQueuedCallbacks() then calls the clip events and state behaviours.
    void Update(float delta);
    void RunQueuedCallbacks();
    void Reset();
    void LeaveMachine();  // resets the layers and calls OnMachineLeft; does nothing if the machine has not been entered

private:
    // The pose of one layer, with one value and one weight for each animated property.
    struct Pose {
        void Add(std::size_t propertyIndex, Vec4 value, float weight, bool isRotation);

        std::vector<Vec4> Values;
        std::vector<float> Weights;  // 0 if the layer does not animate the property
    };
    struct Layer {
        void JumpTo(int newState);

        int State = 0;                // index of the current state
        int ExitedState = -1;         // the state that Play() has ended, until the next update queues its OnStateLeft; otherwise -1
        bool IsStateEntered = false;  // false after Play() or a reset, until the next update queues OnStateEntered
        float Weight = 1;
        double Time = 0;  // seconds since the current state began, scaled by the state's speed parameter
        float FadeElapsed = 0, FadeDuration = 0;
        Pose CurrentPose;
        Pose FadeStartPose;  // the pose when the last transition began
    };
    enum class CallbackKind { Event, StateEntered, StateExited, MachineEntered };
    struct QueuedCallback {
        CallbackKind Kind;
        int Layer = 0, State = 0;
        AnimationClip::EventList Events = nullptr;
        std::size_t EventIndex = 0;
    };
    struct InitialTransform {  // restored by Reset()
        Ref<Transform> Target, Parent;
        Vec3 Position;
        Quat Rotation;
        Vec3 Scale;
    };

    void CreateProperties();
    void CreateLayers();
    void StoreInitialTransforms(Transform& parent);
    void ResetLayers();
    void ResetParameters();
    void ResetLayerWeights();
    void AdvanceLayer(int layerIndex, float delta);
    void AdvanceCurrentState(int layerIndex, float delta);
    void StartFirstPossibleTransition(int layerIndex);
    void StartTransition(const AnimatorTransition& transition, int layerIndex);
    bool CanStartTransition(const AnimatorTransition& transition, const Layer& layer, const AnimatorState& state) const;
    bool AreConditionsFulfilled(const AnimatorTransition& transition) const;
    void QueueStateCallback(CallbackKind kind, int layerIndex, int state);
    void QueueEventsAtStart(int layerIndex);
    void QueueEvents(int layerIndex, double from, double to);
    void QueueEvents(const AnimationClip& clip, double from, double to);
    void ComputeClipWeights(const AnimatorState& state);
    float ComputeParameterWeights(const std::vector<StateClip>& clips);
    void ShareRemainingWeight(const std::vector<StateClip>& clips, float remainingWeight);
    void ComputeLayerPose(int layerIndex);
    void BlendInClip(Pose& pose, const StateClip& clip, double elapsed, float weight);
    void CrossFade(Layer& layer);
    void WritePose();
    void BlendInLayer(const Layer& layer);
    void RestoreInitialTransforms();
    void Run(const QueuedCallback& callback);
    bool HasLayer(int layerIndex) const { return layerIndex >= 0 && layerIndex < static_cast<int>(_layers.size()); }
    const AnimatorLayer& LayerDefinition(int layerIndex) const { return _controller->Layers()[layerIndex]; }
    bool IsRotation(std::size_t propertyIndex) const {
        return _controller->PropertyPaths()[propertyIndex].Channel == ClipChannel::Rotation;
    }
    void WarnOnce(std::string_view missing, int id);  // logs "The animator has no ...", once for each id

    Animator& _animator;
    Ref<AnimatorController> _controller;
    std::vector<float> _parameters;
    std::vector<Layer> _layers;
    std::vector<AnimatedProperty> _properties;  // in the order of AnimatorController::PropertyPaths()
    std::vector<Vec4> _restPose, _finalPose;    // one value for each property
    std::vector<float> _clipWeights;            // result of ComputeClipWeights()
    std::vector<int> _usedTriggers;             // indices of triggers that have started a transition; Update() resets them
    std::vector<QueuedCallback> _queuedCallbacks;
    std::vector<InitialTransform> _initialTransforms;
    std::vector<int> _warnedIds;     // ids of unknown parameters, states and layers that have been logged
    bool _isMachineEntered = false;  // true after an update, until LeaveMachine() or Reset()
};

}  // namespace Engine
