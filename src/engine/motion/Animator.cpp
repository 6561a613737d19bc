#include "engine/motion/Animator.h"

#include "engine/core/Guarded.h"
#include "engine/core/ProcessState.h"
#include "engine/motion/AnimatorBody.h"
#include "engine/motion/InverseKinematics.h"
#include "engine/motion/RunningList.h"
#include "engine/scene/SceneObject.h"

namespace Engine {
namespace {

RunningList<Animator>& Running() {
    static constinit ProcessState<RunningList<Animator>> list;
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

AnimatorBody* Animator::Body() const {
    if (!_body && _Controller) _body = std::make_unique<AnimatorBody>(const_cast<Animator&>(*this), _Controller);
    return _body.get();
}

// ---- Component hooks

void Animator::OnWake() { Body(); }
void Animator::OnEnable() { Running().Add(*this); }

void Animator::OnDisable() {
    Running().Remove(*this);
    if (!GetSceneObject().IsActiveInHierarchy()) {
        if (_body) _body->LeaveMachine();
    } else if (_DisabledPose) {
        for (const ClipTrack& track : _DisabledPose->Tracks())
            AnimatedProperty(GetTransform(), track.Object, track.Channel).Write(track.At(0));
    }
}

void Animator::OnDestroy() {
    if (_body) _body->LeaveMachine();
}

void Animator::UpdateAll(float delta, float unscaledDelta) {
    Running().ForEach([&](Animator& animator) {
        AnimatorBody* body = animator.Body();
        if (!body) return;
        body->Update(animator._IgnoreTimeScale ? unscaledDelta : delta);
        const std::vector<AnimatorLayer>& layers = body->Controller().Layers();
        const auto dispatchInverseKinematics = [&] {
            for (std::size_t i = 0; i < layers.size(); ++i)
                if (layers[i]._InverseKinematics) animator._signalInverseKinematics.Dispatch(static_cast<int>(i));
        };
        Guarded(dispatchInverseKinematics, &animator);
        if (animator._goals) animator._goals->Solve();
        body->RunQueuedCalls();
    });
}

BodyGoals& Animator::Goals() {
    if (!_goals) _goals = std::make_unique<BodyGoals>(GetTransform());
    return *_goals;
}
void Animator::SetLook(const LookGoal& goal) { Goals().Look = goal; }
void Animator::SetHand(Side side, const HandGoal& goal) { Goals().Hands[static_cast<int>(side)] = goal; }

// ---- Parameters, layers and states

void Animator::SetFloat(int id, float value) {
    if (AnimatorBody* body = Body()) body->SetParameter(id, value);
}

std::vector<std::string> Animator::ParameterNames() const {
    std::vector<std::string> names;
    if (_Controller)
        for (const AnimatorController::Parameter& parameter : _Controller->Parameters()) names.push_back(parameter.Name);
    return names;
}

int Animator::LayerIndex(std::string_view name) const {
    AnimatorBody* body = Body();
    return body ? body->FindLayer(name) : -1;
}

float Animator::LayerWeight(int layer) const {
    AnimatorBody* body = Body();
    return body ? body->Weight(layer) : 0;
}

void Animator::SetLayerWeight(int layer, float weight) {
    if (AnimatorBody* body = Body()) body->SetWeight(layer, weight);
}

void Animator::Play(std::string_view state) {
    if (AnimatorBody* body = Body()) body->Play(state);
}

void Animator::Reset() {
    if (AnimatorBody* body = Body()) body->Reset();
}

}  // namespace Engine
