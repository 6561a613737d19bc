#pragma once
#include "diagnostics/debug/DebugDrawer.h"
#include "engine/core/Math.h"

namespace Kelmar::Physics {

// Draws the queries that the game sends to its physics as wireframes. The drawer's colour is restored afterwards.
struct PhysicsDebugging {
    using DebugDrawer = Utils::DebugDrawing::DebugDrawer;

    // Whether the aim and the props draw the areas in which they look for targets. "kelmar --casts" turns this on.
    static bool IsCastDrawingEnabled();
    static void SetCastDrawingEnabled(bool shows);

    // The front of a box faces -z. Only the front corners are stored, relative to the origin; the back corners are their opposites.
    struct Box {
        Box(Engine::Vec3 boxOrigin, Engine::Vec3 halfExtents);
        Box(Engine::Vec3 boxOrigin, Engine::Vec3 halfExtents, Engine::Quat orientation);
        void Rotate(Engine::Quat orientation);

        Engine::Vec3 frontTopLeft() const { return origin + localFrontTopLeft; }
        Engine::Vec3 frontTopRight() const { return origin + localFrontTopRight; }
        Engine::Vec3 frontBottomLeft() const { return origin + localFrontBottomLeft; }
        Engine::Vec3 frontBottomRight() const { return origin + localFrontBottomRight; }
        Engine::Vec3 backTopLeft() const { return origin - localFrontBottomRight; }
        Engine::Vec3 backTopRight() const { return origin - localFrontBottomLeft; }
        Engine::Vec3 backBottomLeft() const { return origin - localFrontTopRight; }
        Engine::Vec3 backBottomRight() const { return origin - localFrontTopLeft; }

        Engine::Vec3 localFrontTopLeft, localFrontTopRight, localFrontBottomLeft, localFrontBottomRight, origin;
    };

    static Engine::Vec3 RotatePointAroundPivot(Engine::Vec3 point, Engine::Vec3 pivot, Engine::Quat rotation) {
        return rotation * (point - pivot) + pivot;
    }
    static Engine::Vec3 CastCenterOnCollision(Engine::Vec3 origin, Engine::Vec3 direction, float hitInfoDistance) {
        return origin + Engine::Math::Normalize(direction) * hitInfoDistance;
    }
    static void DrawBox(const Box& box, Engine::Color color, DebugDrawer& drawer);
    static void DrawBox(Engine::Vec3 origin, Engine::Vec3 halfExtents, Engine::Quat orientation, Engine::Color color, DebugDrawer& drawer) {
        DrawBox(Box(origin, halfExtents, orientation), color, drawer);
    }
    // Draws the box at the start and at the end of the cast, and the paths of its corners.
    static void DrawBoxCastBox(Engine::Vec3 origin, Engine::Vec3 halfExtents, Engine::Quat orientation, Engine::Vec3 direction,
                               float distance, Engine::Color color, DebugDrawer& drawer);
    static void DrawBoxCastOnHit(Engine::Vec3 origin, Engine::Vec3 halfExtents, Engine::Quat orientation, Engine::Vec3 direction,
                                 float hitInfoDistance, Engine::Color color, DebugDrawer& drawer) {
        DrawBox(CastCenterOnCollision(origin, direction, hitInfoDistance), halfExtents, orientation, color, drawer);
    }
    static void DrawSphere(Engine::Vec3 center, float radius, Engine::Color color, DebugDrawer& drawer);  // as three circles
};

}  // namespace Kelmar::Physics
