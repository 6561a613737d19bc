#pragma once
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/motion/AnimationClip.h"

namespace Engine {
class Animator;

// Base class for code that is called when an animator enters or leaves a state or a layer ("machine"). The JSON file of the controller
// lists the behaviours of each state. All animators with the same controller share the behaviours.
class AnimatorStateBehaviour {
public:
    static void Describe(TypeBuilder<AnimatorStateBehaviour>& type);
    virtual ~AnimatorStateBehaviour() = default;
    virtual void OnStateEntered(Animator&) {}
    virtual void OnStateLeft(Animator&) {}
    // Called in the first update, and in the next update after Animator::Reset() or OnMachineLeft().
    virtual void OnMachineEntered(Animator&) {}
    // Called when the animator is destroyed, or when its object is deactivated while the animator is enabled.
    virtual void OnMachineLeft(Animator&) {}
};

// The parts of an AnimatorController. Fields with an underscore are read from the JSON file; the others are computed after loading. An
// index is -1 if the name in the JSON file is empty or unknown.

// A clip that a state plays. If _Parameter names a parameter, the weight of the clip is parameter / _FullWeightValue, clamped to 0..1.
// Clips without a parameter share the remaining weight.
struct StateClip {
    static void Describe(TypeBuilder<StateClip>& type);
    Ref<AnimationClip> _Clip;
    std::string _Parameter;
    float _FullWeightValue = 1;

    int ParameterIndex = -1;
    std::vector<int> PropertyIndices;  // for each track of the clip, an index in AnimatorController::PropertyPaths()
};

struct AnimatorState {
    static void Describe(TypeBuilder<AnimatorState>& type);
    std::string _Name;
    std::vector<StateClip> _Clips;
    std::vector<std::shared_ptr<AnimatorStateBehaviour>> _Behaviours;
    std::string _SpeedParameter;  // name of the parameter that sets the playback speed; empty for normal speed

    int SpeedParameterIndex = -1;
    float Length = 0;    // length of the longest clip that does not loop
    bool CanEnd = true;  // false if the state has clips and all of them loop; transitions with _WaitsForEnd are then never taken
};

// Fulfilled while the parameter is greater than _Above and less than _Below. An empty limit is ignored.
struct AnimatorCondition {
    static void Describe(TypeBuilder<AnimatorCondition>& type);
    std::string _Parameter;
    std::optional<float> _Above, _Below;

    int ParameterIndex = -1;
};

// A transition is possible if _FromState allows the current state, all _Conditions are fulfilled, the _Trigger is set (if there is one) and
// the current state has ended (if _WaitsForEnd is true). In each update, a layer takes the first possible transition in its list.
struct AnimatorTransition {
    static void Describe(TypeBuilder<AnimatorTransition>& type);
    bool HasTrigger() const { return TriggerIndex >= 0; }
    bool StartsFromAnyState() const { return FromStateIndex < 0; }
    bool IsValid() const { return ToStateIndex >= 0; }

    // Names of states. An empty _FromState means any state, including _ToState itself if the transition has a trigger.
    std::string _FromState, _ToState;
    std::vector<AnimatorCondition> _Conditions;
    std::string _Trigger;
    bool _WaitsForEnd = false;   // true if the transition waits until all clips that do not loop have ended
    float _FadeDuration = 0.1f;  // duration of the cross-fade in seconds

    int FromStateIndex = -1, TriggerIndex = -1;
    int ToStateIndex = -1;  // -1 if any name in the transition is unknown; the transition is then never taken
};

// A state machine, which starts in its first state. The pose of each layer is blended over the poses of the layers before it.
struct AnimatorLayer {
    static void Describe(TypeBuilder<AnimatorLayer>& type);
    int FindState(std::string_view name) const;  // returns -1 if there is no such state

    std::string _Name;
    float _Weight = 1;                // initial weight of the layer; 0 hides it
    bool _InverseKinematics = false;  // true if this layer dispatches Animator::SignalInverseKinematics()
    std::vector<AnimatorState> _States;
    std::vector<AnimatorTransition> _Transitions;
};

// The state machines that choose and blend the clips of an Animator, depending on its parameters. A controller can be a copy of another
// controller in which some states play different clips:
//
//     { "type": "AnimatorController", "_Like": "@Animations/Window", "_Instead": { "Opening": "@Animations/Ui/SlideIn" } }
class AnimatorController : public DataAsset {
public:
    struct Parameter {
        std::string Name;
        int Hash;
        float InitialValue;
    };
    struct PropertyPath {  // a channel of an object, animated by at least one clip
        std::string Object;
        ClipChannel Channel;
    };
    static void Describe(TypeBuilder<AnimatorController>& type);

    const std::vector<Parameter>& Parameters() const { return _allParameters; }  // includes the triggers
    const std::vector<AnimatorLayer>& Layers() const { return _Layers; }
    const std::vector<PropertyPath>& PropertyPaths() const { return _propertyPaths; }
    int FindParameter(int hash) const;  // returns an index in Parameters(), or -1

private:
    void Prepare();  // called after loading
    void CopyFrom(const AnimatorController& other);
    void ReplaceClip(const std::string& stateName, Ref<AnimationClip> clip);  // in all layers
    void AddParameter(const std::string& name, float initialValue);
    int ResolveParameter(const std::string& name);
    int FindOrAddProperty(const ClipTrack& track);
    int ResolveState(const std::string& name, const AnimatorLayer& layer);
    void AddError(const std::string& error);
    void PrepareState(AnimatorState& state);
    void PrepareClip(StateClip& clip, const AnimatorState& state);
    void PrepareTransition(AnimatorTransition& transition, const AnimatorLayer& layer);

    Ref<AnimatorController> _BaseController;
    OrderedMap<std::string, Ref<AnimationClip>> _ReplacementClips;  // by state name
    OrderedMap<std::string, float> _Parameters;
    std::vector<std::string> _Triggers;
    std::vector<AnimatorLayer> _Layers;

    std::vector<Parameter> _allParameters;
    std::vector<PropertyPath> _propertyPaths;
    std::string _errors;  // errors that Prepare() has found, separated by "; "
};

}  // namespace Engine
