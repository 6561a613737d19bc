#pragma once
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "engine/core/MathTypes.h"

namespace Engine {
template <class T> class TypeBuilder;

inline constexpr Color DefaultInkColor{0.0902f, 0.051f, 0.1412f};  // colour of all ink lines in the game

// A filled shape with an ink line around it. A sprite is drawn from a list of these, later ones on top. Positions are in pixels from the
// bottom left corner of the sprite. Exactly one of the first five fields is set and selects the kind of shape.
struct SpriteShape {
    static void Describe(TypeBuilder<SpriteShape>& type);

    std::optional<Vec2> Star;     // its centre; Radius: from there to the valleys (x) and to the tips of the rays (y)
    std::optional<Vec2> Ellipse;  // its centre; Radius: half of its width and height
    std::optional<Rect> Box;
    std::vector<Vec2> Path;
    std::string Text;  // a single line in the bold comic font; At is the middle of its baseline

    Vec2 At{0};
    Vec2 Radius{0};
    Vec2 Stretch{1};            // of a star: factors for its width and height
    int Points = 9;             // rays of a star
    float Jag = 0;              // of a star: 0 for even rays, 1 for very uneven ones
    float Turn = 0;             // rotation around the shape's centre in degrees, counter-clockwise; not for text
    float Round = 0;            // radius of a box's corners; if above 0, the rays of a star or the corners of a path are round
    bool Open = false;          // a path that is not closed: only its ink line is drawn
    float Size = 64;            // of text: height of the font in pixels
    float Slant = 0, Rise = 0;  // of text: how far letters lean to the right, and how steeply the line climbs

    Color Fill{0, 0, 0, 0};
    float Ink = 0;  // width of the ink line outside the shape, in pixels; an open path is twice as wide
    Color InkColor = DefaultInkColor;
};

// Row 0 is at the bottom, as in textures.
struct Bitmap {
    int Width = 0, Height = 0;
    std::vector<Rgba8> Pixels;
};
Bitmap DrawShapes(int width, int height, std::span<const SpriteShape> shapes);

}  // namespace Engine
