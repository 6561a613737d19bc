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
#include "game/meta/GameplayScreenController.h"
#include "game/meta/settings/GraphicsManager.h"
#include "game/playback/effects/LevelFx.h"

using namespace Engine;
using namespace Orvik::SequenceActions;
using Orvik::Core::AGame;
using Orvik::Core::ExtensionMethods::SceneObjectExtensions;

namespace Kelmar::Characters::Hero {
namespace {

void PlayIfSet(Ref<ParticleSystem> particles) {
    if (particles) particles->Play();
}

// A copy of the hero's mesh in an earlier pose.
struct Afterimage {
    Transform& Root;
    StrongRef<Mesh> BakedMesh;
    MeshRenderer& Renderer;
};

// Gives each child of `parent` a mesh of its own, into which poses can be baked.
std::vector<Afterimage> CreateAfterimages(const Transform& parent) {
    std::vector<Afterimage> afterimages;
    for (Transform& child : parent.Children()) {
        const StrongRef<Mesh> mesh = Mesh::Make("Afterimage");
        mesh->MarkDynamic();
        afterimages.push_back({child, mesh, *Ref(child.Get<MeshRenderer>())});
        Ref(child.Get<MeshHolder>())->SetMesh(mesh);
    }
    return afterimages;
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
    PlayIfSet(_runParticles);
    PlayGroundSound(HasSoftSounds() ? "step_soft" : "step_hard");
}
void HeroAnimFx::WallClimb(int) { PlayIfSet(_runParticles); }
void HeroAnimFx::MagazineDrop() {
    for (const Ref<ParticleSystem>& particles : _reloadFx) PlayIfSet(particles);
}
void HeroAnimFx::Land() {
    PlayIfSet(_landParticles);
    PlayGroundSound(HasSoftSounds() ? "landing_soft" : "landing_hard");
}
void HeroAnimFx::Jump() {
    PlayIfSet(_jumpParticles);
    PlayGroundSound("jump");
}
void HeroAnimFx::WallJump() {
    if (!wallJumpParticles.empty()) PlayIfSet(wallJumpParticles.front());
    PlayGroundSound("jump");
}

void HeroAnimFx::Reload() {
    constexpr Vec3 BubbleOffset{1.5f, 3, 0};
    if (LevelFx* fx = LevelFx::Instance()) fx->SpawnReloadBubble(GetTransform().Position() + BubbleOffset, particleParent);
    StartRoutine(ReloadRoutine());
    PlayBodySound("reload");
}

Routine HeroAnimFx::ReloadRoutine() {
    static const int RELOAD = Shader::Property("_Reload");
    constexpr float StartHeight = -1.5f, EndHeight = 2.5f, Speed = 8.5f;

    // Move a band of light up the hero's body.
    float height = StartHeight;
    while (height < EndHeight) {
        height += Time::UnscaledDelta() * Speed;
        PropertyBlock block = _renderer->PropertyOverrides();
        block.Set(RELOAD, height);
        _renderer->SetPropertyOverrides(block);
        co_await NextFrame{};
    }

    // Remove the light, which would otherwise stay above the hero.
    _renderer->SetPropertyOverrides({});
    ResetWpnVisual();  // shows the weapon again if the hero has thrown it
}
void HeroAnimFx::ResetWpnVisual() { SceneObjectExtensions::SetActive(weapons, true); }

void HeroAnimFx::Throw(bool lastAmmo) {
    const bool isThrowing = throwFx->IsActive();
    if (isThrowing) _throwRoutine.Stop();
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
    constexpr float StartHeight = 20;
    constexpr float SecondsBeforeFall = 0.1f, FallSeconds = 0.6f, SecondsAfterLanding = 0.37f, TurnSeconds = 0.125f;
    const Quat towardsPlayer = Math::FromEuler({0, 90, 0});
    Transform& body = GetTransform();
    const Vec3 finalPosition = body.LocalPosition();

    // The hero starts high above the level and faces the camera.
    body.SetLocalPosition({0, StartHeight, 0});
    body.SetLocalRotation(towardsPlayer);

    // He falls and lands.
    TweenSequence flight = Tweens::Sequence(*this);
    flight.AppendCallback([this] {
        PlayBodySound("landing_super");
        trail->SetActive(true);
    });
    flight.AppendInterval(SecondsBeforeFall);
    flight.AppendCallback([this] { _myAnimator->SetBool(FLY_IN, true); });
    flight.Append(Tweens::LocalMoveY(body, 0, FallSeconds).SetEase(Ease::InQuad));
    flight.AppendCallback([this, finalPosition] {
        GetTransform().SetLocalPosition(finalPosition);
        _myAnimator->SetBool(FLY_IN, false);
        PlayIfSet(_landParticles);
        if (LevelFx* fx = LevelFx::Instance()) fx->ShakeCamera();
    });
    flight.AppendInterval(SecondsAfterLanding);

    // The hero turns his back to the camera. Then his rotation jumps to the path, which is a quarter turn farther in the same direction.
    constexpr Vec3 HalfTurn{0, 180, 0};
    flight.Append(Tweens::RotateBy(body, HalfTurn, TurnSeconds).SetEase(Ease::InOutCubic));
    flight.AppendCallback([this] {
        GetTransform().SetLocalRotation(Math::FromEuler(Vec3(0)));
        trail->SetActive(false);
    });

    auto* sequencer = AGame::Service<ISequencer>();
    if (!sequencer) return;  // the flight then starts immediately, without waiting for other pop-ups
    const auto action = std::make_shared<Actions::TweenSequenceAction>(flight);
    action->StringID = "HeroFlyIn";
    sequencer->Append(action, "PopUps");
}

// Copies the first points and the width of a line. `points` is a reusable buffer.
static void CopyLine(const LineRenderer& source, LineRenderer& target, std::vector<Vec3>& points) {
    constexpr int MaxPoints = 20;
    points.clear();
    const int pointCount = std::min(source.PointCount(), MaxPoints);
    for (int i = 0; i < pointCount; ++i) points.push_back(source.Point(i));
    target.SetPoints(points);
    target.SetWidthMultiplier(source.WidthMultiplier());
}

Routine HeroAnimFx::AimTrail() {
    constexpr float MinAngle = 0.01f;
    if (!aimLaser || !laserTrail || !laserPivot || !yawTransform) co_return;
    laserTrail->GetSceneObject().SetActive(true);

    // Measure the aim relative to the hero's yaw, so that laserTrail does not react when the hero himself turns round.
    const auto getLocalAimRotation = [this] { return glm::inverse(yawTransform->Rotation()) * laserPivot->Rotation(); };
    Quat previousRotation = getLocalAimRotation();
    std::vector<Vec3> points;
    while (true) {
        const Quat rotation = getLocalAimRotation();
        const bool isUnchanged = Math::Angle(previousRotation, rotation) <= MinAngle;
        if (!isUnchanged) {
            CopyLine(*aimLaser, *laserTrail, points);
            RotateLaserTrail(previousRotation, rotation);
            previousRotation = rotation;
        }
        co_await NextFrame{};
    }
}
void HeroAnimFx::RotateLaserTrail(const Quat& previousAimRotation, const Quat& aimRotation) {
    // Rotate the copy ahead of the laser, by the angle that the laser has turned since the last update.
    const Quat yaw = yawTransform->Rotation();
    const Quat worldRotation = yaw * aimRotation * glm::inverse(previousAimRotation) * glm::inverse(yaw);
    laserTrail->GetTransform().SetPosition(aimLaser->GetTransform().Position());
    laserTrail->GetTransform().SetRotation(worldRotation * aimLaser->GetTransform().Rotation());
}

static void ShowAfterimage(const Afterimage& afterimage, SkinnedRenderer& hero) {
    static const int startTimeProperty = Shader::Property("_Start");
    hero.Bake(*afterimage.BakedMesh);
    afterimage.Root.SetPosition(hero.GetTransform().Position());
    afterimage.Root.SetRotation(hero.GetTransform().Rotation());
    PropertyBlock block;
    block.Set(startTimeProperty, Shader::Time());
    afterimage.Renderer.SetPropertyOverrides(block);
}

// A fixed number of afterimages, which are reused in turn.
struct AfterimageRing {
    std::vector<Afterimage> Afterimages;
    std::size_t OldestIndex = 0;

    void ReplaceOldest(SkinnedRenderer& hero) {
        ShowAfterimage(Afterimages[OldestIndex], hero);
        OldestIndex = (OldestIndex + 1) % Afterimages.size();
    }
};

struct BodyPose {
    Vec3 Position;
    Quat Rotation;
};
static constexpr float AfterimageDistance = 1.2f;
// Returns true if the body has moved or turned far enough for the next afterimage.
static bool HasMovedFarEnough(const BodyPose& lastPose, const Transform& body) {
    constexpr float MaxAngle = 90;
    const float distance = glm::length(body.Position() - lastPose.Position);
    const bool isNearLastPose = distance <= AfterimageDistance && Math::Angle(lastPose.Rotation, body.Rotation()) <= MaxAngle;
    return !isNearLastPose;
}
// Returns a pose almost AfterimageDistance away from the body, so that slow motion soon shows its first afterimage.
static BodyPose GetPoseBeforeFirstAfterimage(const Transform& body) {
    return {body.Position() + Vec3(0, 0, 0.9f * AfterimageDistance), body.Rotation()};
}
// Returns the last pose, moved towards the body by AfterimageDistance and turned like the body. The afterimages thus have equal distances.
static BodyPose GetNextPose(const BodyPose& lastPose, const Transform& body) {
    const Vec3 direction = Math::Normalize(body.Position() - lastPose.Position);
    return {lastPose.Position + direction * AfterimageDistance, body.Rotation()};
}

// In slow motion, replaces the oldest afterimage by a copy of the hero's pose when he has moved or turned far enough.
Routine HeroAnimFx::AfterimagesRoutine() {
    AfterimageRing ring{CreateAfterimages(*cloneTrail)};
    if (ring.Afterimages.empty()) co_return;
    if (auto* graphics = AGame::Service<GraphicsManager>()) TrailEnabled = graphics->TrailSettings().Value();

    const Transform& body = _renderer->GetTransform();
    BodyPose lastAfterimagePose{body.Position(), body.Rotation()};
    while (true) {
        cloneTrail->GetSceneObject().SetActive(TrailEnabled);
        if (!_isSlowMoActive) {
            lastAfterimagePose = GetPoseBeforeFirstAfterimage(body);
        } else if (HasMovedFarEnough(lastAfterimagePose, body)) {
            lastAfterimagePose = GetNextPose(lastAfterimagePose, body);
            if (TrailEnabled) ring.ReplaceOldest(*_renderer);
        }
        co_await NextFrame{};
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
