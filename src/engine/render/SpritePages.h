#pragma once
#include <vector>

#include "engine/core/MathTypes.h"
#include "engine/core/Ref.h"

namespace Engine {
class PixelTexture;
struct Picture;

// Shares out textures of 2048 x 2048 or 1024 pixels among sprites. Each has a rim of two pixels in the colour of its border, so that
// neither filtering nor the halved copies for far sprites mix neighbours. Places are never given back, but a page goes with its last
// sprite.
class SpritePages {
public:
    static SpritePages& Shared();

    struct Place {
        Held<PixelTexture> Page;
        Rect Pixels;
    };
    Place Add(const Picture& picture);  // one too large for a page gets a texture of its own

private:
    struct Step {  // the upper border of what is taken, from left to right
        int X, Y, Width;
    };
    struct Page {
        Ref<PixelTexture> Texture;  // held by its sprites
        std::vector<Step> Skyline;
        bool Take(int width, int height, int& x, int& y);
    };
    std::vector<Page> _pages;
};

}  // namespace Engine
