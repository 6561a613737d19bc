#include "diagnostics/debug/PhysicsDebugging.h"

#include <cmath>
#include <initializer_list>

#include "engine/core/ProcessState.h"

using namespace Engine;

namespace Kelmar::Physics {

namespace {

struct Casts {
    bool AreShown = false;
};
bool& CastsAreShown() {
    static constinit ProcessState<Casts> casts;
    return casts->AreShown;
}

// Sets the colour of a drawer, and restores the previous one when it goes out of scope.
class ColorScope {
public:
    ColorScope(PhysicsDebugging::DebugDrawer& drawer, Color color) : _drawer(drawer), _previousColor(drawer.Color()) {
        drawer.SetColor(color);
    }
    ColorScope(const ColorScope&) = delete;
    ColorScope& operator=(const ColorScope&) = delete;
    ~ColorScope() { _drawer.SetColor(_previousColor); }

private:
    PhysicsDebugging::DebugDrawer& _drawer;
    const Color _previousColor;
};

}  // namespace

bool PhysicsDebugging::IsCastDrawingEnabled() { return CastsAreShown(); }
void PhysicsDebugging::SetCastDrawingEnabled(bool shows) { CastsAreShown() = shows; }

PhysicsDebugging::Box::Box(Vec3 boxOrigin, Vec3 halfExtents)
    : localFrontTopLeft(-halfExtents.x, halfExtents.y, -halfExtents.z),
      localFrontTopRight(halfExtents.x, halfExtents.y, -halfExtents.z),
      localFrontBottomLeft(-halfExtents.x, -halfExtents.y, -halfExtents.z),
      localFrontBottomRight(halfExtents.x, -halfExtents.y, -halfExtents.z),
      origin(boxOrigin) {}
PhysicsDebugging::Box::Box(Vec3 boxOrigin, Vec3 halfExtents, Quat orientation) : Box(boxOrigin, halfExtents) { Rotate(orientation); }
void PhysicsDebugging::Box::Rotate(Quat orientation) {
    for (Vec3* corner : {&localFrontTopLeft, &localFrontTopRight, &localFrontBottomLeft, &localFrontBottomRight})
        *corner = RotatePointAroundPivot(*corner, Vec3(0), orientation);
}

void PhysicsDebugging::DrawBox(const Box& box, Color color, DebugDrawer& drawer) {
    const ColorScope colorScope(drawer, color);
    const Vec3 front[] = {box.frontTopLeft(), box.frontTopRight(), box.frontBottomRight(), box.frontBottomLeft()};
    const Vec3 back[] = {box.backTopLeft(), box.backTopRight(), box.backBottomRight(), box.backBottomLeft()};
    for (const auto& face : {front, back})
        for (int i = 0; i < 4; ++i) drawer.DrawLine(face[i], face[(i + 1) % 4]);
    for (int i = 0; i < 4; ++i) drawer.DrawLine(front[i], back[i]);
}

void PhysicsDebugging::DrawBoxCastBox(Vec3 origin, Vec3 halfExtents, Quat orientation, Vec3 direction, float distance, Color color,
                                      DebugDrawer& drawer) {
    const Box start(origin, halfExtents, orientation), end(CastCenterOnCollision(origin, direction, distance), halfExtents, orientation);
    {
        const ColorScope colorScope(drawer, color);
        for (const auto corner : {&Box::backBottomLeft, &Box::backBottomRight, &Box::backTopLeft, &Box::backTopRight, &Box::frontTopLeft,
                                  &Box::frontTopRight, &Box::frontBottomLeft, &Box::frontBottomRight})
            drawer.DrawLine((start.*corner)(), (end.*corner)());
    }
    DrawBox(start, color, drawer);
    DrawBox(end, color, drawer);
}

void PhysicsDebugging::DrawSphere(Vec3 center, float radius, Color color, DebugDrawer& drawer) {
    constexpr int segments = 24;
    const ColorScope colorScope(drawer, color);
    const auto pointOnCircle = [&](int axis, int segment) {
        const float angle = 6.2831855f * static_cast<float>(segment) / segments;
        Vec3 point = center;
        point[(axis + 1) % 3] += std::cos(angle) * radius;
        point[(axis + 2) % 3] += std::sin(angle) * radius;
        return point;
    };
    for (int axis = 0; axis < 3; ++axis)
        for (int segment = 0; segment < segments; ++segment)
            drawer.DrawLine(pointOnCircle(axis, segment), pointOnCircle(axis, segment + 1));
}

}  // namespace Kelmar::Physics
