#include "game/playback/aim/AimLaser.h"

#include <algorithm>

#include "diagnostics/debug/PhysicsDebugging.h"
#include "engine/core/Math.h"
#include "engine/render/Ribbon.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "framework/core/GlobalData.h"
#include "game/playback/aim/AimRaycasting.h"

using namespace Engine;

namespace Kelmar::Aiming {
namespace {

struct SupportPoints {
    std::size_t Count = 0;
    Vec3 Points[2];
};

// Returns up to two extra points on the straight line between two corners of the laser. If there are two, the point near `to` comes first.
// If both are drawn, the line runs to this point, back to the point near `from`, and then to `to`.
SupportPoints GetSupportPoints(Vec3 from, Vec3 to, bool isFirstSegment) {
    constexpr float MinLength = 0.25f, MinLengthForTwoPoints = 1.5f;
    const float length = glm::distance(from, to);
    if (length < MinLength) return {};
    const Vec3 offset = (to - from) / length * AimLaser::SUPPORT_VERTEX_DISTANCE;
    if (isFirstSegment) return {1, {to - offset}};
    if (length < MinLengthForTwoPoints) return {1, {(from + to) * 0.5f}};
    return {2, {to - offset, from + offset}};
}

}  // namespace

void AimLaser::Describe(TypeBuilder<AimLaser>& type) {
    type.Base<Component>()
        .Field<&AimLaser::_rotationPivot>("_rotationPivot")
        .Field<&AimLaser::_startPoint>("_startPoint")
        .Field<&AimLaser::_endPoint>("_endPoint")
        .Field<&AimLaser::_lineRenderer>("_lineRenderer")
        .Field<&AimLaser::_laserDotRenderer>("_laserDotRenderer")
        .Field<&AimLaser::laserLength>("laserLength");
}

// Stores the width for SetOpacity(), which may be called before OnStart().
void AimLaser::OnWake() { _baseWidth = _lineRenderer->WidthMultiplier(); }
void AimLaser::OnStart() {
    constexpr int LineEndIndex = 1;
    _lineRenderer->SetPoint(LineEndIndex, Vec3(0, 0, laserLength));
}

void AimLaser::SetRotation(Quat rotation) { _rotationPivot->SetLocalRotation(rotation); }
void AimLaser::SetOpacity(float opacity) {
    _currentOpacity = opacity;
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

// Returns a corner of the line in the line renderer's local space.
Vec3 AimLaser::GetLocalCorner(std::size_t index) const {
    const std::vector<AimCastChainSegment>& chain = _aimCastState.AimCastChain;
    const Transform& lineTransform = _lineRenderer->GetTransform();

    // Each segment begins at the corner with the same index. The last corner is the end of the last segment.
    if (index == chain.size()) {
        const AimCastChainSegment& lastSegment = chain.back();
        const AimBoxParams& box = lastSegment.AimBoxParams;
        return lineTransform.PointToLocal(box.Origin + box.Direction * lastSegment.EndDistanceLocal);
    }

    Vec3 corner = lineTransform.PointToLocal(chain[index].AimBoxParams.Origin);
    corner.z = 0;  // moves the corner into the plane in which the game is played
    return corner;
}

void AimLaser::UpdateLaserVertices() {
    // Draw as many corners as fit into laserArray. Support points between the corners use the remaining elements.
    const std::size_t segmentCount = std::min(_aimCastState.AimCastChain.size(), laserArray.size() - 1);
    const std::size_t cornerCount = segmentCount + 1;
    std::size_t remainingSupportPointCount = laserArray.size() - cornerCount;

    std::size_t pointCount = 0;
    const auto addPoint = [&](Vec3 point) { laserArray[pointCount++] = point; };

    // Add the start of each segment, followed by its support points.
    Vec3 corner = GetLocalCorner(0);
    for (std::size_t i = 0; i < segmentCount; ++i) {
        addPoint(corner);

        const Vec3 nextCorner = GetLocalCorner(i + 1);
        const bool isFirstSegment = i == 0;
        const SupportPoints supportPoints = GetSupportPoints(corner, nextCorner, isFirstSegment);
        const std::size_t drawnSupportPointCount = std::min(supportPoints.Count, remainingSupportPointCount);
        for (std::size_t k = 0; k < drawnSupportPointCount; ++k) addPoint(supportPoints.Points[k]);
        remainingSupportPointCount -= drawnSupportPointCount;
        corner = nextCorner;
    }
    addPoint(corner);  // the end of the line
    _lineRenderer->SetPoints({laserArray.data(), pointCount});
}

}  // namespace Kelmar::Aiming
