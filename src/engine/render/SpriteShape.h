#pragma once
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "engine/core/MathTypes.h"

namespace Engine {
template <class T> class TypeBuilder;

inline constexpr Color DefaultInkColor{0.0902f, 0.051f, 0.1412f};  // default colour of ink lines

// A shape with a fill and an ink line around it. A Sprite or DrawnTexture is drawn from a list of shapes; later shapes cover earlier ones.
// Positions are in pixels from the bottom left corner of the picture. Set exactly one of StarCenter, EllipseCenter, Box,
// Path and Text.
struct SpriteShape {
    static void Describe(TypeBuilder<SpriteShape>& type);

    std::optional<Vec2> StarCenter;     // see Radius, Stretch, TipCount and RadiusVariation
    std::optional<Vec2> EllipseCenter;  // see Radius
    std::optional<Rect> Box;
    std::vector<Vec2> Path;  // corners of a polygon
    std::string Text;        // a single line in the display font; see TextPosition, FontSize and BaselineSlope

    Vec2 TextPosition{0};  // Text: center of the baseline
    Vec2 Radius{0};        // Ellipse: half of the width and height; Star: distance from the center to the valleys (x) and to the tips (y)
    Vec2 Stretch{1};       // Star: factors for the width and height
    int TipCount = 9;      // Star: number of tips
    float RadiusVariation = 0;  // Star: how much the lengths of the rays differ, from 0 to 1
    float Rotation = 0;         // all but Text: rotation around the center in degrees, counter-clockwise
    float CornerRadius = 0;     // Box: radius of the corners; Star and Path: any value above 0 rounds the tips or corners
    bool IsOpenPath = false;    // Path: if true, the last corner is not joined to the first, and only the ink line is drawn
    float FontSize = 64;        // Text: font size in pixels
    float BaselineSlope = 0;    // Text: slope of the baseline

    Color Fill{0, 0, 0, 0};
    // Width of the outline in pixels, measured from the edge of the shape outwards. The line of an open Path has this width on both sides.
    float StrokeWidth = 0;
    Color StrokeColor = DefaultInkColor;
};

// Pixels in rows. Row 0 is at the bottom, as in textures.
struct Bitmap {
    int Width = 0, Height = 0;
    std::vector<Rgba8> Pixels;
};
Bitmap DrawShapes(int width, int height, std::span<const SpriteShape> shapes);

}  // namespace Engine
