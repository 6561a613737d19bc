#include "engine/render/Png.h"

#include <png.h>

#include <cstring>

namespace Engine::Png {

std::vector<std::byte> Write(std::span<const Rgba8> pixels, int width, int height, bool hasAlpha) {
    const std::size_t channels = hasAlpha ? 4 : 3;
    std::vector<png_byte> rows(pixels.size() * channels);
    for (std::size_t i = 0; i < pixels.size(); ++i) std::memcpy(&rows[i * channels], &pixels[i], channels);

    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    image.width = static_cast<png_uint_32>(width);
    image.height = static_cast<png_uint_32>(height);
    image.format = hasAlpha ? PNG_FORMAT_RGBA : PNG_FORMAT_RGB;
    image.flags = PNG_IMAGE_FLAG_FAST;
    const png_int_32 stride = -static_cast<png_int_32>(width * channels);  // negative: the last row in memory is written first
    png_alloc_size_t size = 0;
    std::vector<std::byte> file;
    if (!png_image_write_get_memory_size(image, size, 0, rows.data(), stride, nullptr)) return file;
    file.resize(size);
    if (!png_image_write_to_memory(&image, file.data(), &size, 0, rows.data(), stride, nullptr)) size = 0;
    file.resize(size);
    return file;
}

std::vector<Rgba8> Read(std::span<const std::byte> file, int& width, int& height) {
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    std::vector<Rgba8> pixels;
    constexpr png_uint_32 largest = 16384;
    if (!png_image_begin_read_from_memory(&image, file.data(), file.size()) || image.width > largest || image.height > largest) {
        png_image_free(&image);
        return pixels;
    }
    image.format = PNG_FORMAT_RGBA;
    pixels.resize(std::size_t(image.width) * image.height);
    if (!png_image_finish_read(&image, nullptr, pixels.data(), -static_cast<png_int_32>(image.width * 4), nullptr)) return {};
    width = static_cast<int>(image.width);
    height = static_cast<int>(image.height);
    return pixels;
}

}  // namespace Engine::Png
