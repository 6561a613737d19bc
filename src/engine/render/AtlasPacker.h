#pragma once
#include <vector>

#include "engine/core/MathTypes.h"
#include "engine/core/Ref.h"

namespace Engine {
class PixelTexture;
struct Bitmap;

// Packs sprites into shared textures, the pages, of 2048 x 2048 or 2048 x 1024 pixels. Each sprite is surrounded by a rim of two pixels
// that repeats its border, so that filtering and mipmaps do not mix neighbouring sprites. The area of a single sprite is never reused; a
// page is freed with its last sprite.
class AtlasPacker {
public:
    static AtlasPacker& Instance();

    struct Area {
        Held<PixelTexture> Page;
        Rect Pixels;
    };
    Area Add(const Bitmap& picture);  // a picture that is too large for a page gets its own texture

private:
    struct Step {  // a horizontal piece of the skyline, which is the upper edge of the used area
        int X, Y, Width;
    };
    struct Page {
        Ref<PixelTexture> Texture;                             // owned by its sprites
        std::vector<Step> Skyline;                             // from left to right
        bool Allocate(int width, int height, int& x, int& y);  // returns false if there is not enough space
    };
    std::vector<Page> _pages;
};

}  // namespace Engine
