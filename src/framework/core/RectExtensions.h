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
    static void SetAnchor(Engine::RectTransform& source, AnchorPresets allign, int offsetX = 0, int offsetY = 0);
    static void SetPivot(Engine::RectTransform& source, PivotPresets preset);

    // Return screen positions in pixels from the top left, for canvases whose world units are pixels. `point` is relative to the top left
    // corner of the rectangle, y down.
    static Engine::Rect ToScreenSpaceRect(const Engine::RectTransform& transform);
    static Engine::Vec2 PointLocalToScreenSpace(const Engine::RectTransform& transform, Engine::Vec2 point);
    // Convert a point of the rectangle to a world position. The first takes fractions of the size, the second the units of the rectangle.
    static Engine::Vec3 PointRelativeLocalToWorldSpace(const Engine::RectTransform& transform, Engine::Vec3 point);
    static Engine::Vec3 PointLocalToWorldSpace(const Engine::RectTransform& transform, Engine::Vec3 point);
    // Returns the rectangle on the screen as seen by the canvas's camera, in pixels from the bottom left.
    static Engine::Rect GetScreenRect(const Engine::RectTransform& rectTransform);

    static Engine::Vec3 GetCanvasPosition(const Engine::Transform& transform);  // relative to the nearest canvas; zero without one
    static bool TryGetCanvasCamera(const Engine::Transform& transform, Engine::Camera*& camera);
};

struct RectExtensions {
    static Engine::Vec2 Clamp(const Engine::Rect& rect, Engine::Vec2 position);
};

}  // namespace Orvik::Core::ExtensionMethods
