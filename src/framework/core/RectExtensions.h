#pragma once
#include "engine/core/MathTypes.h"

namespace Engine {
class Camera;
class RectTransform;
class Transform;
}  // namespace Engine

// Anchors and pivots of user interface rectangles, and conversions between their coordinates, the screen and the world.
namespace Orvik::Core::ExtensionMethods {

enum class AnchorPresets : int {
    TopLeft = 0,
    TopCenter = 1,
    TopRight = 2,
    MiddleLeft = 3,
    MiddleCenter = 4,
    MiddleRight = 5,
    BottomLeft = 6,
    BottonCenter = 7,
    BottomRight = 8,
    BottomStretch = 9,  // same as HorStretchBottom
    VertStretchLeft = 10,
    VertStretchRight = 11,
    VertStretchCenter = 12,
    HorStretchTop = 13,
    HorStretchMiddle = 14,
    HorStretchBottom = 15,
    StretchAll = 16
};
enum class PivotPresets : int {
    TopLeft = 0,
    TopCenter = 1,
    TopRight = 2,
    MiddleLeft = 3,
    MiddleCenter = 4,
    MiddleRight = 5,
    BottomLeft = 6,
    BottomCenter = 7,
    BottomRight = 8
};

struct RectTransformExtensions {
    static void ResetOffset(Engine::RectTransform& source);
    static void SetAnchor(Engine::RectTransform& target, AnchorPresets preset, int offsetX = 0, int offsetY = 0);
    static void SetPivot(Engine::RectTransform& source, PivotPresets preset);

    // Returns the rectangle on the screen, in pixels from the top left. The world coordinates of the canvas must be pixels from the bottom
    // left of the screen.
    static Engine::Rect ToScreenSpaceRect(const Engine::RectTransform& transform);
    // Converts a point from local units to the coordinates of ToScreenSpaceRect(). The origin is the top left corner of the rectangle, and
    // y points down.
    static Engine::Vec2 PointLocalToScreenSpace(const Engine::RectTransform& transform, Engine::Vec2 point);

    // Converts a point of the rectangle to a world position. The origin is on the left edge, (1 - pivot.y) * height below the pivot. If
    // pivot.y is 0.5, this is the bottom left corner.
    static Engine::Vec3 PointLocalToWorldSpace(const Engine::RectTransform& transform, Engine::Vec3 point);
    // Does the same as PointLocalToWorldSpace(), but x and y are fractions of the rectangle's width and height.
    static Engine::Vec3 PointRelativeLocalToWorldSpace(const Engine::RectTransform& transform, Engine::Vec3 point);

    // Returns the rectangle in pixels from the bottom left of the screen, as seen by the camera of its canvas. If the canvas has no camera,
    // uses the main camera or any other camera. Throws InvalidOperationError if there is no camera at all.
    static Engine::Rect GetScreenRect(const Engine::RectTransform& rectTransform);
    // Returns the position relative to the nearest active canvas, or zero if there is no such canvas.
    static Engine::Vec3 GetCanvasPosition(const Engine::Transform& transform);
    static bool TryGetCanvasCamera(const Engine::Transform& transform, Engine::Camera*& camera);
};

struct RectExtensions {
    static Engine::Vec2 Clamp(const Engine::Rect& rect, Engine::Vec2 position);
};

}  // namespace Orvik::Core::ExtensionMethods
