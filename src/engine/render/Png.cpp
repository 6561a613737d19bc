#include "engine/render/Png.h"

#include <png.h>

#include <cstring>

namespace Engine {

// Copies the first channels of each pixel. With three channels, the alpha is left out.
static std::vector<png_byte> PackChannels(std::span<const Rgba8> pixels, std::size_t channelCount) {
    std::vector<png_byte> channels(pixels.size() * channelCount);
    for (std::size_t i = 0; i < pixels.size(); ++i) std::memcpy(&channels[i * channelCount], &pixels[i], channelCount);
    return channels;
}

static png_image MakePngHeader(int width, int height, bool hasAlpha) {
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    image.width = static_cast<png_uint_32>(width);
    image.height = static_cast<png_uint_32>(height);
    image.format = hasAlpha ? PNG_FORMAT_RGBA : PNG_FORMAT_RGB;
    image.flags = PNG_IMAGE_FLAG_FAST;
    return image;
}

std::vector<std::byte> EncodePng(std::span<const Rgba8> pixels, int width, int height, bool hasAlpha) {
    const std::size_t channelCount = hasAlpha ? 4 : 3;
    const std::vector<png_byte> channels = PackChannels(pixels, channelCount);
    png_image image = MakePngHeader(width, height, hasAlpha);

    // The last row in memory is the top of the picture. A negative stride makes the library begin with this row.
    const png_int_32 stride = -static_cast<png_int_32>(width * channelCount);

    // The first call computes the size of the file, the second one writes the file.
    png_alloc_size_t size = 0;
    if (!png_image_write_get_memory_size(image, size, 0, channels.data(), stride, nullptr)) return {};
    std::vector<std::byte> file(size);
    if (!png_image_write_to_memory(&image, file.data(), &size, 0, channels.data(), stride, nullptr)) return {};
    file.resize(size);
    return file;
}

DecodedPng DecodePng(std::span<const std::byte> file) {
    constexpr png_uint_32 MaxSize = 16384;
    png_image image{};
    image.version = PNG_IMAGE_VERSION;

    // Read the header, and reject pictures that are too large.
    const bool isPng = png_image_begin_read_from_memory(&image, file.data(), file.size()) != 0;
    if (!isPng || image.width > MaxSize || image.height > MaxSize) {
        png_image_free(&image);
        return {};
    }

    image.format = PNG_FORMAT_RGBA;
    DecodedPng picture{static_cast<int>(image.width), static_cast<int>(image.height), {}};
    picture.Pixels.resize(std::size_t(image.width) * image.height);

    // The top of the picture becomes the last row in memory. A negative stride makes the library begin with this row.
    const png_int_32 stride = -static_cast<png_int_32>(image.width * 4);
    if (!png_image_finish_read(&image, nullptr, picture.Pixels.data(), stride, nullptr)) return {};
    return picture;
}

}  // namespace Engine
