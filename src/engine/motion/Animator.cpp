#include "engine/motion/Animator.h"

#include "engine/core/Resettable.h"
#include "engine/core/TryOrLog.h"
#include "engine/motion/ActiveComponentList.h"
#include "engine/motion/AnimatorInstance.h"
#include "engine/motion/InverseKinematics.h"
#include "engine/scene/SceneObject.h"

namespace Engine {
namespace {

ActiveComponentList<Animator>& EnabledAnimators() {
    static constinit Resettable<ActiveComponentList<Animator>> list;
    return *list;
}

}  // namespace

Animator::Animator() = default;
Animator::~Animator() = default;

void Animator::Describe(TypeBuilder<Animator>& type) {
    type.Base<Component>()
        .Field<&Animator::_Controller>("_Controller")
        .Field<&Animator::_IgnoreTimeScale>("_IgnoreTimeScale")
        .Field<&Animator::_DisabledPose>("_DisabledPose");
}

AnimatorInstance* Animator::GetOrCreateInstance() const {
    if (!_instance && _Controller) _instance = std::make_unique<AnimatorInstance>(const_cast<Animator&>(*this), _Controller);
    return _instance.get();
}

// ---- Component hooks

void Animator::OnWake() { GetOrCreateInstance(); }
void Animator::OnEnable() { EnabledAnimators().Add(*this); }

void Animator::OnDisable() {
    EnabledAnimators().Remove(*this);
    const bool isObjectDeactivated = !GetSceneObject().IsActiveInHierarchy();
    if (isObjectDeactivated) {
        if (_instance) _instance->LeaveMachine();
    } else if (_DisabledPose) {
        for (const ClipTrack& track : _DisabledPose->Tracks())
            AnimatedProperty(GetTransform(), track.Object, track.Channel).Write(track.Evaluate(0));
    }
}

void Animator::OnDestroy() {
    if (_instance) _instance->LeaveMachine();
}

void Animator::UpdateAll(float delta, float unscaledDelta) {
    EnabledAnimators().ForEach([&](Animator& animator) { animator.Update(animator._IgnoreTimeScale ? unscaledDelta : delta); });
}

void Animator::Update(float delta) {
    AnimatorInstance* instance = GetOrCreateInstance();
    if (!instance) return;
    instance->Update(delta);
    TryOrLog([&] { DispatchInverseKinematics(instance->Controller().Layers()); }, this);
    if (_inverseKinematics) _inverseKinematics->Solve();
    instance->RunQueuedCallbacks();
}

void Animator::DispatchInverseKinematics(const std::vector<AnimatorLayer>& layers) {
    for (std::size_t i = 0; i < layers.size(); ++i)
        if (layers[i]._InverseKinematics) _signalInverseKinematics.Dispatch(static_cast<int>(i));
}

InverseKinematics& Animator::GetOrCreateInverseKinematics() {
    if (!_inverseKinematics) _inverseKinematics = std::make_unique<InverseKinematics>(GetTransform());
    return *_inverseKinematics;
}
void Animator::SetLookGoal(const LookGoal& goal) { GetOrCreateInverseKinematics().CurrentLookGoal = goal; }
void Animator::SetHandGoal(Side side, const HandGoal& goal) { GetOrCreateInverseKinematics().HandGoals[static_cast<int>(side)] = goal; }

// ---- Parameters, layers and states

void Animator::SetFloat(int id, float value) {
    if (AnimatorInstance* instance = GetOrCreateInstance()) instance->SetParameter(id, value);
}

std::vector<std::string> Animator::ParameterNames() const {
    std::vector<std::string> names;
    if (_Controller)
        for (const AnimatorController::Parameter& parameter : _Controller->Parameters()) names.push_back(parameter.Name);
    return names;
}

int Animator::LayerIndex(std::string_view name) const {
    AnimatorInstance* instance = GetOrCreateInstance();
    return instance ? instance->FindLayer(name) : -1;
}

float Animator::LayerWeight(int layer) const {
    AnimatorInstance* instance = GetOrCreateInstance();
    return instance ? instance->Weight(layer) : 0;
}

void Animator::SetLayerWeight(int layer, float weight) {
    if (AnimatorInstance* instance = GetOrCreateInstance()) instance->SetWeight(layer, weight);
}

void Animator::Play(std::string_view state) {
    if (AnimatorInstance* instance = GetOrCreateInstance()) instance->Play(state);
}

void Animator::Reset() {
    if (AnimatorInstance* instance = GetOrCreateInstance()) instance->Reset();
}

}  // namespace Engine
