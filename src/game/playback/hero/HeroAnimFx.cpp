#include "game/playback/hero/HeroAnimFx.h"

#include "engine/audio/AudioManager.h"
#include "engine/core/Time.h"
#include "engine/motion/Animator.h"
#include "engine/motion/TransformTweens.h"
#include "engine/render/MeshHolder.h"
#include "engine/render/ParticleSystem.h"
#include "engine/render/Ribbon.h"
#include "engine/render/Shader.h"
#include "engine/render/SkinnedRenderer.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "framework/core/SceneExtensions.h"
#include "framework/sequencing/sequencer/SequenceActions.h"
#include "framework/sequencing/sequencer/Sequencer.h"
#include "game/flow/GameWorldSkin.h"
#include "game/flow/manager/GameplayManager.h"
#include "game/flow/states/GameState.h"
#include "game/meta/GameplayScreenController.h"
#include "game/meta/settings/GraphicsManager.h"
#include "game/playback/effects/LevelFx.h"

using namespace Engine;
using namespace Orvik::SequenceActions;
using Orvik::Core::AGame;
using Orvik::Core::ExtensionMethods::SceneObjectExtensions;

namespace Kelmar::Characters::Hero {
namespace {

void Play(Ref<ParticleSystem> particles) {
    if (particles) particles->Play();
}

}  // namespace

void HeroAnimFx::Describe(TypeBuilder<HeroAnimFx>& type) {
    type.Base<Component>()
        .Field<&HeroAnimFx::_myAnimator>("_myAnimator")
        .Field<&HeroAnimFx::_renderer>("_renderer")
        .Field<&HeroAnimFx::_runParticles>("_runParticles")
        .Field<&HeroAnimFx::_landParticles>("_landParticles")
        .Field<&HeroAnimFx::_jumpParticles>("_jumpParticles")
        .Field<&HeroAnimFx::_reloadFx>("_reloadFx")
        .Field<&HeroAnimFx::wallJumpParticles>("wallJumpParticles")
        .Field<&HeroAnimFx::particleParent>("particleParent")
        .Field<&HeroAnimFx::trail>("trail")
        .Field<&HeroAnimFx::cloneTrail>("cloneTrail")
        .Field<&HeroAnimFx::throwFx>("throwFx")
        .Field<&HeroAnimFx::weapons>("weapons")
        .Field<&HeroAnimFx::yawTransform>("yawTransform")
        .Field<&HeroAnimFx::laserPivot>("laserPivot")
        .Field<&HeroAnimFx::aimLaser>("aimLaser")
        .Field<&HeroAnimFx::laserTrail>("laserTrail")
        .Callable<&HeroAnimFx::Step>("Step")
        .Callable<&HeroAnimFx::WallClimb>("WallClimb")
        .Callable<&HeroAnimFx::MagazineDrop>("MagazineDrop")
        .Callable<&HeroAnimFx::ReloadClick>("ReloadClick");
}

void HeroAnimFx::OnWake() {
    if (trail) GameplayScreenController::DoWhenScreenActive({this, &HeroAnimFx::FlyIn});
}
void HeroAnimFx::OnStart() {
    if (throwFx) throwFx->SetActive(false);
    if (laserTrail) laserTrail->GetSceneObject().SetActive(false);
    if (cloneTrail) StartRoutine(AfterimagesRoutine());
}

void HeroAnimFx::PlayBodySound(std::string_view soundGroup) const {
    AudioManager::Play(soundGroup, {.Position = SoundPosition::Following(&GetTransform())});
}
void HeroAnimFx::PlayGroundSound(std::string_view soundGroup) const {
    AudioManager::Play(soundGroup, {.Position = SoundPosition::At(GetTransform().Position() - Vec3(0, 1, 0))});
}
bool HeroAnimFx::HasSoftSounds() {
    const auto* gameplay = AGame::Service<Gameplay::GameplayManager>();
    return gameplay && gameplay->CurrentWorldSkin() && gameplay->CurrentWorldSkin()->HasSoftSounds();
}

void HeroAnimFx::Step() {
    Play(_runParticles);
    PlayGroundSound(HasSoftSounds() ? "step_soft" : "step_hard");
}
void HeroAnimFx::WallClimb(int) { Play(_runParticles); }
void HeroAnimFx::MagazineDrop() {
    for (const Ref<ParticleSystem>& particles : _reloadFx) Play(particles);
}
void HeroAnimFx::Land() {
    Play(_landParticles);
    PlayGroundSound(HasSoftSounds() ? "landing_soft" : "landing_hard");
}
void HeroAnimFx::Jump() {
    Play(_jumpParticles);
    PlayGroundSound("jump");
}
void HeroAnimFx::WallJump() {
    if (!wallJumpParticles.empty()) Play(wallJumpParticles.front());
    PlayGroundSound("jump");
}

void HeroAnimFx::Reload() {
    LevelFx* fx = LevelFx::Instance();
    if (fx && Gameplay::GameState::Current() != &Gameplay::GameState::Failed())  // no bubble once the level is lost
        fx->SpawnReloadBubble(GetTransform().Position() + Vec3(1.5f, 3, 0), particleParent);
    StartRoutine(ReloadRoutine());
    PlayBodySound("reload");
}
Routine HeroAnimFx::ReloadRoutine() {  // moves a band of light up his body
    static const int reload = Shader::Property("_Reload");
    constexpr float Top = 2.5f, Speed = 8.5f;
    float height = -1.5f;
    while (height < Top) {
        height += Time::UnscaledDelta() * Speed;
        PropertyBlock block = _renderer->PropertyOverrides();
        block.Set(reload, height);
        _renderer->SetPropertyOverrides(block);
        co_await NextFrame{};
    }
    _renderer->SetPropertyOverrides({});  // otherwise the light would stay above him and shine on raised hands and tall hats
    ResetWpnVisual();
}
void HeroAnimFx::ResetWpnVisual() { SceneObjectExtensions::SetActive(weapons, true); }

void HeroAnimFx::Throw(bool lastAmmo) {
    if (throwFx->IsActive()) _throwRoutine.Stop();
    _throwRoutine = StartRoutine(ThrowRoutine(lastAmmo));
}
Routine HeroAnimFx::ThrowRoutine(bool lastAmmo) {
    throwFx->SetActive(true);
    SceneObjectExtensions::SetActive(weapons, false);
    co_await RealSeconds(0.07);
    throwFx->SetActive(false);
    if (!lastAmmo) ResetWpnVisual();
}

void HeroAnimFx::SlowMoToggle(bool slowMoActive) {
    if (slowMoActive == _isSlowMoActive) return;
    _isSlowMoActive = slowMoActive;
    PlayBodySound(slowMoActive ? "time_slow" : "time_speed");
}

void HeroAnimFx::FlyIn() {
    constexpr int FLY_IN = Animator::Hash("FlyIn");
    Transform& body = GetTransform();
    const Vec3 finalPosition = body.LocalPosition();
    body.SetLocalPosition({0, 20, 0});
    body.SetLocalRotation(Math::FromEuler({0, 90, 0}));

    TweenSequence flight = Tweens::Sequence(*this);
    flight.AppendCallback([this] {
        PlayBodySound("landing_super");
        trail->SetActive(true);
    });
    flight.AppendInterval(0.1f);
    flight.AppendCallback([this] { _myAnimator->SetBool(FLY_IN, true); });
    flight.Append(Tweens::LocalMoveY(body, 0, 0.6f).SetEase(Ease::InQuad));
    flight.AppendCallback([this, finalPosition] {
        GetTransform().SetLocalPosition(finalPosition);
        _myAnimator->SetBool(FLY_IN, false);
        Play(_landParticles);
        if (LevelFx* fx = LevelFx::Instance()) fx->ShakeCamera();
    });
    flight.AppendInterval(0.37f);
    flight.Append(Tweens::LocalRotate(body, Vec3(0), 0.125f).SetEase(Ease::InOutCubic));
    flight.AppendCallback([this] { trail->SetActive(false); });

    auto* sequencer = AGame::Service<ISequencer>();
    if (!sequencer) return;  // without a sequencer, the flight starts at once
    const auto action = std::make_shared<Actions::TweenSequenceAction>(flight);
    action->StringID = "HeroFlyIn";
    sequencer->Append(action, "PopUps");
}

Routine HeroAnimFx::AimTrail() {
    constexpr int MaxPoints = 20;
    if (!aimLaser || !laserTrail || !laserPivot || !yawTransform) co_return;
    laserTrail->GetSceneObject().SetActive(true);
    // Relative to the hero's yaw, so that turning around does not count.
    const auto aimRotation = [this] { return glm::inverse(yawTransform->Rotation()) * laserPivot->Rotation(); };
    Quat last = aimRotation();
    std::vector<Vec3> points;
    for (;; co_await NextFrame{}) {
        const Quat current = aimRotation();
        if (Math::Angle(last, current) <= 0.01f) continue;
        points.clear();
        for (int i = 0; i < std::min(aimLaser->PointCount(), MaxPoints); ++i) points.push_back(aimLaser->Point(i));
        laserTrail->SetPoints(points);
        laserTrail->SetWidthMultiplier(aimLaser->WidthMultiplier());
        const Quat yaw = yawTransform->Rotation();
        const Quat change = yaw * current * glm::inverse(last) * glm::inverse(yaw);
        laserTrail->GetTransform().SetPosition(aimLaser->GetTransform().Position());
        laserTrail->GetTransform().SetRotation(change * aimLaser->GetTransform().Rotation());
        last = current;
    }
}

// Each time the body has moved or turned far enough, the oldest afterimage is replaced by a copy of the current pose.
Routine HeroAnimFx::AfterimagesRoutine() {
    constexpr float Distance = 1.2f, Angle = 90;
    static const int startTime = Shader::Property("_Start");
    struct Clone {
        Transform& Root;
        Held<Mesh> Shape;
        MeshRenderer& Renderer;
    };
    std::vector<Clone> clones;
    for (Transform& root : cloneTrail->Children()) {
        clones.push_back({root, Mesh::Make("Afterimage"), *Ref(root.Get<MeshRenderer>())});
        clones.back().Shape->MarkDynamic();
        Ref(root.Get<MeshHolder>())->SetMesh(clones.back().Shape);
    }
    if (clones.empty()) co_return;
    if (auto* graphics = AGame::Service<GraphicsManager>()) TrailEnabled = graphics->TrailSettings().Value();

    const Transform& body = _renderer->GetTransform();
    Vec3 lastPosition = body.Position();
    Quat lastRotation = body.Rotation();
    std::size_t next = 0;
    for (;; co_await NextFrame{}) {
        cloneTrail->GetSceneObject().SetActive(TrailEnabled);
        if (!_isSlowMoActive) {  // most of the distance counts as covered, so that the first afterimage appears soon
            lastPosition = body.Position() + Vec3(0, 0, 0.9f * Distance);
            lastRotation = body.Rotation();
            continue;
        }
        const Vec3 movement = body.Position() - lastPosition;
        if (glm::length(movement) <= Distance && Math::Angle(lastRotation, body.Rotation()) <= Angle) continue;
        lastPosition += Math::Normalize(movement) * Distance;
        lastRotation = body.Rotation();
        if (!TrailEnabled) continue;
        const Clone& clone = clones[next];
        next = (next + 1) % clones.size();
        _renderer->Bake(*clone.Shape);
        clone.Root.SetPosition(body.Position());
        clone.Root.SetRotation(body.Rotation());
        PropertyBlock block;
        block.Set(startTime, Shader::Time());
        clone.Renderer.SetPropertyOverrides(block);
    }
}

}  // namespace Kelmar::Characters::Hero

namespace Kelmar {

void PlayFxBehaviour::Describe(TypeBuilder<PlayFxBehaviour>& type) {
    type.Base<AnimatorStateBehaviour>()
        .Field<&PlayFxBehaviour::jump>("jump")
        .Field<&PlayFxBehaviour::land>("land")
        .Field<&PlayFxBehaviour::walljump>("walljump")
        .Field<&PlayFxBehaviour::reload>("reload");
}
void PlayFxBehaviour::OnStateEntered(Animator& animator) {
    auto* fx = animator.Get<Characters::Hero::HeroAnimFx>();
    if (!fx) return;
    if (jump) fx->Jump();
    if (land) fx->Land();
    if (walljump) fx->WallJump();
    if (reload) fx->Reload();
}

}  // namespace Kelmar
