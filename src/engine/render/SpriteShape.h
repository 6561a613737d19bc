#pragma once
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "engine/core/MathTypes.h"

namespace Engine {
template <class T> class TypeBuilder;

inline constexpr Color StyleInk{0.0902f, 0.051f, 0.1412f};  // the one ink of all drawing

// One outline of a sprite's picture, in pixels from its bottom left corner: filled, with a line of ink around it. Exactly one of
// the first five fields says what it is. Sprites are lists of these, later ones on top, so that all pictures have the same pen.
struct SpriteShape {
    static void Describe(TypeBuilder<SpriteShape>& type);

    std::optional<Vec2> Star;     // the middle; Radius: valleys and rays
    std::optional<Vec2> Ellipse;  // the middle; Radius: half width and height
    std::optional<Rect> Box;
    std::vector<Vec2> Path;
    std::string Text;  // one line in the bold comic face, its middle at At

    Vec2 At{0};
    Vec2 Radius{0};
    Vec2 Stretch{1};            // of a star
    int Points = 9;             // rays of a star
    float Jag = 0;              // 0..1: how uneven its rays are
    float Turn = 0;             // degrees, to the left; around the middle
    float Round = 0;            // Box: its corners' radius; else above 0: a star with bumps, a path without corners
    bool Open = false;          // a path that is only a line of ink
    float Size = 64;            // of the text, as the next
    float Slant = 0, Rise = 0;  // leaning to the right, climbing to the right

    Color Fill{0, 0, 0, 0};
    float Ink = 0;  // pixels outside the outline
    Color InkColor = StyleInk;
};

// Row 0 at the bottom, as in textures.
struct Picture {
    int Width = 0, Height = 0;
    std::vector<Rgba8> Pixels;
};
Picture DrawShapes(int width, int height, std::span<const SpriteShape> shapes);

}  // namespace Engine
