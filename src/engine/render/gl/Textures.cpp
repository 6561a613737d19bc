#include <algorithm>
#include <array>
#include <bit>

#include "engine/core/Type.h"
#include "engine/render/Texture.h"
#include "engine/render/gl/DeviceTextures.h"
#include "engine/render/gl/Gl.h"

namespace Engine {

namespace {

struct GlTexture {
    GLuint Name = 0, Framebuffer = 0;  // Framebuffer: to draw to the texture and to read it
    int Width = 0, Height = 0;
    TextureWrap Wrap = TextureWrap::Clamp;
};

// A multisampled framebuffer with depth. Cameras draw to it, and the result is then copied to the texture. A few of these are shared by all
// textures.
struct SampledFramebuffer {
    GLuint Framebuffer = 0, Color = 0, Depth = 0;
    GLuint ColorOnly = 0;  // to copy from: some drivers copy from Framebuffer too late, when the next camera has already cleared it
    int Width = 0, Height = 0;
    std::uint32_t Content = 0;  // id of the texture that was drawn last
    int LastUse = 0;
};

struct Textures {
    Gl::Table<GlTexture> Table;
    std::vector<SampledFramebuffer> Sampled;
    std::vector<Rgba8> Scratch;
    std::array<GLuint, 16> Bound{};  // by texture unit
    GLuint White = 0, Clear = 0;
    int Uses = 0;
};
Textures state;

constexpr GLsizei Samples = 4;
constexpr std::size_t MaximumSampledCount = 3;

void SetWrap(GLint wrap) {
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, wrap);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, wrap);
}

void Delete(SampledFramebuffer& frame) {
    glDeleteFramebuffers(1, &frame.Framebuffer);
    glDeleteFramebuffers(1, &frame.ColorOnly);
    glDeleteRenderbuffers(1, &frame.Color);
    glDeleteRenderbuffers(1, &frame.Depth);
}

SampledFramebuffer& SampledFramebufferFor(const GlTexture& texture) {
    for (SampledFramebuffer& frame : state.Sampled)
        if (frame.Width == texture.Width && frame.Height == texture.Height) return frame;
    if (state.Sampled.size() == MaximumSampledCount) {
        const auto oldest =
            std::min_element(state.Sampled.begin(), state.Sampled.end(),
                             [](const SampledFramebuffer& a, const SampledFramebuffer& b) { return a.LastUse < b.LastUse; });
        Delete(*oldest);
        state.Sampled.erase(oldest);
    }
    SampledFramebuffer& frame = state.Sampled.emplace_back();
    frame.Width = texture.Width;
    frame.Height = texture.Height;
    glGenFramebuffers(1, &frame.Framebuffer);
    glBindFramebuffer(GL_FRAMEBUFFER, frame.Framebuffer);
    const auto attach = [&](GLuint& buffer, GLenum format, GLenum attachment) {
        glGenRenderbuffers(1, &buffer);
        glBindRenderbuffer(GL_RENDERBUFFER, buffer);
        glRenderbufferStorageMultisample(GL_RENDERBUFFER, Samples, format, frame.Width, frame.Height);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, attachment, GL_RENDERBUFFER, buffer);
    };
    attach(frame.Color, GL_RGBA8, GL_COLOR_ATTACHMENT0);
    attach(frame.Depth, GL_DEPTH_COMPONENT24, GL_DEPTH_ATTACHMENT);
    glGenFramebuffers(1, &frame.ColorOnly);
    glBindFramebuffer(GL_FRAMEBUFFER, frame.ColorOnly);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, frame.Color);
    return frame;
}

Rgba8 Premultiplied(Rgba8 pixel) {
    const auto multiplied = [&](std::uint8_t value) { return static_cast<std::uint8_t>((value * pixel.a + 127) / 255); };
    if (pixel.a == 255) return pixel;
    if (pixel.a == 0) return {};
    pixel.r = multiplied(pixel.r);
    pixel.g = multiplied(pixel.g);
    pixel.b = multiplied(pixel.b);
    return pixel;
}

Rgba8 Unpremultiplied(Rgba8 pixel) {
    const auto divided = [&](std::uint8_t value) {
        return static_cast<std::uint8_t>(std::min(255, (value * 255 + pixel.a / 2) / pixel.a));
    };
    if (pixel.a == 0 || pixel.a == 255) return pixel;
    pixel.r = divided(pixel.r);
    pixel.g = divided(pixel.g);
    pixel.b = divided(pixel.b);
    return pixel;
}

void UploadRows(int level, int row, int width, int height) {
    glTexSubImage2D(GL_TEXTURE_2D, level, 0, row, width, height, GL_RGBA, GL_UNSIGNED_BYTE, state.Scratch.data());
}

// Replaces the pixels in Scratch by the next smaller mipmap. In software renderers, glGenerateMipmap() takes ten times as long.
void Halve(int& width, int& height) {
    const int nextColumn = width > 1 ? 1 : 0, nextRow = height > 1 ? width : 0;  // offsets to the neighbours of a pixel
    const int halfWidth = std::max(width / 2, 1), halfHeight = std::max(height / 2, 1);
    const auto average = [](std::uint32_t a, std::uint32_t b, std::uint32_t c, std::uint32_t d) {  // averages two of the four channels
        constexpr std::uint32_t mask = 0x00FF00FF;
        return ((a & mask) + (b & mask) + (c & mask) + (d & mask) + 0x00020002) >> 2 & mask;
    };
    const auto bits = [](Rgba8 pixel) { return std::bit_cast<std::uint32_t>(pixel); };
    Rgba8* target = state.Scratch.data();
    for (int y = 0; y < halfHeight; ++y) {
        const Rgba8* source = state.Scratch.data() + std::ptrdiff_t(2 * y) * width;
        for (int x = 0; x < halfWidth; ++x, source += 2, ++target) {
            const std::uint32_t a = bits(source[0]), b = bits(source[nextColumn]), c = bits(source[nextRow]),
                                d = bits(source[nextRow + nextColumn]);
            const bool isFlat = a == b && a == c && a == d;  // true for nearly all pixels
            *target = isFlat ? source[0] : std::bit_cast<Rgba8>(average(a, b, c, d) | average(a >> 8, b >> 8, c >> 8, d >> 8) << 8);
        }
    }
    width = halfWidth;
    height = halfHeight;
}

// Uploads rows and their mipmaps to the bound texture, in bands that are small enough for the processor's cache.
void UploadPixels(std::span<const Rgba8> pixels, int width, int height, int firstRow, int endRow, int mipmapCount) {
    const int bandHeight = std::max(64, 1 << mipmapCount);
    for (int row = firstRow / bandHeight * bandHeight; row < endRow; row += bandHeight) {
        int levelWidth = width, levelHeight = std::min(bandHeight, height - row);
        const auto first = pixels.begin() + std::ptrdiff_t(row) * width;
        state.Scratch.resize(std::size_t(bandHeight) * width);
        std::copy_n(first, std::ptrdiff_t(levelHeight) * width, state.Scratch.begin());
        for (Rgba8& pixel : state.Scratch)
            if (pixel.a != 255) pixel = Premultiplied(pixel);
        UploadRows(0, row, levelWidth, levelHeight);
        for (int level = 1; level <= mipmapCount; ++level) {
            if (row > 0 && levelHeight <= 1) break;  // the last band can be too low for the smallest mipmaps
            Halve(levelWidth, levelHeight);
            UploadRows(level, row >> level, levelWidth, levelHeight);
        }
    }
}

GLuint OnePixel(GLuint& name, std::uint32_t color) {
    if (!name) {
        glGenTextures(1, &name);
        Gl::BindTexture(Gl::UploadUnit, name);
        glActiveTexture(GL_TEXTURE0 + Gl::UploadUnit);
        glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, 1, 1, 0, GL_RGBA, GL_UNSIGNED_BYTE, &color);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_NEAREST);
    }
    return name;
}

}  // namespace

unsigned DeviceTextures::UploadIfChanged(const Texture& texture) {
    const GlTexture* existing = state.Table.Find(texture._deviceId);
    const bool isNew = !existing || existing->Width != texture.Width() || existing->Height != texture.Height();
    if (isNew) {
        Free(texture);
        GlTexture newTexture{.Width = texture.Width(), .Height = texture.Height()};
        glGenTextures(1, &newTexture.Name);
        texture._deviceId = state.Table.Add(newTexture);
    }
    GlTexture& glTexture = *state.Table.Find(texture._deviceId);
    const auto* pixels = Cast<PixelTexture>(&texture);
    const bool isChanged = pixels && (isNew || pixels->_changedFrom < pixels->_changedTo);
    if (!isNew && !isChanged && glTexture.Wrap == texture.Wrap()) return glTexture.Name;

    Gl::BindTexture(Gl::UploadUnit, glTexture.Name);
    glActiveTexture(GL_TEXTURE0 + Gl::UploadUnit);
    if (isNew) {
        const int mipmapCount = pixels ? pixels->MipmapCount() : 0;
        glTexStorage2D(GL_TEXTURE_2D, 1 + mipmapCount, GL_RGBA8, glTexture.Width, glTexture.Height);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, mipmapCount > 0 ? GL_LINEAR_MIPMAP_LINEAR : GL_LINEAR);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    }
    if (isNew || glTexture.Wrap != texture.Wrap()) {
        SetWrap(texture.Wrap() == TextureWrap::Repeat ? GL_REPEAT : GL_CLAMP_TO_EDGE);
        glTexture.Wrap = texture.Wrap();
    }
    if (isChanged) {
        const int firstRow = isNew ? 0 : pixels->_changedFrom, endRow = isNew ? glTexture.Height : pixels->_changedTo;
        UploadPixels(pixels->_pixels, glTexture.Width, glTexture.Height, firstRow, endRow, pixels->MipmapCount());
        pixels->_changedFrom = pixels->_changedTo = 0;
    }
    return glTexture.Name;
}

// A new texture has undefined contents until something is drawn to it.
unsigned DeviceTextures::UploadForSampling(const Texture& texture) {
    const auto* target = Cast<RenderTexture>(&texture);
    return target && IsBlank(*target) ? OnePixel(state.Clear, 0) : UploadIfChanged(texture);
}

void DeviceTextures::Free(const Texture& texture) {
    const std::uint32_t id = std::exchange(texture._deviceId, 0);
    const GlTexture* glTexture = state.Table.Find(id);
    if (!glTexture) return;
    Gl::DeleteTexture(glTexture->Name);
    if (glTexture->Framebuffer) glDeleteFramebuffers(1, &glTexture->Framebuffer);
    for (SampledFramebuffer& frame : state.Sampled)
        if (frame.Content == id) frame.Content = 0;
    state.Table.Remove(id);
}

void DeviceTextures::Discard(const RenderTexture& texture) {
    if (!state.Table.Find(texture._deviceId)) return;
    BindSingleSampled(&texture);
    const GLenum color = GL_COLOR_ATTACHMENT0;
    glInvalidateFramebuffer(GL_FRAMEBUFFER, 1, &color);
}

bool DeviceTextures::IsBlank(const RenderTexture& texture) {
    const GlTexture* glTexture = state.Table.Find(texture._deviceId);
    return Gl::DeviceGeneration() && !(glTexture && glTexture->Framebuffer);
}

void DeviceTextures::BindSingleSampled(const RenderTexture* target) {
    if (!target) return glBindFramebuffer(GL_FRAMEBUFFER, 0);
    const GLuint name = UploadIfChanged(*target);
    GlTexture& glTexture = *state.Table.Find(target->_deviceId);
    for (SampledFramebuffer& frame : state.Sampled)
        if (frame.Content == target->_deviceId) frame.Content = 0;
    if (!glTexture.Framebuffer) {
        glGenFramebuffers(1, &glTexture.Framebuffer);
        glBindFramebuffer(GL_FRAMEBUFFER, glTexture.Framebuffer);
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, name, 0);
        glClearColor(0, 0, 0, 0);
        glDisable(GL_SCISSOR_TEST);
        glClear(GL_COLOR_BUFFER_BIT);
    }
    glBindFramebuffer(GL_FRAMEBUFFER, glTexture.Framebuffer);
}

void DeviceTextures::BindMultisampled(const RenderTexture* target, bool keepsContents) {
    if (!target) return glBindFramebuffer(GL_FRAMEBUFFER, 0);
    UploadIfChanged(*target);
    SampledFramebuffer& frame = SampledFramebufferFor(*state.Table.Find(target->_deviceId));
    frame.LastUse = ++state.Uses;
    const bool hasContent = frame.Content == target->_deviceId;
    if (keepsContents && !hasContent) {
        BindSingleSampled(target);  // creates and clears the texture if it has never been drawn to
        glBindFramebuffer(GL_FRAMEBUFFER, frame.Framebuffer);
        glViewport(0, 0, frame.Width, frame.Height);
        Gl::FillWithTexture(*target);
    }
    frame.Content = target->_deviceId;
    glBindFramebuffer(GL_FRAMEBUFFER, frame.Framebuffer);
}

void DeviceTextures::ResolveMultisampled(const RenderTexture* target) {
    if (!target) return;
    SampledFramebuffer& frame = SampledFramebufferFor(*state.Table.Find(target->_deviceId));
    BindSingleSampled(target);
    glBindFramebuffer(GL_READ_FRAMEBUFFER, frame.Framebuffer);
    const GLenum depth = GL_DEPTH_ATTACHMENT;  // the next camera clears it anyway
    glInvalidateFramebuffer(GL_READ_FRAMEBUFFER, 1, &depth);
    glBindFramebuffer(GL_READ_FRAMEBUFFER, frame.ColorOnly);
    glBlitFramebuffer(0, 0, frame.Width, frame.Height, 0, 0, frame.Width, frame.Height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
    frame.Content = target->_deviceId;
}

void DeviceTextures::Read(const RenderTexture* target, int x, int y, int width, int height, std::span<Rgba8> result) {
    if (!Gl::DeviceGeneration()) return;
    if (target) {
        BindSingleSampled(target);
    } else {
        glBindFramebuffer(GL_FRAMEBUFFER, 0);
    }
    glReadPixels(x, y, width, height, GL_RGBA, GL_UNSIGNED_BYTE, result.data());
    if (target) {
        std::transform(result.begin(), result.end(), result.begin(), Unpremultiplied);
    } else {
        for (Rgba8& pixel : result) pixel.a = 255;
    }
}

void Gl::BindTexture(int unit, GLuint name) {
    GLuint& bound = state.Bound[static_cast<std::size_t>(unit)];
    if (bound == name) return;
    bound = name;
    glActiveTexture(GL_TEXTURE0 + static_cast<GLenum>(unit));
    glBindTexture(GL_TEXTURE_2D, name);
}
void Gl::DeleteTexture(GLuint name) {
    std::replace(state.Bound.begin(), state.Bound.end(), name, GLuint(0));  // as glDeleteTextures() does
    glDeleteTextures(1, &name);
}

GLuint Gl::WhiteTexture() { return OnePixel(state.White, 0xFFFFFFFF); }

void Gl::FreeTextures() { state = {}; }

}  // namespace Engine
