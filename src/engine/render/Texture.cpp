#include "engine/render/Texture.h"

#include <algorithm>

#include "engine/core/Error.h"
#include "engine/core/TypeBuilder.h"
#include "engine/render/Png.h"
#include "engine/render/TextureSteps.h"
#include "engine/render/gl/DeviceTextures.h"

namespace Engine {

void Texture::Describe(TypeBuilder<Texture>&) {}
void PixelTexture::Describe(TypeBuilder<PixelTexture>& type) { type.Base<Texture>(); }

Texture::~Texture() { DeviceTextures::Free(*this); }

void RequireSize(int width, int height) {
    if (width < 1) throw ArgumentError("width", "A texture is at least one pixel wide.");
    if (height < 1) throw ArgumentError("height", "A texture is at least one pixel high.");
}

StrongRef<PixelTexture> PixelTexture::Make(int width, int height, TextureFormat format) {
    RequireSize(width, height);
    StrongRef<PixelTexture> texture = MakeResource<PixelTexture>();
    texture->Resize(width, height, format);
    return texture;
}

StrongRef<PixelTexture> PixelTexture::FromPng(std::span<const std::byte> file) {
    DecodedPng picture = DecodePng(file);
    if (picture.Pixels.empty()) return {};
    StrongRef<PixelTexture> texture = Make(picture.Width, picture.Height);
    texture->_pixels = std::move(picture.Pixels);
    texture->Apply();
    return texture;
}

void PixelTexture::Resize(int width, int height, TextureFormat format) {
    RequireSize(width, height);
    _width = width;
    _height = height;
    _format = format;
    _pixels.assign(std::size_t(width) * height, Rgba8());
    Apply();
}

std::vector<Color> PixelTexture::Pixels() const { return {_pixels.begin(), _pixels.end()}; }

void PixelTexture::SetPixels(std::span<const Color> pixels) {
    if (pixels.size() != _pixels.size()) throw ArgumentError("pixels", "There must be one colour for each pixel.");
    std::copy(pixels.begin(), pixels.end(), _pixels.begin());
}

void PixelTexture::ReadRenderTarget(int sourceX, int sourceY, int width, int height, int destinationX, int destinationY) {
    const bool hasValidSize = width >= 0 && height >= 0;
    const bool startsInTexture = destinationX >= 0 && destinationY >= 0;
    const bool endsInTexture = destinationX + width <= _width && destinationY + height <= _height;
    if (!hasValidSize || !startsInTexture || !endsInTexture)
        throw ArgumentError("destinationX", "The area that is read does not fit into the texture.");
    const Ref<RenderTexture> source = RenderTexture::Active();  // null for the screen
    if (!source) EnsureFrameIsDrawn();

    // Pixels outside of the source become transparent, so clear the area first.
    ClearArea(destinationX, destinationY, width, height);

    // Read the part of the rectangle that is within the source.
    const Vec2 sourceSize = RenderTexture::ActiveSize();
    const int left = std::max(sourceX, 0), right = std::min(sourceX + width, static_cast<int>(sourceSize.x));
    const int bottom = std::max(sourceY, 0), top = std::min(sourceY + height, static_cast<int>(sourceSize.y));
    if (left >= right || bottom >= top) return;
    const int readWidth = right - left, readHeight = top - bottom;
    std::vector<Rgba8> readPixels(std::size_t(readWidth) * readHeight);
    DeviceTextures::Read(source.Get(), left, bottom, readWidth, readHeight, readPixels);

    CopyToArea(destinationX + left - sourceX, destinationY + bottom - sourceY, readWidth, readHeight, readPixels);
}

Rgba8* PixelTexture::PixelAt(int x, int y) { return _pixels.data() + std::ptrdiff_t(y) * _width + x; }

void PixelTexture::ClearArea(int x, int y, int width, int height) {
    for (int row = 0; row < height; ++row) std::fill_n(PixelAt(x, y + row), width, Rgba8());
}

void PixelTexture::CopyToArea(int x, int y, int width, int height, std::span<const Rgba8> pixels) {
    for (int row = 0; row < height; ++row) std::copy_n(pixels.data() + std::ptrdiff_t(row) * width, width, PixelAt(x, y + row));
}

void PixelTexture::Apply() { Apply(0, _height); }

void PixelTexture::Apply(int firstRow, int rowCount) {
    const int from = std::max(firstRow, 0), to = std::min(firstRow + rowCount, _height);
    if (from >= to) return;
    const bool hasOtherChanges = _firstChangedRow < _changedRowsEnd;
    _firstChangedRow = hasOtherChanges ? std::min(_firstChangedRow, from) : from;
    _changedRowsEnd = hasOtherChanges ? std::max(_changedRowsEnd, to) : to;
}

std::vector<std::byte> PixelTexture::Png() const {
    const bool hasAlpha = _format != TextureFormat::Rgb24;
    return EncodePng(_pixels, _width, _height, hasAlpha);
}

void PixelTexture::SetMipmapCount(int count) {
    _mipmapCount = std::max(count, 0);
    DeviceTextures::Free(*this);
}

}  // namespace Engine
