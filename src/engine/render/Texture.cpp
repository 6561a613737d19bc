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

Held<PixelTexture> PixelTexture::Make(int width, int height, TextureFormat format) {
    RequireSize(width, height);
    Held<PixelTexture> texture = MakeResource<PixelTexture>();
    texture->Resize(width, height, format);
    return texture;
}

Held<PixelTexture> PixelTexture::FromPng(std::span<const std::byte> file) {
    int width = 0, height = 0;
    std::vector<Rgba8> pixels = Png::Read(file, width, height);
    if (pixels.empty()) return {};
    Held<PixelTexture> texture = Make(width, height);
    texture->_pixels = std::move(pixels);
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

void PixelTexture::ReadTarget(int x, int y, int width, int height, int toX, int toY) {
    if (toX < 0 || toY < 0 || width < 0 || height < 0 || toX + width > _width || toY + height > _height)
        throw ArgumentError("toX", "The area that is read does not fit into the texture.");
    const Ref<RenderTexture> target = RenderTexture::Active();
    if (!target) EnsureFrameIsDrawn();
    const Vec2 size = RenderTexture::ActiveSize();
    const int left = std::max(x, 0), bottom = std::max(y, 0);
    const int right = std::min(x + width, static_cast<int>(size.x)), top = std::min(y + height, static_cast<int>(size.y));
    for (int row = toY; row < toY + height; ++row) std::fill_n(_pixels.begin() + std::ptrdiff_t(row) * _width + toX, width, Rgba8());
    if (left >= right || bottom >= top) return;

    const int readWidth = right - left;
    std::vector<Rgba8> pixels(std::size_t(readWidth) * (top - bottom));
    DeviceTextures::Read(target.Get(), left, bottom, readWidth, top - bottom, pixels);
    for (int row = bottom; row < top; ++row) {
        const auto source = pixels.begin() + std::ptrdiff_t(row - bottom) * readWidth;
        const auto destination = _pixels.begin() + std::ptrdiff_t(toY + row - y) * _width + (toX + left - x);
        std::copy_n(source, readWidth, destination);
    }
}

void PixelTexture::Apply() { Apply(0, _height); }

void PixelTexture::Apply(int firstRow, int rowCount) {
    const int from = std::max(firstRow, 0), to = std::min(firstRow + rowCount, _height);
    if (from >= to) return;
    const bool isFirst = _changedFrom == _changedTo;
    _changedFrom = isFirst ? from : std::min(_changedFrom, from);
    _changedTo = isFirst ? to : std::max(_changedTo, to);
}

std::vector<std::byte> PixelTexture::Png() const { return Png::Write(_pixels, _width, _height, _format != TextureFormat::Rgb24); }

void PixelTexture::SetMipmapCount(int count) {
    _mipmapCount = std::max(count, 0);
    DeviceTextures::Free(*this);
}

}  // namespace Engine
