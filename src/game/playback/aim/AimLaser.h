#pragma once
#include <array>
#include <vector>

#include "engine/scene/Component.h"
#include "game/playback/aim/AimCastState.h"

namespace Engine {
class LineRenderer;
class Renderer;
class Transform;
}  // namespace Engine
namespace Kelmar {
class BaseNonPlayerCharacterController;
}
namespace Kelmar::Aiming {
class AimRaycasting;

// The hero's laser sight, which shows where a shot would go. All points of the line except the last are projected onto the line renderer's
// local xy plane, so this plane must be parallel to the plane in which the game is played.
class AimLaser : public Engine::Component {
public:
    static constexpr int LASER_ARRAY_SIZE = 15;             // maximum number of points of the line
    static constexpr float SUPPORT_VERTEX_DISTANCE = 0.5f;  // distance from a corner to the extra point near it, except in short segments

    static void Describe(Engine::TypeBuilder<AimLaser>& type);

    void SetRotation(Engine::Quat rotation);
    void SetOpacity(float opacity);
    void UpdateRaycast();  // casts the aim and draws the line along it
    // Shows by the line's colour and width whom a shot would hit, and marks these characters in the same colour. A shot ends at its last
    // target; `pierceCount` is the number of its targets. If it is 0, because the weapon is empty, the line is thin and faint.
    void UpdateColor(int pierceCount);

    float CurrentOpacity() const { return _currentOpacity; }
    Engine::Vec3 GetWorldAimDirection() const;
    const AimCastState& CurrentCast() const { return _aimCastState; }
    std::vector<Engine::RaycastHit> GetCurrentRaycastHitsCopy() const { return _aimCastState.GetCurrentRaycastHitsCopy(); }
    Engine::Ref<Engine::Transform> RotationPivot() const { return _rotationPivot; }
    Engine::Ref<Engine::Transform> StartPoint() const { return _startPoint; }  // the aim and the hero's shots start here
    Engine::Ref<Engine::Transform> EndPoint() const { return _endPoint; }
    Aiming::AimRaycasting& AimRaycasting();
    Engine::PhysicsScene& PhysicsScene();

protected:
    void OnWake() override;
    void OnStart() override;

private:
    void UpdateLaserVertices();
    void FindVictims(int pierceCount);  // updates _victims, and ends the line at the last target
    void DrawWholeLine();
    void EndLineAt(const Engine::RaycastHit& hit, const AimCastChainSegment& segment);  // the segment contains the hit
    void MarkVictims(Engine::Color color) const;  // see BaseNonPlayerCharacterController::SetAimMark()
    Engine::Vec3 GetLocalCorner(std::size_t index) const;

    Engine::Ref<Engine::Transform> _rotationPivot, _startPoint, _endPoint;
    Engine::Ref<Engine::LineRenderer> _lineRenderer;
    Engine::Ref<Engine::Renderer> _laserDotRenderer;
    float laserLength = 30;
    Engine::Color _EnemyColor{1, 1, 0, 1}, _HostageColor{0.6f, 0.8f, 1, 1};  // of the line while a shot would hit an enemy or a hostage

    AimCastState _aimCastState{256};
    std::vector<Engine::Ref<BaseNonPlayerCharacterController>> _victims;  // whom a shot would hit
    std::vector<Engine::RaycastHit> _segmentHits;                         // buffer of FindVictims()
    float _targetDepth = 1.5f;                                            // how much farther back the latest target stands than the hero
    float _currentOpacity = 0, _baseWidth = 1;
    Engine::Color _usualColor;  // of the line while a shot would hit nobody
    float _usualWidth = 0;
    std::array<Engine::Vec3, LASER_ARRAY_SIZE> laserArray;
    Engine::Ref<Aiming::AimRaycasting> _aimRaycasting;
    Engine::PhysicsScene* _physicsScene = nullptr;
};

}  // namespace Kelmar::Aiming
