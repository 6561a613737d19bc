#include "engine/motion/AnimatorController.h"

#include "engine/core/Error.h"
#include "engine/motion/Animator.h"

namespace Engine {

void AnimatorStateBehaviour::Describe(TypeBuilder<AnimatorStateBehaviour>&) {}

void StateClip::Describe(TypeBuilder<StateClip>& type) {
    type.Field<&StateClip::_Clip>("_Clip").Field<&StateClip::_Parameter>("_Parameter").Field<&StateClip::_To>("_To");
}

void AnimatorState::Describe(TypeBuilder<AnimatorState>& type) {
    type.Field<&AnimatorState::_Name>("_Name")
        .Field<&AnimatorState::_Clips>("_Clips")
        .Field<&AnimatorState::_Behaviours>("_Behaviours")
        .Field<&AnimatorState::_Pace>("_Pace");
}

void AnimatorCondition::Describe(TypeBuilder<AnimatorCondition>& type) {
    type.Field<&AnimatorCondition::_Parameter>("_Parameter")
        .Field<&AnimatorCondition::_Above>("_Above")
        .Field<&AnimatorCondition::_Below>("_Below");
}

void AnimatorTransition::Describe(TypeBuilder<AnimatorTransition>& type) {
    type.Field<&AnimatorTransition::_From>("_From")
        .Field<&AnimatorTransition::_To>("_To")
        .Field<&AnimatorTransition::_When>("_When")
        .Field<&AnimatorTransition::_Trigger>("_Trigger")
        .Field<&AnimatorTransition::_AtEnd>("_AtEnd")
        .Field<&AnimatorTransition::_Fade>("_Fade");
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
        .Field<&AnimatorController::_Like>("_Like")
        .Field<&AnimatorController::_Instead>("_Instead")
        .Field<&AnimatorController::_Parameters>("_Parameters")
        .Field<&AnimatorController::_Triggers>("_Triggers")
        .Field<&AnimatorController::_Layers>("_Layers")
        .AfterFill<&AnimatorController::Prepare>();
}

int AnimatorController::FindParameter(int hash) const {
    for (std::size_t i = 0; i < _allParameters.size(); ++i)
        if (_allParameters[i].Hash == hash) return static_cast<int>(i);
    return -1;
}

// ---- Resolving names to indices

// Skips invalid entries and reports all errors in one exception.
void AnimatorController::Prepare() {
    _allParameters.clear();
    _slots.clear();
    _errors.clear();
    if (_Like) CopyFrom(*_Like);
    for (const auto& [name, start] : _Parameters) AddParameter(name, start);
    for (const std::string& name : _Triggers) AddParameter(name, 0);
    for (AnimatorLayer& layer : _Layers) {
        if (layer._States.empty()) layer._States.emplace_back();
        for (AnimatorState& state : layer._States) PrepareState(state);
        for (AnimatorTransition& transition : layer._Transitions) PrepareTransition(transition, layer);
    }
    if (_errors.empty()) return;
    _errors.resize(_errors.size() - 2);  // without the last "; "
    throw FormatError(std::exchange(_errors, {}));
}

void AnimatorController::CopyFrom(const AnimatorController& other) {
    _Parameters = other._Parameters;
    _Triggers = other._Triggers;
    _Layers = other._Layers;
    for (const auto& [name, clip] : _Instead) {
        bool isFound = false;
        for (AnimatorLayer& layer : _Layers)
            for (AnimatorState& state : layer._States)
                if (state._Name == name) {
                    state._Clips = {StateClip{clip}};
                    isFound = true;
                }
        if (!isFound) _errors += "'" + other.Name() + "' has no state '" + name + "'; ";
    }
}

void AnimatorController::AddParameter(const std::string& name, float start) {
    const int hash = Animator::Hash(name);
    const int existing = FindParameter(hash);
    if (existing >= 0)
        _errors += "the parameters '" + _allParameters[existing].Name + "' and '" + name + "' cannot be told apart; ";
    else
        _allParameters.push_back({name, hash, start});
}

int AnimatorController::ResolveParameter(const std::string& name) {
    if (name.empty()) return -1;
    const int index = FindParameter(Animator::Hash(name));
    if (index < 0) _errors += "there is no parameter '" + name + "'; ";
    return index;
}

int AnimatorController::FindOrAddSlot(const ClipTrack& track) {
    for (std::size_t i = 0; i < _slots.size(); ++i)
        if (_slots[i].Object == track.Object && _slots[i].Channel == track.Channel) return static_cast<int>(i);
    _slots.push_back({track.Object, track.Channel});
    return static_cast<int>(_slots.size()) - 1;
}

void AnimatorController::PrepareState(AnimatorState& state) {
    std::erase_if(state._Clips, [](const StateClip& clip) { return !clip._Clip; });
    state.SpeedParameterIndex = ResolveParameter(state._Pace);
    state.Length = 0;
    state.CanEnd = state._Clips.empty();
    for (StateClip& clip : state._Clips) {
        clip.ParameterIndex = ResolveParameter(clip._Parameter);
        if (clip._To == 0) {
            _errors += "the state '" + state._Name + "' has a clip whose '_To' is 0; ";
            clip._To = 1;
        }
        clip.SlotIndices.clear();
        for (const ClipTrack& track : clip._Clip->Tracks()) clip.SlotIndices.push_back(FindOrAddSlot(track));
        if (clip._Clip->Loops()) continue;
        state.CanEnd = true;
        state.Length = std::max(state.Length, clip._Clip->Length());
    }
}

void AnimatorController::PrepareTransition(AnimatorTransition& transition, const AnimatorLayer& layer) {
    const auto findState = [&](const std::string& name) {
        for (std::size_t i = 0; i < layer._States.size(); ++i)
            if (layer._States[i]._Name == name) return static_cast<int>(i);
        _errors += "the layer '" + layer._Name + "' has no state '" + name + "'; ";
        return -1;
    };
    transition.ToIndex = findState(transition._To);
    transition.FromIndex = transition._From.empty() ? -1 : findState(transition._From);
    if (!transition._From.empty() && transition.FromIndex < 0) transition.ToIndex = -1;  // an invalid transition is never taken
    transition.TriggerIndex = ResolveParameter(transition._Trigger);
    if (!transition._Trigger.empty() && transition.TriggerIndex < 0) transition.ToIndex = -1;
    for (AnimatorCondition& condition : transition._When) {
        condition.ParameterIndex = ResolveParameter(condition._Parameter);
        if (condition.ParameterIndex < 0) transition.ToIndex = -1;
    }
}

}  // namespace Engine
