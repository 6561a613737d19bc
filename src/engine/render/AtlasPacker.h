#pragma once
#include <optional>
#include <vector>

#include "engine/core/MathTypes.h"
#include "engine/core/Ref.h"

namespace Engine {
class PixelTexture;
struct Bitmap;

// Packs sprites into shared textures, which are called pages. Each sprite on a page is surrounded by padding that repeats its border, so
// that texture filtering does not mix neighbouring sprites. The area of a destroyed sprite is not used again.
class AtlasPacker {
public:
    static AtlasPacker& Instance();

    struct Area {
        StrongRef<PixelTexture> Page;
        Rect PixelRect;
    };
    Area Add(const Bitmap& image);  // an image that is too large for a page gets its own texture

private:
    // The skyline is the upper edge of the used area of a page. It consists of horizontal steps.
    struct Step {
        int X, Y, Width;
    };
    struct Page {
        Ref<PixelTexture> Texture;  // owned by the sprites on the page
        std::vector<Step> Skyline;  // from left to right

        // Sets x and y to the lower left corner of the allocated area. Returns false if there is not enough space.
        bool Allocate(int width, int height, int& x, int& y);
        void ReplaceCoveredSteps(std::size_t firstStep, const Step& newStep);
        int SkylineHeight(std::size_t firstStep, int width) const;
        std::optional<std::size_t> FindLowestStep(int width, int height) const;  // returns nullopt if there is not enough space
    };
    // Finds space on a page, or adds a page. Returns the page, and sets x and y to the lower left corner of the area.
    StrongRef<PixelTexture> Allocate(int width, int height, int& x, int& y);

    std::vector<Page> _pages;
};

}  // namespace Engine
