#pragma once
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/motion/AnimationClip.h"

namespace Engine {
class Animator;

// Base class for code that reacts to the animator states in which content lists it. "Machine" means the layer of that state. One instance
// is shared by all animators that use the controller.
class AnimatorStateBehaviour {
public:
    static void Describe(TypeBuilder<AnimatorStateBehaviour>& type);
    virtual ~AnimatorStateBehaviour() = default;
    virtual void OnStateEntered(Animator&) {}
    virtual void OnStateLeft(Animator&) {}
    virtual void OnMachineEntered(Animator&) {}  // in the first update after OnWake, Animator::Reset or reactivation
    virtual void OnMachineLeft(Animator&) {}     // when the object of the animator is deactivated or destroyed
};

// The parts of an AnimatorController. Fields with an underscore are authored; the others are derived from them after loading. An index is
// -1 if the authored name is empty or unknown.
struct StateClip {
    static void Describe(TypeBuilder<StateClip>& type);
    Ref<AnimationClip> _Clip;
    std::string _Parameter;  // clip weight = parameter / _To, clamped to 0..1; clips without a parameter share the remaining weight
    float _To = 1;

    int ParameterIndex = -1;
    std::vector<int> SlotIndices;  // for each track of the clip, its index in AnimatorController::Slots()
};
struct AnimatorState {
    static void Describe(TypeBuilder<AnimatorState>& type);
    std::string _Name;
    std::vector<StateClip> _Clips;
    std::vector<std::shared_ptr<AnimatorStateBehaviour>> _Behaviours;
    std::string _Pace;  // parameter used as playback speed; empty for normal speed

    int SpeedParameterIndex = -1;
    float Length = 0;    // of the longest clip that does not loop
    bool CanEnd = true;  // false if all clips loop; _AtEnd transitions are then never taken
};
struct AnimatorCondition {
    static void Describe(TypeBuilder<AnimatorCondition>& type);
    std::string _Parameter;
    std::optional<float> _Above, _Below;

    int ParameterIndex = -1;
};
// In each update, a layer takes its first transition whose source state, conditions and trigger match.
struct AnimatorTransition {
    static void Describe(TypeBuilder<AnimatorTransition>& type);
    std::string _From, _To;  // an empty _From means any state; only a trigger can then restart the current state
    std::vector<AnimatorCondition> _When;
    std::string _Trigger;
    bool _AtEnd = false;  // waits until all clips that do not loop have ended
    float _Fade = 0.1f;   // duration in seconds

    int FromIndex = -1, ToIndex = -1, TriggerIndex = -1;
};
struct AnimatorLayer {  // starts in its first state
    static void Describe(TypeBuilder<AnimatorLayer>& type);
    std::string _Name;
    float _Weight = 1;                // initial value
    bool _InverseKinematics = false;  // dispatches Animator::SignalInverseKinematics
    std::vector<AnimatorState> _States;
    std::vector<AnimatorTransition> _Transitions;
};

// The state machines that choose and blend the clips of an Animator, depending on its parameters. A controller can be a copy of another one
// in which some states play different clips:
//
//     { "type": "AnimatorController", "_Like": "@Animations/Window", "_Instead": { "Opening": "@Animations/Ui/SlideIn" } }
class AnimatorController : public DataAsset {
public:
    struct Parameter {
        std::string Name;
        int Hash;
        float InitialValue;
    };
    struct Slot {  // a channel of an object that at least one clip animates
        std::string Object;
        ClipChannel Channel;
    };
    static void Describe(TypeBuilder<AnimatorController>& type);

    const std::vector<Parameter>& Parameters() const { return _allParameters; }  // triggers last
    const std::vector<AnimatorLayer>& Layers() const { return _Layers; }
    const std::vector<Slot>& Slots() const { return _slots; }
    int FindParameter(int hash) const;

private:
    void Prepare();  // called after loading
    void CopyFrom(const AnimatorController& other);
    void AddParameter(const std::string& name, float start);
    int ResolveParameter(const std::string& name);
    int FindOrAddSlot(const ClipTrack& track);
    void PrepareState(AnimatorState& state);
    void PrepareTransition(AnimatorTransition& transition, const AnimatorLayer& layer);

    Ref<AnimatorController> _Like;
    OrderedMap<std::string, Ref<AnimationClip>> _Instead;  // clips by the names of the states that play them
    OrderedMap<std::string, float> _Parameters;
    std::vector<std::string> _Triggers;
    std::vector<AnimatorLayer> _Layers;

    std::vector<Parameter> _allParameters;
    std::vector<Slot> _slots;
    std::string _errors;  // collected by Prepare(), separated by "; "
};

}  // namespace Engine
