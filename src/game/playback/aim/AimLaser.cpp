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

// Points near a corner keep the line's bend there, and its width up to it.
SupportPoints SupportPointsOf(Vec3 from, Vec3 to, bool isFirstLeg) {
    constexpr float Near = AimLaser::SUPPORT_VERTEX_DISTANCE;
    const float length = glm::distance(from, to);
    if (length < 0.25f) return {};
    const Vec3 offset = (to - from) / length * Near;
    if (isFirstLeg) return {1, {to - offset}};
    if (length < 1.5f) return {1, {(from + to) * 0.5f}};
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

void AimLaser::OnWake() { _baseWidth = _lineRenderer->WidthMultiplier(); }  // before anybody can have set the opacity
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
    if (Physics::PhysicsDebugging::ShowsCasts()) AimRaycasting::PreviewRaycast(_aimCastState, {1, 0.2f, 0.9f});
    UpdateLaserVertices();
}

// All corners that fit are drawn, and as many support points as there is room for beside them.
void AimLaser::UpdateLaserVertices() {
    const std::vector<AimCastChainSegment>& chain = _aimCastState.AimCastChain;
    const Transform& line = _lineRenderer->GetTransform();
    const std::size_t legs = std::min(chain.size(), laserArray.size() - 1);
    std::size_t supportsLeft = laserArray.size() - legs - 1, count = 0;

    const auto startOf = [&](const AimCastChainSegment& leg) {
        Vec3 corner = line.PointToLocal(leg.AimBoxParams.Origin);
        corner.z = 0;
        return corner;
    };
    Vec3 corner = startOf(chain.front());
    for (std::size_t i = 0; i < legs; ++i) {
        const AimBoxParams& box = chain[i].AimBoxParams;
        const Vec3 next =
            i + 1 < chain.size() ? startOf(chain[i + 1]) : line.PointToLocal(box.Origin + box.Direction * chain[i].EndDistanceLocal);
        laserArray[count++] = corner;
        const SupportPoints supports = SupportPointsOf(corner, next, i == 0);
        for (int k = 0; k < supports.Count && supportsLeft > 0; ++k, --supportsLeft) laserArray[count++] = supports.Points[k];
        corner = next;
    }
    laserArray[count++] = corner;
    _lineRenderer->SetPoints({laserArray.data(), count});
}

}  // namespace Kelmar::Aiming
