#pragma once
#include "diagnostics/debug/DebugDrawer.h"
#include "engine/core/Math.h"

namespace Kelmar::Physics {

// What the game asks its physics, as wire boxes. They leave the drawer's colour as it was.
struct PhysicsDebugging {
    using DebugDrawer = Utils::DebugDrawing::DebugDrawer;

    static bool ShowsCasts();  // off; "kelmar --casts" turns it on: aim and props then draw what they ask
    static void SetShowsCasts(bool shows);

    struct Box {  // the front looks towards -z; corners are relative to the origin, those behind mirror those in front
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
    static void DrawBoxCastBox(Engine::Vec3 origin, Engine::Vec3 halfExtents, Engine::Quat orientation, Engine::Vec3 direction,
                               float distance, Engine::Color color, DebugDrawer& drawer);  // the first, the last, and its way
    static void DrawBoxCastOnHit(Engine::Vec3 origin, Engine::Vec3 halfExtents, Engine::Quat orientation, Engine::Vec3 direction,
                                 float hitInfoDistance, Engine::Color color, DebugDrawer& drawer) {
        DrawBox(CastCenterOnCollision(origin, direction, hitInfoDistance), halfExtents, orientation, color, drawer);
    }
    static void DrawSphere(Engine::Vec3 center, float radius, Engine::Color color, DebugDrawer& drawer);  // as three circles
};

}  // namespace Kelmar::Physics
