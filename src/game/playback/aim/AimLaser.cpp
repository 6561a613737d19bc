#include "game/playback/aim/AimLaser.h"

#include <algorithm>
#include <functional>
#include <limits>
#include <span>

#include "diagnostics/debug/PhysicsDebugging.h"
#include "engine/core/Math.h"
#include "engine/physics/BoxCollider.h"
#include "engine/render/Ribbon.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "framework/core/GlobalData.h"
#include "game/playback/aim/AimInterfaces.h"
#include "game/playback/aim/AimRaycasting.h"
#include "game/playback/characters/HostageCharacterController.h"
#include "game/playback/props/IndirectKillProps.h"

using namespace Engine;

namespace Kelmar::Aiming {
namespace {

constexpr Color NoMark{0, 0, 0, 0};

struct ExtraPoints {
    std::size_t Count = 0;
    Vec3 Points[2];
    const Vec3* begin() const { return Points; }
    const Vec3* end() const { return Points + Count; }
};

// Returns up to two extra points on the straight line between two corners of the laser. If there are two, the point near `to` comes first.
// If both are drawn, the line runs to this point, back to the point near `from`, and then to `to`.
ExtraPoints GetExtraPoints(Vec3 from, Vec3 to, bool isFirstSegment) {
    constexpr float MinLength = 0.25f, MinLengthForTwoPoints = 1.5f;
    const float length = glm::distance(from, to);
    if (length < MinLength) return {};
    const Vec3 offset = (to - from) / length * AimLaser::SUPPORT_VERTEX_DISTANCE;
    if (isFirstSegment) return {1, {to - offset}};
    if (length < MinLengthForTwoPoints) return {1, {(from + to) * 0.5f}};
    return {2, {to - offset, from + offset}};
}

// Collects points in an array of fixed size.
struct PointBuffer {
    std::span<Vec3> Array;
    std::size_t Count = 0;
    void Add(Vec3 point) { Array[Count++] = point; }
    std::size_t FreeCount() const { return Array.size() - Count; }
    std::span<const Vec3> Points() const { return Array.first(Count); }
};

template <class T> T* FindOwner(const Ref<BoxCollider>& collider) {
    const Hitbox* hitbox = collider ? collider->Get<Hitbox>() : nullptr;
    return hitbox ? Cast<T>(hitbox->Owner().Get()) : nullptr;
}

using Victims = std::vector<Ref<BaseNonPlayerCharacterController>>;

// Adds the character to whom the collider belongs. Returns false if there is none, or if he is asleep, dead or already in the list.
bool AddCharacter(const Ref<BoxCollider>& collider, Victims& victims) {
    const Ref character = FindOwner<BaseNonPlayerCharacterController>(collider);
    const bool canBeHit = character && character->IsAwake() && character->IsAlive();
    if (!canBeHit || std::ranges::find(victims, character) != victims.end()) return false;
    victims.push_back(character);
    return true;
}
// Adds everybody whom a shot at the collider would hit, such as the characters near a barrel or below a crate. Returns true if the collider
// counts towards the number of targets that a shot can hit.
bool AddVictims(const Ref<BoxCollider>& collider, Victims& victims) {
    const auto* prop = FindOwner<Entities::Props::AIndirectKillPropController>(collider);
    if (!prop) return AddCharacter(collider, victims);
    if (prop->IsUsed()) return false;
    for (const Ref<BoxCollider>& target : prop->GatherTargets()) AddCharacter(target, victims);
    return true;
}
bool IsHostage(const Ref<BaseNonPlayerCharacterController>& character) { return Cast<HostageCharacterController>(character.Get()); }

}  // namespace

void AimLaser::Describe(TypeBuilder<AimLaser>& type) {
    type.Base<Component>()
        .Field<&AimLaser::_rotationPivot>("_rotationPivot")
        .Field<&AimLaser::_startPoint>("_startPoint")
        .Field<&AimLaser::_endPoint>("_endPoint")
        .Field<&AimLaser::_lineRenderer>("_lineRenderer")
        .Field<&AimLaser::_laserDotRenderer>("_laserDotRenderer")
        .Field<&AimLaser::laserLength>("laserLength")
        .Field<&AimLaser::_EnemyColor>("_EnemyColor")
        .Field<&AimLaser::_HostageColor>("_HostageColor");
}

// Stores the original width here, because SetOpacity() needs it and may be called before OnStart().
void AimLaser::OnWake() {
    _baseWidth = _lineRenderer->WidthMultiplier();
    _usualColor = _lineRenderer->StartColor();
    _usualWidth = _lineRenderer->StartWidth();
}
void AimLaser::OnStart() {
    constexpr int LineEndIndex = 1;
    _lineRenderer->SetPoint(LineEndIndex, Vec3(0, 0, laserLength));
}

void AimLaser::SetRotation(Quat rotation) { _rotationPivot->SetLocalRotation(rotation); }
void AimLaser::SetOpacity(float opacity) {
    _currentOpacity = opacity;
    if (opacity <= 0) MarkVictims(NoMark);
    _lineRenderer->SetWidthMultiplier(_baseWidth * opacity);
    if (!_laserDotRenderer) return;
    _laserDotRenderer->SetEnabled(opacity > 0);
    _laserDotRenderer->GetTransform().SetLocalScale(Vec3(opacity));
}
Vec3 AimLaser::GetWorldAimDirection() const { return _rotationPivot->Forward(); }

AimRaycasting& AimLaser::AimRaycasting() {
    if (!_aimRaycasting) _aimRaycasting = Orvik::Data::GlobalData::Get<Aiming::AimRaycasting>();
    return *_aimRaycasting;
}
PhysicsScene& AimLaser::PhysicsScene() {
    if (!_physicsScene) _physicsScene = &PhysicsOf(GetSceneObject().GetScene());
    return *_physicsScene;
}

void AimLaser::UpdateRaycast() {
    constexpr Color DebugColor{1, 0.2f, 0.9f};
    const Vec3 direction = GetWorldAimDirection();
    const AimBoxParams startBox{_startPoint->Position(), direction, Math::LookRotation(direction)};
    AimRaycasting().Cast(PhysicsScene(), _aimCastState, startBox, AimRaycasting::RAYCAST_MAX_DISTANCE);
    if (Physics::PhysicsDebugging::IsCastDrawingEnabled()) AimRaycasting::PreviewRaycast(_aimCastState, DebugColor);
    UpdateLaserVertices();
}

void AimLaser::UpdateColor(int pierceCount) {
    constexpr float WidthScaleOnTarget = 1.7f, WidthScaleIfEmpty = 0.5f, OpacityIfEmpty = 0.5f;
    MarkVictims(NoMark);
    FindVictims(pierceCount);

    // If a shot would hit enemies and hostages, only mark the hostages, because the player must not fire.
    const bool hitsHostage = std::ranges::any_of(_victims, IsHostage);
    if (hitsHostage) std::erase_if(_victims, std::not_fn(IsHostage));
    const Color targetColor = hitsHostage ? _HostageColor : _EnemyColor;
    Color color = _victims.empty() ? _usualColor : targetColor;

    const bool isWeaponEmpty = pierceCount < 1;
    MarkVictims(color);
    if (isWeaponEmpty) color.a *= OpacityIfEmpty;
    _lineRenderer->SetStartColor(color);
    _lineRenderer->SetEndColor(color);

    float width = _usualWidth;
    if (!_victims.empty()) width *= WidthScaleOnTarget;
    if (isWeaponEmpty) width *= WidthScaleIfEmpty;
    _lineRenderer->SetStartWidth(width);
    _lineRenderer->SetEndWidth(width);
}
static float StartDistance(const AimCastChainSegment& segment) { return segment.EndDistanceGlobal - segment.EndDistanceLocal; }

void AimLaser::FindVictims(int pierceCount) {
    _victims.clear();
    DrawWholeLine();
    const RaycastHit* segmentHits = _aimCastState.begin();
    for (const AimCastChainSegment& segment : _aimCastState.AimCastChain) {
        // The cast lists heads before bodies and barrels that are nearer, but a shot hits the nearest target first. So sort by distance.
        _segmentHits.assign(segmentHits, segmentHits + segment.HitCount);
        segmentHits += segment.HitCount;
        std::ranges::sort(_segmentHits, {}, &RaycastHit::Distance);

        for (const RaycastHit& hit : _segmentHits) {
            const Transform* target = hit.HitTransform();
            const bool isBlocked = target && target->Get<Physics::IAimBlocker>();
            if (isBlocked || pierceCount < 1) return;
            if (AddVictims(hit.Collider, _victims)) {
                --pierceCount;
                EndLineAt(hit, segment);
            }
            const bool stopsEveryShot = FindOwner<Entities::Props::ExplosivePropController>(hit.Collider);
            if (stopsEveryShot) return;
        }
    }
}

// Shows the line in its full length. Enemies stand deeper in the scene than the hero, so the last segment is tilted towards their depth.
// Otherwise, the line would seem to miss them when the camera looks from the side.
void AimLaser::DrawWholeLine() {
    constexpr float UsualTargetDistance = 7;
    _lineRenderer->SetMaxLength(std::numeric_limits<float>::infinity());
    _lineRenderer->SetTilt(StartDistance(_aimCastState.AimCastChain.back()), _targetDepth / UsualTargetDistance);
}
// Ends the line at the target. So the line does not cover the target, and shows clearly who would be hit.
void AimLaser::EndLineAt(const RaycastHit& hit, const AimCastChainSegment& segment) {
    const float segmentStart = StartDistance(segment);
    _targetDepth = hit.HitTransform()->Position().z - _startPoint->Position().z;
    _lineRenderer->SetMaxLength(segmentStart + hit.Distance);
    _lineRenderer->SetTilt(segmentStart, _targetDepth / std::max(hit.Distance, 1.f));
}
void AimLaser::MarkVictims(Color color) const {
    for (const Ref<BaseNonPlayerCharacterController>& victim : _victims)
        if (victim) victim->SetAimMark(color);
}

// Returns a corner of the line in the line renderer's local space.
Vec3 AimLaser::GetLocalCorner(std::size_t index) const {
    const std::vector<AimCastChainSegment>& segments = _aimCastState.AimCastChain;
    const Transform& lineTransform = _lineRenderer->GetTransform();

    // The last corner is the end of the last segment. Each other corner is the start of the segment with the same index.
    const bool isEndOfLine = index == segments.size();
    if (isEndOfLine) return lineTransform.PointToLocal(segments.back().EndPoint());

    Vec3 corner = lineTransform.PointToLocal(segments[index].AimBoxParams.Origin);
    corner.z = 0;  // moves the corner into the plane in which the game is played
    return corner;
}

void AimLaser::UpdateLaserVertices() {
    // The line has a corner at the start of each segment, and one at the end of the last segment.
    PointBuffer line{laserArray};
    const std::size_t segmentCount = std::min(_aimCastState.AimCastChain.size(), laserArray.size() - 1);
    Vec3 segmentStart = GetLocalCorner(0);
    for (std::size_t i = 0; i < segmentCount; ++i) {
        const Vec3 segmentEnd = GetLocalCorner(i + 1);
        line.Add(segmentStart);

        // Add extra points along the segment, but keep enough space for the remaining corners.
        const std::size_t remainingCornerCount = segmentCount - i;
        const bool isFirstSegment = i == 0;
        for (const Vec3& extraPoint : GetExtraPoints(segmentStart, segmentEnd, isFirstSegment))
            if (line.FreeCount() > remainingCornerCount) line.Add(extraPoint);

        segmentStart = segmentEnd;
    }
    const Vec3 endOfLine = segmentStart;
    line.Add(endOfLine);
    _lineRenderer->SetPoints(line.Points());
}

}  // namespace Kelmar::Aiming
