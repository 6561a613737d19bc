#include "engine/render/AtlasPacker.h"

#include <algorithm>

#include "engine/core/Resettable.h"
#include "engine/render/SpriteShape.h"
#include "engine/render/Texture.h"

namespace Engine {
namespace {

constexpr int PageSize = 2048, Padding = 2, MipmapCount = 2;

// Copies the image to (left, bottom) and surrounds it with `padding` pixels that repeat its border, so that neighbouring images do not
// blend into it when the texture is scaled.
void CopyToPage(const Bitmap& image, PixelTexture& page, int left, int bottom, int padding) {
    // The rows below the image repeat its first row, and the rows above the image repeat its last row.
    const std::span<Rgba8> pagePixels = page.PixelData();
    for (int y = -padding; y < image.Height + padding; ++y) {
        const auto sourceRow = static_cast<std::size_t>(std::clamp(y, 0, image.Height - 1));
        const auto targetRow = static_cast<std::size_t>(bottom + y);
        const Rgba8* source = image.Pixels.data() + sourceRow * image.Width;
        Rgba8* target = pagePixels.data() + targetRow * page.Width() + left;

        std::fill_n(target - padding, padding, source[0]);
        std::copy_n(source, image.Width, target);
        std::fill_n(target + image.Width, padding, source[image.Width - 1]);
    }

    page.Apply(bottom - padding, image.Height + 2 * padding);  // marks these rows for uploading
}

}  // namespace

AtlasPacker& AtlasPacker::Instance() {
    static constinit Resettable<AtlasPacker> state;
    return *state;
}

// Returns the lowest free y for an area of this width whose left edge is at the start of a step.
int AtlasPacker::Page::SkylineHeight(std::size_t firstStep, int width) const {
    const int right = Skyline[firstStep].X + width;
    int highest = 0;
    for (std::size_t i = firstStep; i < Skyline.size() && Skyline[i].X < right; ++i) highest = std::max(highest, Skyline[i].Y);
    return highest;
}

// Finds the lowest free place for an area whose left edge is at the start of a step, and returns the index of this step. If several places
// are equally low, chooses the leftmost.
std::optional<std::size_t> AtlasPacker::Page::FindLowestStep(int width, int height) const {
    const int pageHeight = Texture->Height();
    std::optional<std::size_t> lowestStep;
    int lowestBottom = pageHeight;
    for (std::size_t i = 0; i < Skyline.size() && Skyline[i].X + width <= PageSize; ++i) {
        const int bottom = SkylineHeight(i, width);
        if (bottom + height <= pageHeight && bottom < lowestBottom) {
            lowestStep = i;
            lowestBottom = bottom;
        }
    }
    return lowestStep;
}

// Replaces the steps that the new step covers. Keeps the part of the last step that extends beyond the new one.
void AtlasPacker::Page::ReplaceCoveredSteps(std::size_t firstStep, const Step& newStep) {
    const int right = newStep.X + newStep.Width;
    const auto firstCovered = Skyline.begin() + static_cast<std::ptrdiff_t>(firstStep);
    auto firstKept = firstCovered;
    while (firstKept != Skyline.end() && firstKept->X + firstKept->Width <= right) ++firstKept;
    if (firstKept != Skyline.end() && firstKept->X < right) {
        firstKept->Width -= right - firstKept->X;
        firstKept->X = right;
    }
    const auto insertPosition = Skyline.erase(firstCovered, firstKept);
    Skyline.insert(insertPosition, newStep);
}

bool AtlasPacker::Page::Allocate(int width, int height, int& x, int& y) {
    const std::optional<std::size_t> lowestStep = FindLowestStep(width, height);
    if (!lowestStep) return false;
    x = Skyline[*lowestStep].X;
    y = SkylineHeight(*lowestStep, width);

    ReplaceCoveredSteps(*lowestStep, {x, y + height, width});
    return true;
}

AtlasPacker::Area AtlasPacker::Add(const Bitmap& image) {
    const Vec2 imageSize(image.Width, image.Height);
    const int width = image.Width + 2 * Padding, height = image.Height + 2 * Padding;

    // An image that is too large for a page gets its own texture.
    if (width > PageSize || height > PageSize) {
        const StrongRef<PixelTexture> ownTexture = PixelTexture::Make(image.Width, image.Height);
        CopyToPage(image, *ownTexture, 0, 0, /*padding=*/0);
        return {ownTexture, Rect{0, 0, imageSize.x, imageSize.y}};
    }

    int x = 0, y = 0;
    const StrongRef<PixelTexture> page = Allocate(width, height, x, y);
    const int left = x + Padding, bottom = y + Padding;
    CopyToPage(image, *page, left, bottom, Padding);
    return {page, Rect{float(left), float(bottom), imageSize.x, imageSize.y}};
}

StrongRef<PixelTexture> AtlasPacker::Allocate(int width, int height, int& x, int& y) {
    // Forget pages whose last sprite was destroyed. Then use the first page with enough space.
    std::erase_if(_pages, [](const Page& page) { return !page.Texture; });
    for (Page& page : _pages)
        if (page.Allocate(width, height, x, y)) return page.Texture;

    // Otherwise, add a page. The first page is large, and so are pages for images that are too high for a small page.
    const bool needsLargePage = _pages.empty() || height > PageSize / 2;
    const StrongRef<PixelTexture> texture = PixelTexture::Make(PageSize, needsLargePage ? PageSize : PageSize / 2);
    texture->SetMipmapCount(MipmapCount);

    // The skyline of an empty page is a single step at the bottom.
    const Step emptySkyline{0, 0, PageSize};
    Page& newPage = _pages.emplace_back(Page{texture, {emptySkyline}});
    newPage.Allocate(width, height, x, y);
    return texture;
}

}  // namespace Engine
