#pragma once
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/motion/AnimationClip.h"

namespace Engine {
class Animator;

// Listens to the states it is authored in; the machine is the layer. Shared by all animators with that controller.
class AnimatorStateBehaviour {
public:
    static void Describe(TypeBuilder<AnimatorStateBehaviour>& type);
    virtual ~AnimatorStateBehaviour() = default;
    virtual void OnStateEntered(Animator&) {}
    virtual void OnStateLeft(Animator&) {}
    virtual void OnMachineEntered(Animator&) {}  // with the first update after wake, Reset or a new activation
    virtual void OnMachineLeft(Animator&) {}     // deactivated or destroyed
};

// How an animator's parameters choose and mix clips. What content names by text is resolved to the numbers beside it when the file
// has been read; 'none' is -1.
struct StateClip {
    static void Describe(TypeBuilder<StateClip>& type);
    Ref<AnimationClip> _Clip;
    std::string _Parameter;  // weight: parameter / _To, held in 0..1; without one it takes what the others leave
    float _To = 1;

    int Parameter = -1;
    std::vector<int> Slots;  // of each track
};
struct AnimatorState {
    static void Describe(TypeBuilder<AnimatorState>& type);
    std::string _Name;
    std::vector<StateClip> _Clips;
    std::vector<std::shared_ptr<AnimatorStateBehaviour>> _Behaviours;
    std::string _Pace;  // a parameter: how fast its time passes; without one, 1

    int Pace = -1;
    float Length = 0;
    bool Ends = true;  // has a clip that does not loop, or none
};
struct AnimatorCondition {
    static void Describe(TypeBuilder<AnimatorCondition>& type);
    std::string _Parameter;
    std::optional<float> _Above, _Below;

    int Parameter = -1;
};
struct AnimatorTransition {  // the first one whose source, conditions and trigger hold is taken
    static void Describe(TypeBuilder<AnimatorTransition>& type);
    std::string _From, _To;  // from "": any state, the present one only with a trigger
    std::vector<AnimatorCondition> _When;
    std::string _Trigger;
    bool _AtEnd = false;  // of a clip that does not loop
    float _Fade = 0.1f;   // seconds

    int From = -1, To = -1, Trigger = -1;
};
struct AnimatorLayer {  // the first state is the entry
    static void Describe(TypeBuilder<AnimatorLayer>& type);
    std::string _Name;
    float _Weight = 1;  // where it starts
    bool _InverseKinematics = false;
    std::vector<AnimatorState> _States;
    std::vector<AnimatorTransition> _Transitions;
};

//     { "type": "AnimatorController", "_Like": "@Animations/Window", "_Instead": { "Opening": "@Animations/Ui/SlideIn" } }
//
// is another controller with one state's clip exchanged.
class AnimatorController : public DataAsset {
public:
    struct Parameter {
        std::string Name;
        int Hash;
        float Start;
    };
    struct Slot {  // one channel of one object that any of the clips moves
        std::string Object;
        ClipChannel Channel;
    };
    static void Describe(TypeBuilder<AnimatorController>& type);

    const std::vector<Parameter>& Parameters() const { return _parameters; }  // triggers last
    const std::vector<AnimatorLayer>& Layers() const { return _Layers; }
    const std::vector<Slot>& Slots() const { return _slots; }
    int FindParameter(int hash) const;

private:
    void Prepare();
    void TakeOver(const AnimatorController& other);
    void AddParameter(const std::string& name, float start);
    int ParameterNamed(const std::string& name);
    int SlotOf(const ClipTrack& track);
    void PrepareState(AnimatorState& state);
    void PrepareTransition(AnimatorTransition& transition, const AnimatorLayer& layer);

    Ref<AnimatorController> _Like;
    OrderedMap<std::string, Ref<AnimationClip>> _Instead;  // by the names of states
    OrderedMap<std::string, float> _Parameters;
    std::vector<std::string> _Triggers;
    std::vector<AnimatorLayer> _Layers;

    std::vector<Parameter> _parameters;
    std::vector<Slot> _slots;
    std::string _faults;  // while it is prepared
};

}  // namespace Engine
