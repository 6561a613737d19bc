#include "engine/render/SpritePages.h"

#include <algorithm>

#include "engine/core/ProcessState.h"
#include "engine/render/SpriteShape.h"
#include "engine/render/Texture.h"

namespace Engine {
namespace {

constexpr int PageSize = 2048, Rim = 2;

// The rim repeats the border's pixels.
void Copy(const Picture& picture, PixelTexture& into, int left, int bottom, int rim) {
    const std::span<Rgba8> memory = into.Memory();
    for (int y = -rim; y < picture.Height + rim; ++y) {
        const Rgba8* from = picture.Pixels.data() + static_cast<std::size_t>(std::clamp(y, 0, picture.Height - 1)) * picture.Width;
        Rgba8* to = memory.data() + static_cast<std::size_t>(bottom + y) * into.Width() + left;
        std::fill_n(to - rim, rim, from[0]);
        std::copy_n(from, picture.Width, to);
        std::fill_n(to + picture.Width, rim, from[picture.Width - 1]);
    }
    into.Apply(bottom - rim, picture.Height + 2 * rim);
}

}  // namespace

SpritePages& SpritePages::Shared() {
    static constinit ProcessState<SpritePages> state;
    return *state;
}

// Lowest place first, then the leftmost.
bool SpritePages::Page::Take(int width, int height, int& x, int& y) {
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
    const int end = x + width;
    auto covered = Skyline.begin() + static_cast<std::ptrdiff_t>(best), after = covered;
    while (after != Skyline.end() && after->X + after->Width <= end) ++after;
    if (after != Skyline.end() && after->X < end) {
        after->Width -= end - after->X;
        after->X = end;
    }
    covered = Skyline.erase(covered, after);
    Skyline.insert(covered, {x, y + height, width});
    return true;
}

SpritePages::Place SpritePages::Add(const Picture& picture) {
    const int width = picture.Width + 2 * Rim, height = picture.Height + 2 * Rim;
    if (width > PageSize || height > PageSize) {
        Place own{PixelTexture::Make(picture.Width, picture.Height), Rect{0, 0, float(picture.Width), float(picture.Height)}};
        Copy(picture, *own.Page, 0, 0, 0);
        return own;
    }
    std::erase_if(_pages, [](const Page& page) { return !page.Texture; });
    int x = 0, y = 0;
    Held<PixelTexture> fresh;
    auto page = std::find_if(_pages.begin(), _pages.end(), [&](Page& candidate) { return candidate.Take(width, height, x, y); });
    if (page == _pages.end()) {
        const bool isFirst = _pages.empty();  // the start fills it and more
        const int pageHeight = isFirst || height > PageSize / 2 ? PageSize : PageSize / 2;
        fresh = PixelTexture::Make(PageSize, pageHeight);
        page = _pages.insert(_pages.end(), Page{fresh, {{0, 0, PageSize}}});
        page->Texture->SetSmallerCopies(Rim);
        page->Take(width, height, x, y);
    }
    Copy(picture, *page->Texture, x + Rim, y + Rim, Rim);
    return {page->Texture, Rect{float(x + Rim), float(y + Rim), float(picture.Width), float(picture.Height)}};
}

}  // namespace Engine
