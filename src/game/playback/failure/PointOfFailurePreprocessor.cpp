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

PointOfFailurePreprocessor::PointOfFailurePreprocessor(const Section::SectionController& section)
    : _reverseWaypoints(section.GetAllWaypoints()),
      _aimRaycasting(*Ref(GlobalData::Get<Aiming::AimRaycasting>())),
      _heroTemplate(
          *Ref(GlobalData::Get<Kelmar::Data::GlobalReferences>())->HeroTemplate()->Get<Characters::Hero::HeroCharacterController>()) {
    std::reverse(_reverseWaypoints.begin(), _reverseWaypoints.end());
    const AimLaser& laser = _heroTemplate.AimLaser();
    const Transform& pivot = *laser.RotationPivot();
    _laserRotationPivot = _heroTemplate.GetTransform().PointToLocal(pivot.Position());
    _laserStartPointOffset = pivot.PointToLocal(laser.StartPoint()->Position());
}

void PointOfFailurePreprocessor::Execute() {
    ClearAllPointsOfFailure();
    for (const Ref<Level::Waypoint>& waypoint : _reverseWaypoints)
        if (waypoint->IsAimingSequenceEnabled()) ProcessSegmentTo(*waypoint);
}
void PointOfFailurePreprocessor::ClearAllPointsOfFailure() {
    for (const Ref<Level::Waypoint>& waypoint : _reverseWaypoints)
        for (const auto& target : waypoint->AimingSequence().LinkedEnemies())
            if (auto* enemy = Cast<EnemyCharacterController>(target.Get())) {
                enemy->ClearPointOfFailure();
                enemy->SetExposureSampleCount(0);
            }
}

Level::LevelSegment PointOfFailurePreprocessor::BuildSegmentTo(Level::Waypoint& waypoint) const {
    Level::LevelSegmentBuilder builder;
    builder.Initialize(_heroTemplate.MoveSpeed(), _heroTemplate.Acceleration());
    return builder.Build(waypoint.PreviousWaypoint(), &waypoint, 0);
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
    for (float time = segment.Duration; time >= 0; time -= STEP)
        if (CastAimAt(time, segment, physicsScene, _aimCastState))
            for (const RaycastHit& hit : _aimCastState) ProcessRaycastHit(hit, waypoint, time);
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
    // Positions and directions come from the hero template, which is not rotated. So the heading of the frame is applied last.
    const Transform& body = *_heroTemplate.AimLaser().RotationPivot()->Parent();
    const Quat& heading = frame.YawRotation;
    const Vec3 templateDirection = _heroTemplate.GetTransform().VectorToLocal(body.VectorToWorld(frame.AimRotation * Vec3(0, 0, 1)));
    const Vec3 direction = heading * templateDirection;
    return {.Origin = frame.WorldPosition + heading * (_laserRotationPivot + frame.AimRotation * _laserStartPointOffset),
            .Direction = direction,
            .Orientation = Math::LookRotation(direction)};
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
    if (enemy.HasPointOfFailure()) return;  // found at a later time: the aim is replayed backwards
    const auto& linkedEnemies = waypoint.AimingSequence().LinkedEnemies();
    const bool isLinked = std::ranges::find(linkedEnemies, Ref<BaseNonPlayerCharacterController>(&enemy)) != linkedEnemies.end();
    if (isLinked) enemy.SetPointOfFailure(waypoint, localTime);
}

}  // namespace Kelmar::Aiming
