#include "diagnostics/debug/PhysicsDebugging.h"

#include <array>
#include <cmath>
#include <initializer_list>

#include "engine/core/Resettable.h"

using namespace Engine;

namespace Kelmar::Physics {

namespace {

struct DrawingSettings {
    bool IsCastDrawingEnabled = false;
};
DrawingSettings& Settings() {
    static constinit Resettable<DrawingSettings> settings;
    return *settings;
}

// Sets the colour of a drawer. The destructor restores the previous colour.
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

using Box = PhysicsDebugging::Box;

std::array<Vec3, 8> CornersOf(const Box& box) {
    return {box.backBottomLeft(), box.backBottomRight(), box.backTopLeft(),     box.backTopRight(),
            box.frontTopLeft(),   box.frontTopRight(),   box.frontBottomLeft(), box.frontBottomRight()};
}

}  // namespace

bool PhysicsDebugging::IsCastDrawingEnabled() { return Settings().IsCastDrawingEnabled; }
void PhysicsDebugging::SetCastDrawingEnabled(bool isEnabled) { Settings().IsCastDrawingEnabled = isEnabled; }

// Only the four front corners are stored, relative to the centre of the box. The back corner that is diagonally opposite to a front corner
// p is always -p.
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
    for (const Vec3* corners : {front, back})
        for (int i = 0; i < 4; ++i) drawer.DrawLine(corners[i], corners[(i + 1) % 4]);
    for (int i = 0; i < 4; ++i) drawer.DrawLine(front[i], back[i]);
}

void PhysicsDebugging::DrawBoxCastBox(Vec3 origin, Vec3 halfExtents, Quat orientation, Vec3 direction, float distance, Color color,
                                      DebugDrawer& drawer) {
    const Box start(origin, halfExtents, orientation);
    const Box end(CastCenterOnCollision(origin, direction, distance), halfExtents, orientation);
    const std::array<Vec3, 8> startCorners = CornersOf(start), endCorners = CornersOf(end);
    {
        const ColorScope colorScope(drawer, color);
        for (std::size_t i = 0; i < startCorners.size(); ++i) drawer.DrawLine(startCorners[i], endCorners[i]);
    }
    DrawBox(start, color, drawer);
    DrawBox(end, color, drawer);
}

// Draws a circle in the plane of two axes, which are indices of a Vec3.
static void DrawCircle(Vec3 center, float radius, int firstAxis, int secondAxis, PhysicsDebugging::DebugDrawer& drawer) {
    constexpr int segmentCount = 24;
    constexpr float fullCircle = 6.2831855f;  // radians
    const auto segmentStart = [&](int segment) {
        const float angle = fullCircle * static_cast<float>(segment) / segmentCount;
        Vec3 point = center;
        point[firstAxis] += std::cos(angle) * radius;
        point[secondAxis] += std::sin(angle) * radius;
        return point;
    };
    for (int segment = 0; segment < segmentCount; ++segment) drawer.DrawLine(segmentStart(segment), segmentStart(segment + 1));
}
void PhysicsDebugging::DrawSphere(Vec3 center, float radius, Color color, DebugDrawer& drawer) {
    constexpr int x = 0, y = 1, z = 2;
    const ColorScope colorScope(drawer, color);
    DrawCircle(center, radius, y, z, drawer);
    DrawCircle(center, radius, z, x, drawer);
    DrawCircle(center, radius, x, y, drawer);
}

}  // namespace Kelmar::Physics
