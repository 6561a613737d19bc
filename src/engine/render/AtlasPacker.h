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
    struct PixelPosition {
        int X, Y;
    };
    // The skyline is the upper edge of the used area of a page. It consists of horizontal segments.
    struct Segment {
        int X, Y, Width;

        int Right() const { return X + Width; }
        void RemovePartLeftOf(int x);
    };
    struct Page {
        Ref<PixelTexture> Texture;     // owned by the sprites on the page
        std::vector<Segment> Skyline;  // from left to right

        // Returns the lower left corner of the allocated area, or nullopt if there is not enough space.
        std::optional<PixelPosition> Allocate(int width, int height);
        std::optional<std::size_t> FindLowestSegment(int width, int height) const;  // returns nullopt if there is not enough space
        int SkylineHeight(std::size_t firstIndex, int width) const;
        void ReplaceCoveredSegments(std::size_t firstIndex, const Segment& newSegment);
    };
    struct Allocation {
        StrongRef<PixelTexture> Page;
        PixelPosition LowerLeft;
    };
    Allocation Allocate(int width, int height);  // finds space on a page, or adds a page
    StrongRef<PixelTexture> AddPage(int minHeight);

    std::vector<Page> _pages;
};

}  // namespace Engine
