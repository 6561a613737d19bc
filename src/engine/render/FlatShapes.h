#pragma once
#include "engine/render/DrawSource.h"

// What sprites, ribbons and particles share when they make their quads for a camera.
namespace Engine {
class Sprite;

Vec3 SightOf(const ViewPoint& view, Vec3 point);              // the direction in which the camera sees it
Vec3 Pulled(const ViewPoint& view, Vec3 point, float units);  // nearer to the camera, same place on the screen

Rect CoordinatesOf(const Sprite& sprite);  // in its texture, 0..1
// Corners from the lower left one on, by the upper left.
void FillQuad(FlatVertex* quad, const Vec3 (&corners)[4], const Rect& coordinates, Rgba8 color);

}  // namespace Engine
