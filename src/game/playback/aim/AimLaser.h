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

// The hero's laser sight, which shows where a shot would go. All corners of the line except the last are moved into the line renderer's
// local xy plane, so this must be the plane in which the game is played.
class AimLaser : public Engine::Component {
public:
    static constexpr int LASER_ARRAY_SIZE = 15;             // maximum number of points of the line
    static constexpr float SUPPORT_VERTEX_DISTANCE = 0.5f;  // distance from a corner to the extra point near it, except in short segments

    static void Describe(Engine::TypeBuilder<AimLaser>& type);

    void SetRotation(Engine::Quat rotation);
    void SetOpacity(float opacity);
    void UpdateRaycast();  // casts the aim and draws the line along it
    // Shows whom a shot would hit: the line ends at the last target, and each victim is surrounded by a line of the same colour.
    // `pierceCount` is the number of targets that a shot can hit, or 0 if the weapon is empty. The line is then thin and faint.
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
    Engine::Color _EnemyColor{1, 1, 0, 1}, _HostageColor{0.6f, 0.8f, 1, 1};  // line colours while a shot would hit an enemy or a hostage

    AimCastState _aimCastState{256};
    std::vector<Engine::Ref<BaseNonPlayerCharacterController>> _victims;  // whom a shot would hit; only the hostages if there are any
    std::vector<Engine::RaycastHit> _segmentHits;                         // used by FindVictims(); a member, so that the memory is reused
    float _targetDepth = 1.5f;  // distance from the hero to the latest target along the world's z axis
    float _currentOpacity = 0, _baseWidth = 1;
    // The line's colour and width while a shot would hit nobody.
    Engine::Color _usualColor;
    float _usualWidth = 0;
    std::array<Engine::Vec3, LASER_ARRAY_SIZE> laserArray;
    Engine::Ref<Aiming::AimRaycasting> _aimRaycasting;
    Engine::PhysicsScene* _physicsScene = nullptr;
};

}  // namespace Kelmar::Aiming
