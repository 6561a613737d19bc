#pragma once
#include "diagnostics/debug/DebugDrawer.h"
#include "engine/core/Math.h"

namespace Kelmar::Physics {

// Draws physics queries of the game as wireframes. Each drawing function restores the colour of the drawer afterwards.
struct PhysicsDebugging {
    using DebugDrawer = Utils::DebugDrawing::DebugDrawer;

    // If enabled, the aim laser and some props draw the areas in which they search for targets. The game's argument "--casts" enables this.
    static bool IsCastDrawingEnabled();
    static void SetCastDrawingEnabled(bool isEnabled);

    // A box whose front faces -z before it is rotated. Only the front corners are stored, relative to the center `origin`. The back corner
    // diagonally opposite to a front corner p is -p.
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
    static void DrawSphere(Engine::Vec3 center, float radius, Engine::Color color, DebugDrawer& drawer);  // draws three circles
};

}  // namespace Kelmar::Physics
