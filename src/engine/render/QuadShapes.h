#pragma once
#include "engine/render/DrawSource.h"

// Functions with which sprites, ribbons and particles build their quads for a camera.
namespace Engine {
class Sprite;

Vec3 ViewDirectionTo(const ViewPoint& view, Vec3 point);                  // the direction in which the camera sees the point
Vec3 MovedTowardsCamera(const ViewPoint& view, Vec3 point, float units);  // moved towards the camera, at the same position on the screen

Rect UVRectOf(const Sprite& sprite);  // the sprite's rectangle in its texture, 0 to 1
// The corners are in the order lower left, upper left, upper right, lower right.
void FillQuad(QuadVertex* quad, const Vec3 (&corners)[4], const Rect& coordinates, Rgba8 color);

}  // namespace Engine
