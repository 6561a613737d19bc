#include "engine/motion/AnimatorController.h"

#include "engine/core/Error.h"
#include "engine/motion/Animator.h"

namespace Engine {
namespace {

// Returns true if the transition contains the name of a state or parameter that does not exist. An empty _FromState means any state, and an
// empty _Trigger means that no trigger is needed, so their indices are -1 without an error.
bool HasUnknownName(const AnimatorTransition& transition) {
    const bool isFromStateUnknown = !transition._FromState.empty() && transition.FromStateIndex < 0;
    const bool isTriggerUnknown = !transition._Trigger.empty() && transition.TriggerIndex < 0;
    if (transition.ToStateIndex < 0 || isFromStateUnknown || isTriggerUnknown) return true;

    for (const AnimatorCondition& condition : transition._Conditions)
        if (condition.ParameterIndex < 0) return true;
    return false;
}

}  // namespace

void AnimatorStateBehaviour::Describe(TypeBuilder<AnimatorStateBehaviour>&) {}

void StateClip::Describe(TypeBuilder<StateClip>& type) {
    type.Field<&StateClip::_Clip>("_Clip").Field<&StateClip::_Parameter>("_Parameter").Field<&StateClip::_FullWeightValue>("_To");
}

void AnimatorState::Describe(TypeBuilder<AnimatorState>& type) {
    type.Field<&AnimatorState::_Name>("_Name")
        .Field<&AnimatorState::_Clips>("_Clips")
        .Field<&AnimatorState::_Behaviours>("_Behaviours")
        .Field<&AnimatorState::_SpeedParameter>("_Pace");
}

void AnimatorCondition::Describe(TypeBuilder<AnimatorCondition>& type) {
    type.Field<&AnimatorCondition::_Parameter>("_Parameter")
        .Field<&AnimatorCondition::_Above>("_Above")
        .Field<&AnimatorCondition::_Below>("_Below");
}

void AnimatorTransition::Describe(TypeBuilder<AnimatorTransition>& type) {
    type.Field<&AnimatorTransition::_FromState>("_From")
        .Field<&AnimatorTransition::_ToState>("_To")
        .Field<&AnimatorTransition::_Conditions>("_When")
        .Field<&AnimatorTransition::_Trigger>("_Trigger")
        .Field<&AnimatorTransition::_WaitsForEnd>("_AtEnd")
        .Field<&AnimatorTransition::_FadeDuration>("_Fade");
}

void AnimatorLayer::Describe(TypeBuilder<AnimatorLayer>& type) {
    type.Field<&AnimatorLayer::_Name>("_Name")
        .Field<&AnimatorLayer::_Weight>("_Weight")
        .Field<&AnimatorLayer::_InverseKinematics>("_InverseKinematics")
        .Field<&AnimatorLayer::_States>("_States")
        .Field<&AnimatorLayer::_Transitions>("_Transitions");
}

void AnimatorController::Describe(TypeBuilder<AnimatorController>& type) {
    type.Base<DataAsset>()
        .Field<&AnimatorController::_BaseController>("_Like")
        .Field<&AnimatorController::_ReplacementClips>("_Instead")
        .Field<&AnimatorController::_Parameters>("_Parameters")
        .Field<&AnimatorController::_Triggers>("_Triggers")
        .Field<&AnimatorController::_Layers>("_Layers")
        .AfterFieldsLoaded<&AnimatorController::Prepare>();
}

int AnimatorLayer::FindState(std::string_view name) const {
    for (std::size_t i = 0; i < _States.size(); ++i)
        if (_States[i]._Name == name) return static_cast<int>(i);
    return -1;
}

int AnimatorController::FindParameter(int hash) const {
    for (std::size_t i = 0; i < _allParameters.size(); ++i)
        if (_allParameters[i].Hash == hash) return static_cast<int>(i);
    return -1;
}

// ---- Resolving names to indices

// Called after loading. Collects the errors of the whole controller and throws them as one exception.
void AnimatorController::Prepare() {
    _allParameters.clear();
    _propertyPaths.clear();
    _errors.clear();

    if (_BaseController) CopyFrom(*_BaseController);

    // Add the parameters first, because the states and transitions refer to them. A trigger is a parameter that starts with 0.
    for (const auto& [name, initialValue] : _Parameters) AddParameter(name, initialValue);
    for (const std::string& name : _Triggers) AddParameter(name, 0);

    for (AnimatorLayer& layer : _Layers) {
        if (layer._States.empty()) layer._States.emplace_back();  // a layer needs at least one state
        for (AnimatorState& state : layer._States) PrepareState(state);
        for (AnimatorTransition& transition : layer._Transitions) PrepareTransition(transition, layer);
    }

    if (!_errors.empty()) throw FormatError(_errors);
}

void AnimatorController::AddError(const std::string& error) {
    if (!_errors.empty()) _errors += "; ";
    _errors += error;
}

void AnimatorController::CopyFrom(const AnimatorController& other) {
    _Parameters = other._Parameters;
    _Triggers = other._Triggers;
    _Layers = other._Layers;
    for (const auto& [stateName, clip] : _ReplacementClips) ReplaceClip(stateName, clip);
}

void AnimatorController::ReplaceClip(const std::string& stateName, Ref<AnimationClip> clip) {
    bool isFound = false;
    for (AnimatorLayer& layer : _Layers) {
        for (AnimatorState& state : layer._States) {
            if (state._Name != stateName) continue;
            state._Clips = {StateClip{clip}};
            isFound = true;
        }
    }

    if (!isFound) AddError("'" + _BaseController->Name() + "' has no state '" + stateName + "'");
}

void AnimatorController::AddParameter(const std::string& name, float initialValue) {
    const int hash = Animator::Hash(name);
    const int existingIndex = FindParameter(hash);
    if (existingIndex >= 0)
        AddError("the parameters '" + _allParameters[existingIndex].Name + "' and '" + name + "' have the same hash");
    else
        _allParameters.push_back({name, hash, initialValue});
}

int AnimatorController::ResolveParameter(const std::string& name) {
    if (name.empty()) return -1;
    const int index = FindParameter(Animator::Hash(name));
    if (index < 0) AddError("there is no parameter '" + name + "'");
    return index;
}

int AnimatorController::ResolveState(const std::string& name, const AnimatorLayer& layer) {
    const int index = layer.FindState(name);
    if (index < 0) AddError("the layer '" + layer._Name + "' has no state '" + name + "'");
    return index;
}

int AnimatorController::FindOrAddProperty(const ClipTrack& track) {
    for (std::size_t i = 0; i < _propertyPaths.size(); ++i)
        if (_propertyPaths[i].Object == track.Object && _propertyPaths[i].Channel == track.Channel) return static_cast<int>(i);
    _propertyPaths.push_back({track.Object, track.Channel});
    return static_cast<int>(_propertyPaths.size()) - 1;
}

void AnimatorController::PrepareState(AnimatorState& state) {
    std::erase_if(state._Clips, [](const StateClip& clip) { return !clip._Clip; });
    state.SpeedParameterIndex = ResolveParameter(state._SpeedParameter);
    for (StateClip& clip : state._Clips) PrepareClip(clip, state);

    // A state ends with its longest clip that does not loop. A state without clips ends at once.
    state.Length = 0;
    state.CanEnd = state._Clips.empty();
    for (const StateClip& clip : state._Clips) {
        if (clip._Clip->Loops()) continue;
        state.CanEnd = true;
        state.Length = std::max(state.Length, clip._Clip->Length());
    }
}

void AnimatorController::PrepareClip(StateClip& clip, const AnimatorState& state) {
    clip.ParameterIndex = ResolveParameter(clip._Parameter);

    // The parameter is divided by _FullWeightValue, which is called "_To" in the JSON file.
    if (clip._FullWeightValue == 0) {
        AddError("the state '" + state._Name + "' has a clip whose '_To' is 0");
        clip._FullWeightValue = 1;
    }

    // Remember which animated property belongs to each track of the clip.
    clip.PropertyIndices.clear();
    for (const ClipTrack& track : clip._Clip->Tracks()) clip.PropertyIndices.push_back(FindOrAddProperty(track));
}

void AnimatorController::PrepareTransition(AnimatorTransition& transition, const AnimatorLayer& layer) {
    constexpr int anyState = -1;
    transition.ToStateIndex = ResolveState(transition._ToState, layer);
    transition.FromStateIndex = transition._FromState.empty() ? anyState : ResolveState(transition._FromState, layer);
    transition.TriggerIndex = ResolveParameter(transition._Trigger);
    for (AnimatorCondition& condition : transition._Conditions) condition.ParameterIndex = ResolveParameter(condition._Parameter);

    if (HasUnknownName(transition)) transition.ToStateIndex = -1;  // the transition is then never taken
}

}  // namespace Engine
