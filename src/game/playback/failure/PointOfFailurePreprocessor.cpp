#include "game/playback/failure/PointOfFailurePreprocessor.h"

#include <algorithm>

#include "engine/core/Math.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/PhysicsScene.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "framework/core/GlobalData.h"
#include "framework/saving/game/GlobalReferences.h"
#include "game/flow/levels/SectionController.h"
#include "game/playback/aim/AimLaser.h"
#include "game/playback/aim/AimRaycasting.h"
#include "game/playback/characters/EnemyCharacterController.h"
#include "game/playback/characters/Hitbox.h"
#include "game/playback/hero/HeroCharacterController.h"
#include "game/playback/props/IndirectKillProps.h"
#include "game/playback/waypoints/LevelSegmentBuilder.h"
#include "game/playback/waypoints/LevelSegmentEvaluator.h"
#include "game/playback/waypoints/Waypoint.h"

using namespace Engine;
using Orvik::Data::GlobalData;

namespace Kelmar::Aiming {
namespace {

AimRaycasting& GetAimRaycasting() {
    const Ref raycasting = GlobalData::Get<AimRaycasting>();
    return *raycasting;  // throws an error if GlobalData has no AimRaycasting
}
Characters::Hero::HeroCharacterController& GetHeroTemplate() {
    const Ref references = GlobalData::Get<Kelmar::Data::GlobalReferences>();
    return *references->HeroTemplate()->Get<Characters::Hero::HeroCharacterController>();
}

}  // namespace

PointOfFailurePreprocessor::PointOfFailurePreprocessor(const Section::SectionController& section)
    : _reversedWaypoints(section.GetAllWaypoints()), _aimRaycasting(GetAimRaycasting()), _heroTemplate(GetHeroTemplate()) {
    std::reverse(_reversedWaypoints.begin(), _reversedWaypoints.end());

    const AimLaser& laser = _heroTemplate.AimLaser();
    const Transform& laserPivot = *laser.RotationPivot();
    _laserPivotPosition = _heroTemplate.GetTransform().PointToLocal(laserPivot.Position());
    _laserStartPosition = laserPivot.PointToLocal(laser.StartPoint()->Position());
}

void PointOfFailurePreprocessor::Execute() {
    ClearAllPointsOfFailure();
    for (const Ref<Level::Waypoint>& waypoint : _reversedWaypoints)
        if (waypoint->IsAimingSequenceEnabled()) ProcessSegmentTo(*waypoint);
}
void PointOfFailurePreprocessor::ClearAllPointsOfFailure() {
    for (const Ref<Level::Waypoint>& waypoint : _reversedWaypoints) {
        for (const auto& character : waypoint->AimingSequence().LinkedEnemies()) {
            auto* enemy = Cast<EnemyCharacterController>(character.Get());
            if (!enemy) continue;
            enemy->ClearPointOfFailure();
            enemy->SetExposureSampleCount(0);
        }
    }
}

Level::LevelSegment PointOfFailurePreprocessor::BuildSegmentTo(Level::Waypoint& waypoint) const {
    constexpr float StartTime = 0;
    Level::LevelSegmentBuilder builder;
    builder.Initialize(_heroTemplate.MoveSpeed(), _heroTemplate.Acceleration());
    return builder.Build(waypoint.PreviousWaypoint(), &waypoint, StartTime);
}
bool PointOfFailurePreprocessor::CastAimAt(float localTime, Level::LevelSegment& segment, PhysicsScene& physicsScene,
                                           AimCastState& output) {
    const Level::EvaluatedFrame frame = Level::LevelSegmentEvaluator::EvaluateByLocalTime(segment, localTime, _heroTemplate);
    if (frame.AimIntensity <= 0) return false;
    _aimRaycasting.Cast(physicsScene, output, GetAimBoxParams(frame), AimRaycasting::RAYCAST_MAX_DISTANCE);
    return true;
}
void PointOfFailurePreprocessor::ProcessSegmentTo(Level::Waypoint& waypoint) {
    Level::LevelSegment segment = BuildSegmentTo(waypoint);
    PhysicsScene& physicsScene = PhysicsOf(waypoint.GetSceneObject().GetScene());
    for (float localTime = segment.Duration; localTime >= 0; localTime -= STEP) {
        if (!CastAimAt(localTime, segment, physicsScene, _aimCastState)) continue;
        for (const RaycastHit& hit : _aimCastState) ProcessRaycastHit(hit, waypoint, localTime);
    }
}
std::vector<Ref<SceneObject>> PointOfFailurePreprocessor::Debug(AimCastState& output, PhysicsScene& physicsScene, Level::Waypoint& waypoint,
                                                                float localTime) {
    output.Reset();
    Level::LevelSegment segment = BuildSegmentTo(waypoint);
    std::vector<Ref<SceneObject>> hitObjects;
    if (CastAimAt(localTime, segment, physicsScene, output))
        for (const RaycastHit& hit : output) hitObjects.push_back(&hit.Collider->GetSceneObject());
    return hitObjects;
}
AimBoxParams PointOfFailurePreprocessor::GetAimBoxParams(const Level::EvaluatedFrame& frame) const {
    // Move and rotate the aim to where the hero is in this frame.
    const LocalAim aim = GetAimRelativeToHero(frame.AimRotation);
    const Vec3 origin = frame.WorldPosition + frame.YawRotation * aim.Origin;
    const Vec3 direction = frame.YawRotation * aim.Direction;
    return {.Origin = origin, .Direction = direction, .Orientation = Math::LookRotation(direction)};
}
PointOfFailurePreprocessor::LocalAim PointOfFailurePreprocessor::GetAimRelativeToHero(Quat aimRotation) const {
    constexpr Vec3 Forward{0, 0, 1};
    const Transform& pivotParent = *_heroTemplate.AimLaser().RotationPivot()->Parent();
    const Vec3 worldDirection = pivotParent.VectorToWorld(aimRotation * Forward);
    return {.Origin = _laserPivotPosition + aimRotation * _laserStartPosition,
            .Direction = _heroTemplate.GetTransform().VectorToLocal(worldDirection)};
}
void PointOfFailurePreprocessor::ProcessRaycastHit(const RaycastHit& hit, Level::Waypoint& waypoint, float localTime) {
    const Hitbox* hitbox = hit.Collider ? hit.Collider->Get<Hitbox>() : nullptr;
    if (!hitbox) return;
    if (auto* enemy = Cast<EnemyCharacterController>(hitbox->Owner().Get())) {
        ProcessEnemyHit(*enemy, waypoint, localTime);
    } else if (const auto* prop = Cast<Entities::Props::AIndirectKillPropController>(hitbox->Owner().Get())) {
        prop->GetTargetEnemies(_targetEnemies);
        for (const Ref<EnemyCharacterController>& target : _targetEnemies) ProcessEnemyHit(*target, waypoint, localTime);
    }
}
void PointOfFailurePreprocessor::ProcessEnemyHit(EnemyCharacterController& enemy, Level::Waypoint& waypoint, float localTime) {
    enemy.SetExposureSampleCount(enemy.ExposureSampleCount() + 1);
    // The aim is replayed backwards, so the first hit that is found is the last chance to shoot the enemy.
    if (enemy.HasPointOfFailure()) return;
    const auto& linkedEnemies = waypoint.AimingSequence().LinkedEnemies();
    const bool isLinked = std::ranges::find(linkedEnemies, Ref<BaseNonPlayerCharacterController>(&enemy)) != linkedEnemies.end();
    if (isLinked) enemy.SetPointOfFailure(waypoint, localTime);
}

}  // namespace Kelmar::Aiming
