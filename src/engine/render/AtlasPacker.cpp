#include "engine/render/AtlasPacker.h"

#include <algorithm>

#include "engine/core/ProcessState.h"
#include "engine/render/SpriteShape.h"
#include "engine/render/Texture.h"

namespace Engine {
namespace {

constexpr int PageSize = 2048, Rim = 2;

// Surrounds the copy with `rim` pixels that repeat its border.
void Copy(const Bitmap& picture, PixelTexture& page, int left, int bottom, int rim) {
    const std::span<Rgba8> memory = page.PixelData();
    for (int y = -rim; y < picture.Height + rim; ++y) {
        const Rgba8* source = picture.Pixels.data() + static_cast<std::size_t>(std::clamp(y, 0, picture.Height - 1)) * picture.Width;
        Rgba8* target = memory.data() + static_cast<std::size_t>(bottom + y) * page.Width() + left;
        std::fill_n(target - rim, rim, source[0]);
        std::copy_n(source, picture.Width, target);
        std::fill_n(target + picture.Width, rim, source[picture.Width - 1]);
    }
    page.Apply(bottom - rim, picture.Height + 2 * rim);
}

}  // namespace

AtlasPacker& AtlasPacker::Instance() {
    static constinit ProcessState<AtlasPacker> state;
    return *state;
}

// Chooses the lowest position that is free, and of several the leftmost.
bool AtlasPacker::Page::Allocate(int width, int height, int& x, int& y) {
    std::size_t best = Skyline.size();
    const int pageHeight = Texture->Height();
    y = pageHeight;
    for (std::size_t i = 0; i < Skyline.size() && Skyline[i].X + width <= PageSize; ++i) {
        int top = 0;
        for (std::size_t j = i; j < Skyline.size() && Skyline[j].X < Skyline[i].X + width; ++j) top = std::max(top, Skyline[j].Y);
        if (top + height <= pageHeight && top < y) {
            best = i;
            y = top;
        }
    }
    if (best == Skyline.size()) return false;
    x = Skyline[best].X;

    // Replaces the steps below the new area. The last of them may be wider than needed; the rest of it stays.
    const int end = x + width;
    auto firstCovered = Skyline.begin() + static_cast<std::ptrdiff_t>(best), after = firstCovered;
    while (after != Skyline.end() && after->X + after->Width <= end) ++after;
    if (after != Skyline.end() && after->X < end) {
        after->Width -= end - after->X;
        after->X = end;
    }
    firstCovered = Skyline.erase(firstCovered, after);
    Skyline.insert(firstCovered, {x, y + height, width});
    return true;
}

AtlasPacker::Area AtlasPacker::Add(const Bitmap& picture) {
    const int width = picture.Width + 2 * Rim, height = picture.Height + 2 * Rim;
    if (width > PageSize || height > PageSize) {
        Area area{PixelTexture::Make(picture.Width, picture.Height), Rect{0, 0, float(picture.Width), float(picture.Height)}};
        Copy(picture, *area.Page, 0, 0, 0);
        return area;
    }
    std::erase_if(_pages, [](const Page& page) { return !page.Texture; });
    int x = 0, y = 0;
    Held<PixelTexture> newTexture;
    auto page = std::find_if(_pages.begin(), _pages.end(), [&](Page& candidate) { return candidate.Allocate(width, height, x, y); });
    if (page == _pages.end()) {
        const bool isFirst = _pages.empty();  // the first page is large, because starting the game fills it
        const int pageHeight = isFirst || height > PageSize / 2 ? PageSize : PageSize / 2;
        newTexture = PixelTexture::Make(PageSize, pageHeight);
        page = _pages.insert(_pages.end(), Page{newTexture, {{0, 0, PageSize}}});
        page->Texture->SetMipmapCount(Rim);
        page->Allocate(width, height, x, y);
    }
    Copy(picture, *page->Texture, x + Rim, y + Rim, Rim);
    return {page->Texture, Rect{float(x + Rim), float(y + Rim), float(picture.Width), float(picture.Height)}};
}

}  // namespace Engine
