#pragma once
#include "engine/render/DrawSource.h"

// Functions for building quads.
namespace Engine {
class Sprite;

// Returns the unit vector from the camera towards the point. In an orthographic view, all points have the same direction.
Vec3 ViewDirectionTo(const ViewPoint& view, Vec3 point);
// Returns the point with its depth reduced by `distance`, at the same position on the screen. In a perspective view, a point that would end
// up behind the camera is not moved.
Vec3 MovedTowardsCamera(const ViewPoint& view, Vec3 point, float distance);

Rect UVRectOf(const Sprite& sprite);  // the sprite's rectangle in its texture, from 0 to 1
// The corners are in the order lower left, upper left, upper right, lower right.
void FillQuad(QuadVertex* quad, const Vec3 (&corners)[4], const Rect& uvRect, Rgba8 color);

}  // namespace Engine
