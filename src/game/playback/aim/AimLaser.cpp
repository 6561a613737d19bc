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
    int Count = 0;
    Vec3 Points[2];
};

// Extra points on the line between two corners, near the corners. If there are two, the farther one comes first: the line runs back over
// itself, which is not visible.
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

void AimLaser::OnWake() { _baseWidth = _lineRenderer->WidthMultiplier(); }  // OnStart() may come after the first SetOpacity()
void AimLaser::OnStart() { _lineRenderer->SetPoint(1, Vec3(0, 0, laserLength)); }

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
    const Vec3 direction = GetWorldAimDirection();
    AimRaycasting().Cast(PhysicsScene(), _aimCastState, {_startPoint->Position(), direction, Math::LookRotation(direction)},
                         AimRaycasting::RAYCAST_MAX_DISTANCE);
    if (Physics::PhysicsDebugging::IsCastDrawingEnabled()) AimRaycasting::PreviewRaycast(_aimCastState, {1, 0.2f, 0.9f});
    UpdateLaserVertices();
}

// Corner 0 is the start of the first segment, the last corner is the end of the last segment.
Vec3 AimLaser::GetLocalCorner(std::size_t index) const {
    const std::vector<AimCastChainSegment>& chain = _aimCastState.AimCastChain;
    const Transform& line = _lineRenderer->GetTransform();
    if (index == chain.size()) {
        const AimBoxParams& box = chain.back().AimBoxParams;
        return line.PointToLocal(box.Origin + box.Direction * chain.back().EndDistanceLocal);
    }
    Vec3 corner = line.PointToLocal(chain[index].AimBoxParams.Origin);
    corner.z = 0;
    return corner;
}

// Draws as many corners as fit into laserArray, and fills the remaining elements with support points.
void AimLaser::UpdateLaserVertices() {
    const std::size_t segmentCount = std::min(_aimCastState.AimCastChain.size(), laserArray.size() - 1);
    const std::size_t cornerCount = segmentCount + 1;
    std::size_t remainingSupportPoints = laserArray.size() - cornerCount;

    std::size_t pointCount = 0;
    Vec3 corner = GetLocalCorner(0);
    for (std::size_t i = 0; i < segmentCount; ++i) {
        laserArray[pointCount++] = corner;
        const Vec3 nextCorner = GetLocalCorner(i + 1);
        const SupportPoints supportPoints = GetSupportPoints(corner, nextCorner, i == 0);
        for (int k = 0; k < supportPoints.Count && remainingSupportPoints > 0; ++k, --remainingSupportPoints)
            laserArray[pointCount++] = supportPoints.Points[k];
        corner = nextCorner;
    }
    laserArray[pointCount++] = corner;
    _lineRenderer->SetPoints({laserArray.data(), pointCount});
}

}  // namespace Kelmar::Aiming
