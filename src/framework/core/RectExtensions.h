#pragma once
#include "engine/core/MathTypes.h"

namespace Engine {
class Camera;
class RectTransform;
class Transform;
}  // namespace Engine

// Places of user interface rectangles, and where they stand on the screen.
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
    BottomStretch = 9,  // as HorStretchBottom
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

    // Pixels from the top left, for a rectangle whose units are pixels.
    static Engine::Rect ToScreenSpaceRect(const Engine::RectTransform& transform);
    static Engine::Vec2 PointLocalToScreenSpace(const Engine::RectTransform& transform, Engine::Vec2 point);  // from its top left corner
    // From the rectangle, in fractions or in its units, to the world.
    static Engine::Vec3 PointRelativeLocalToWorldSpace(const Engine::RectTransform& transform, Engine::Vec3 point);
    static Engine::Vec3 PointLocalToWorldSpace(const Engine::RectTransform& transform, Engine::Vec3 point);
    static Engine::Rect GetScreenRect(const Engine::RectTransform& rectTransform);  // pixels from the bottom left, as its camera sees it

    static Engine::Vec3 GetCanvasPosition(const Engine::Transform& transform);  // in the nearest canvas; without one: zero
    static bool TryGetCanvasCamera(const Engine::Transform& transform, Engine::Camera*& camera);
};

struct RectExtensions {
    static Engine::Vec2 Clamp(const Engine::Rect& rect, Engine::Vec2 position);
};

}  // namespace Orvik::Core::ExtensionMethods
