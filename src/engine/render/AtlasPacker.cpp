#include "engine/render/AtlasPacker.h"

#include <algorithm>

#include "engine/core/Resettable.h"
#include "engine/render/SpriteShape.h"
#include "engine/render/Texture.h"

namespace Engine {
namespace {

constexpr int PageSize = 2048, Padding = 2, MipmapCount = 2;

// Copies the row to `target`. The `padding` pixels on both sides of the row repeat its first and its last pixel.
void CopyPaddedRow(std::span<const Rgba8> row, Rgba8* target, int padding) {
    std::fill_n(target - padding, padding, row.front());
    std::copy(row.begin(), row.end(), target);
    std::fill_n(target + row.size(), padding, row.back());
}

// Copies the image to (left, bottom) and surrounds it with `padding` pixels that repeat its border, so that neighbouring images do not
// blend into it when the texture is scaled.
void CopyToPage(const Bitmap& image, PixelTexture& page, int left, int bottom, int padding) {
    const std::span<const Rgba8> imagePixels = image.Pixels;
    const std::span<Rgba8> pagePixels = page.PixelData();
    const auto imageWidth = static_cast<std::size_t>(image.Width);
    for (int y = -padding; y < image.Height + padding; ++y) {
        // The rows below the image repeat its first row, and the rows above the image repeat its last row.
        const auto sourceRow = static_cast<std::size_t>(std::clamp(y, 0, image.Height - 1));
        const auto targetRow = static_cast<std::size_t>(bottom + y);
        Rgba8* target = pagePixels.data() + targetRow * page.Width() + left;
        CopyPaddedRow(imagePixels.subspan(sourceRow * imageWidth, imageWidth), target, padding);
    }

    page.Apply(bottom - padding, image.Height + 2 * padding);  // marks these rows for uploading
}

// An image that is too large for a page gets its own texture.
AtlasPacker::Area MakeOwnTexture(const Bitmap& image) {
    const StrongRef<PixelTexture> texture = PixelTexture::Make(image.Width, image.Height);
    CopyToPage(image, *texture, 0, 0, /*padding=*/0);
    return {texture, Rect{0, 0, float(image.Width), float(image.Height)}};
}

}  // namespace

AtlasPacker& AtlasPacker::Instance() {
    static constinit Resettable<AtlasPacker> state;
    return *state;
}

AtlasPacker::Area AtlasPacker::Add(const Bitmap& image) {
    const int paddedWidth = image.Width + 2 * Padding, paddedHeight = image.Height + 2 * Padding;
    if (paddedWidth > PageSize || paddedHeight > PageSize) return MakeOwnTexture(image);

    const Allocation allocation = Allocate(paddedWidth, paddedHeight);
    const int left = allocation.LowerLeft.X + Padding, bottom = allocation.LowerLeft.Y + Padding;
    CopyToPage(image, *allocation.Page, left, bottom, Padding);
    return {allocation.Page, Rect{float(left), float(bottom), float(image.Width), float(image.Height)}};
}

AtlasPacker::Allocation AtlasPacker::Allocate(int width, int height) {
    // Forget pages whose last sprite was destroyed. Then use the first page with enough space.
    std::erase_if(_pages, [](const Page& page) { return !page.Texture; });
    for (Page& page : _pages) {
        const std::optional<PixelPosition> position = page.Allocate(width, height);
        if (position) return {page.Texture, *position};
    }

    const StrongRef<PixelTexture> newTexture = AddPage(height);
    return {newTexture, _pages.back().Allocate(width, height).value()};
}

// Returns the texture of the new page, which is destroyed unless the caller keeps it.
StrongRef<PixelTexture> AtlasPacker::AddPage(int minHeight) {
    // The first page is large, and so are pages for images that are too high for a small page.
    const bool isLarge = _pages.empty() || minHeight > PageSize / 2;
    const StrongRef<PixelTexture> texture = PixelTexture::Make(PageSize, isLarge ? PageSize : PageSize / 2);
    texture->SetMipmapCount(MipmapCount);

    // The skyline of an empty page is a single segment at the bottom.
    const Segment emptySkyline{0, 0, PageSize};
    _pages.push_back(Page{texture, {emptySkyline}});
    return texture;
}

std::optional<AtlasPacker::PixelPosition> AtlasPacker::Page::Allocate(int width, int height) {
    const std::optional<std::size_t> lowestSegment = FindLowestSegment(width, height);
    if (!lowestSegment) return std::nullopt;
    const PixelPosition lowerLeft{Skyline[*lowestSegment].X, SkylineHeight(*lowestSegment, width)};

    ReplaceCoveredSegments(*lowestSegment, {lowerLeft.X, lowerLeft.Y + height, width});
    return lowerLeft;
}

// Finds the lowest free space for an area whose left edge is at the start of a segment, and returns the index of this segment. If several
// spaces are equally low, chooses the leftmost.
std::optional<std::size_t> AtlasPacker::Page::FindLowestSegment(int width, int height) const {
    const int pageHeight = Texture->Height();
    std::optional<std::size_t> lowestSegment;
    int lowestY = pageHeight;
    for (std::size_t i = 0; i < Skyline.size(); ++i) {
        const bool exceedsRightEdge = Skyline[i].X + width > PageSize;
        if (exceedsRightEdge) break;  // the following segments are even farther to the right

        const int y = SkylineHeight(i, width);
        if (y + height <= pageHeight && y < lowestY) {
            lowestSegment = i;
            lowestY = y;
        }
    }
    return lowestSegment;
}

// Returns the lowest free y for an area of this width whose left edge is at the start of a segment.
int AtlasPacker::Page::SkylineHeight(std::size_t firstIndex, int width) const {
    const int right = Skyline[firstIndex].X + width;
    int highest = 0;
    for (std::size_t i = firstIndex; i < Skyline.size() && Skyline[i].X < right; ++i) highest = std::max(highest, Skyline[i].Y);
    return highest;
}

// Replaces the segments that the new segment covers, beginning with the one at firstIndex. If a segment is only partly covered, its right
// part remains.
void AtlasPacker::Page::ReplaceCoveredSegments(std::size_t firstIndex, const Segment& newSegment) {
    const int right = newSegment.Right();
    const auto firstCovered = Skyline.begin() + static_cast<std::ptrdiff_t>(firstIndex);
    const auto extendsBeyond = [right](const Segment& segment) { return segment.Right() > right; };
    const auto firstRemaining = std::find_if(firstCovered, Skyline.end(), extendsBeyond);
    if (firstRemaining != Skyline.end()) firstRemaining->RemovePartLeftOf(right);

    const auto insertPosition = Skyline.erase(firstCovered, firstRemaining);
    Skyline.insert(insertPosition, newSegment);
}

void AtlasPacker::Segment::RemovePartLeftOf(int x) {
    if (x <= X) return;
    Width = Right() - x;
    X = x;
}

}  // namespace Engine
