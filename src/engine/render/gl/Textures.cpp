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
    GLuint Name = 0, Frame = 0;  // Frame: to copy into it and to read it
    int Width = 0, Height = 0;
    TextureWrap Wrap = TextureWrap::Clamp;
};

// Cameras draw with four samples and a depth; the result is resolved into the texture. A few such frames serve all textures.
struct SampledFrame {
    GLuint Frame = 0, Color = 0, Depth = 0;
    GLuint Source = 0;  // Color alone, to resolve from: read from Frame, some drivers do it after the next camera has cleared
    int Width = 0, Height = 0;
    std::uint32_t Holds = 0;  // the texture whose picture is in it
    int LastUse = 0;
};

struct Textures {
    Gl::Table<GlTexture> Table;
    std::vector<SampledFrame> Sampled;
    std::vector<Rgba8> Scratch;
    std::array<GLuint, 16> Bound{};  // by unit
    GLuint White = 0, Clear = 0;
    int Uses = 0;
};
Textures all;

constexpr GLsizei Samples = 4;
constexpr std::size_t MostSampledFrames = 3;

void SetWrap(GLint wrap) {
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, wrap);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, wrap);
}

void Delete(SampledFrame& frame) {
    glDeleteFramebuffers(1, &frame.Frame);
    glDeleteFramebuffers(1, &frame.Source);
    glDeleteRenderbuffers(1, &frame.Color);
    glDeleteRenderbuffers(1, &frame.Depth);
}

SampledFrame& SampledFrameFor(const GlTexture& texture) {
    for (SampledFrame& frame : all.Sampled)
        if (frame.Width == texture.Width && frame.Height == texture.Height) return frame;
    if (all.Sampled.size() == MostSampledFrames) {
        const auto oldest = std::min_element(all.Sampled.begin(), all.Sampled.end(),
                                             [](const SampledFrame& a, const SampledFrame& b) { return a.LastUse < b.LastUse; });
        Delete(*oldest);
        all.Sampled.erase(oldest);
    }
    SampledFrame& frame = all.Sampled.emplace_back();
    frame.Width = texture.Width;
    frame.Height = texture.Height;
    glGenFramebuffers(1, &frame.Frame);
    glBindFramebuffer(GL_FRAMEBUFFER, frame.Frame);
    const auto attach = [&](GLuint& buffer, GLenum format, GLenum place) {
        glGenRenderbuffers(1, &buffer);
        glBindRenderbuffer(GL_RENDERBUFFER, buffer);
        glRenderbufferStorageMultisample(GL_RENDERBUFFER, Samples, format, frame.Width, frame.Height);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, place, GL_RENDERBUFFER, buffer);
    };
    attach(frame.Color, GL_RGBA8, GL_COLOR_ATTACHMENT0);
    attach(frame.Depth, GL_DEPTH_COMPONENT24, GL_DEPTH_ATTACHMENT);
    glGenFramebuffers(1, &frame.Source);
    glBindFramebuffer(GL_FRAMEBUFFER, frame.Source);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, frame.Color);
    return frame;
}

Rgba8 Premultiplied(Rgba8 pixel) {
    const auto times = [&](std::uint8_t value) { return static_cast<std::uint8_t>((value * pixel.a + 127) / 255); };
    if (pixel.a == 255) return pixel;
    if (pixel.a == 0) return {};
    pixel.r = times(pixel.r);
    pixel.g = times(pixel.g);
    pixel.b = times(pixel.b);
    return pixel;
}

Rgba8 Straight(Rgba8 pixel) {
    const auto over = [&](std::uint8_t value) { return static_cast<std::uint8_t>(std::min(255, (value * 255 + pixel.a / 2) / pixel.a)); };
    if (pixel.a == 0 || pixel.a == 255) return pixel;
    pixel.r = over(pixel.r);
    pixel.g = over(pixel.g);
    pixel.b = over(pixel.b);
    return pixel;
}

void Send(int level, int row, int width, int height) {
    glTexSubImage2D(GL_TEXTURE_2D, level, 0, row, width, height, GL_RGBA, GL_UNSIGNED_BYTE, all.Scratch.data());
}

// The rows in Scratch at half the size, in their place: drivers that draw with the processor take ten times as long for it.
void Halve(int& width, int& height) {
    const int right = width > 1 ? 1 : 0, up = height > 1 ? width : 0, halfWidth = std::max(width / 2, 1),
              halfHeight = std::max(height / 2, 1);
    const auto mix = [](std::uint32_t a, std::uint32_t b, std::uint32_t c, std::uint32_t d) {  // of every second byte
        constexpr std::uint32_t bytes = 0x00FF00FF;
        return ((a & bytes) + (b & bytes) + (c & bytes) + (d & bytes) + 0x00020002) >> 2 & bytes;
    };
    const auto read = [](Rgba8 pixel) { return std::bit_cast<std::uint32_t>(pixel); };
    Rgba8* to = all.Scratch.data();
    for (int y = 0; y < halfHeight; ++y) {
        const Rgba8* from = all.Scratch.data() + std::ptrdiff_t(2 * y) * width;
        for (int x = 0; x < halfWidth; ++x, from += 2, ++to) {
            const std::uint32_t a = read(from[0]), b = read(from[right]), c = read(from[up]), d = read(from[up + right]);
            const bool isFlat = a == b && a == c && a == d;  // nearly everywhere
            *to = isFlat ? from[0] : std::bit_cast<Rgba8>(mix(a, b, c, d) | mix(a >> 8, b >> 8, c >> 8, d >> 8) << 8);
        }
    }
    width = halfWidth;
    height = halfHeight;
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

unsigned DeviceTextures::Use(const Texture& texture) {
    const GlTexture* before = all.Table.Find(texture._deviceName);
    const bool isNew = !before || before->Width != texture.Width() || before->Height != texture.Height();
    if (isNew) {
        Forget(texture);
        GlTexture made{.Width = texture.Width(), .Height = texture.Height()};
        glGenTextures(1, &made.Name);
        texture._deviceName = all.Table.Add(made);
    }
    GlTexture& known = *all.Table.Find(texture._deviceName);
    const auto* pixels = Cast<PixelTexture>(&texture);
    const bool isChanged = pixels && (isNew || pixels->_changedFrom < pixels->_changedTo);
    if (!isNew && !isChanged && known.Wrap == texture.Wrap()) return known.Name;

    Gl::BindTexture(Gl::UploadUnit, known.Name);
    glActiveTexture(GL_TEXTURE0 + Gl::UploadUnit);
    if (isNew) {
        const int smaller = pixels ? pixels->SmallerCopies() : 0;
        glTexStorage2D(GL_TEXTURE_2D, 1 + smaller, GL_RGBA8, known.Width, known.Height);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, smaller > 0 ? GL_LINEAR_MIPMAP_LINEAR : GL_LINEAR);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    }
    if (isNew || known.Wrap != texture.Wrap()) {
        SetWrap(texture.Wrap() == TextureWrap::Repeat ? GL_REPEAT : GL_CLAMP_TO_EDGE);
        known.Wrap = texture.Wrap();
    }
    if (isChanged) {
        const int smaller = pixels->SmallerCopies(), band = std::max(64, 1 << smaller);  // few rows, which stay in the processor's cache
        const int from = isNew ? 0 : pixels->_changedFrom / band * band, to = isNew ? known.Height : pixels->_changedTo;
        for (int row = from; row < to; row += band) {
            int width = known.Width, height = std::min(band, known.Height - row);
            const auto first = pixels->_pixels.begin() + std::ptrdiff_t(row) * width;
            all.Scratch.resize(std::size_t(band) * width);
            std::copy_n(first, std::ptrdiff_t(height) * width, all.Scratch.begin());
            for (Rgba8& pixel : all.Scratch)
                if (pixel.a != 255) pixel = Premultiplied(pixel);
            Send(0, row, width, height);
            for (int level = 1; level <= smaller && (row == 0 || height > 1); ++level) {
                Halve(width, height);
                Send(level, row >> level, width, height);
            }
        }
        pixels->_changedFrom = pixels->_changedTo = 0;
    }
    return known.Name;
}

// New memory holds whatever was there before.
unsigned DeviceTextures::UseToRead(const Texture& texture) {
    const auto* target = Cast<RenderTexture>(&texture);
    return target && IsBlank(*target) ? OnePixel(all.Clear, 0) : Use(texture);
}

void DeviceTextures::Forget(const Texture& texture) {
    const std::uint32_t number = std::exchange(texture._deviceName, 0);
    const GlTexture* known = all.Table.Find(number);
    if (!known) return;
    Gl::DeleteTexture(known->Name);
    if (known->Frame) glDeleteFramebuffers(1, &known->Frame);
    for (SampledFrame& frame : all.Sampled)
        if (frame.Holds == number) frame.Holds = 0;
    all.Table.Remove(number);
}

void DeviceTextures::Discard(const RenderTexture& texture) {
    if (!all.Table.Find(texture._deviceName)) return;
    BindPlain(&texture);
    const GLenum color = GL_COLOR_ATTACHMENT0;
    glInvalidateFramebuffer(GL_FRAMEBUFFER, 1, &color);
}

bool DeviceTextures::IsBlank(const RenderTexture& texture) {
    const GlTexture* known = all.Table.Find(texture._deviceName);
    return Gl::Opening() && !(known && known->Frame);
}

void DeviceTextures::BindPlain(const RenderTexture* target) {
    if (!target) return glBindFramebuffer(GL_FRAMEBUFFER, 0);
    const GLuint name = Use(*target);
    GlTexture& known = *all.Table.Find(target->_deviceName);
    for (SampledFrame& frame : all.Sampled)
        if (frame.Holds == target->_deviceName) frame.Holds = 0;
    if (!known.Frame) {
        glGenFramebuffers(1, &known.Frame);
        glBindFramebuffer(GL_FRAMEBUFFER, known.Frame);
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, name, 0);
        glClearColor(0, 0, 0, 0);
        glDisable(GL_SCISSOR_TEST);
        glClear(GL_COLOR_BUFFER_BIT);
    }
    glBindFramebuffer(GL_FRAMEBUFFER, known.Frame);
}

void DeviceTextures::BindTarget(const RenderTexture* target, bool keepsPicture) {
    if (!target) return glBindFramebuffer(GL_FRAMEBUFFER, 0);
    Use(*target);
    SampledFrame& frame = SampledFrameFor(*all.Table.Find(target->_deviceName));
    frame.LastUse = ++all.Uses;
    const bool isThere = frame.Holds == target->_deviceName;
    if (keepsPicture && !isThere) {
        BindPlain(target);  // makes it, if it never was
        glBindFramebuffer(GL_FRAMEBUFFER, frame.Frame);
        glViewport(0, 0, frame.Width, frame.Height);
        Gl::DrawPicture(*target);
    }
    frame.Holds = target->_deviceName;
    glBindFramebuffer(GL_FRAMEBUFFER, frame.Frame);
}

void DeviceTextures::FinishTarget(const RenderTexture* target) {
    if (!target) return;
    SampledFrame& frame = SampledFrameFor(*all.Table.Find(target->_deviceName));
    BindPlain(target);
    glBindFramebuffer(GL_READ_FRAMEBUFFER, frame.Frame);
    const GLenum depth = GL_DEPTH_ATTACHMENT;  // the next camera clears it anyway
    glInvalidateFramebuffer(GL_READ_FRAMEBUFFER, 1, &depth);
    glBindFramebuffer(GL_READ_FRAMEBUFFER, frame.Source);
    glBlitFramebuffer(0, 0, frame.Width, frame.Height, 0, 0, frame.Width, frame.Height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
    frame.Holds = target->_deviceName;
}

void DeviceTextures::Read(const RenderTexture* target, int x, int y, int width, int height, std::span<Rgba8> into) {
    if (!Gl::Opening()) return;
    if (target) {
        BindPlain(target);
    } else {
        glBindFramebuffer(GL_FRAMEBUFFER, 0);
    }
    glReadPixels(x, y, width, height, GL_RGBA, GL_UNSIGNED_BYTE, into.data());
    if (target) {
        std::transform(into.begin(), into.end(), into.begin(), Straight);
    } else {
        for (Rgba8& pixel : into) pixel.a = 255;
    }
}

void Gl::BindTexture(int unit, GLuint name) {
    GLuint& bound = all.Bound[static_cast<std::size_t>(unit)];
    if (bound == name) return;
    bound = name;
    glActiveTexture(GL_TEXTURE0 + static_cast<GLenum>(unit));
    glBindTexture(GL_TEXTURE_2D, name);
}
void Gl::DeleteTexture(GLuint name) {
    std::replace(all.Bound.begin(), all.Bound.end(), name, GLuint(0));  // as the device does
    glDeleteTextures(1, &name);
}

GLuint Gl::WhiteTexture() { return OnePixel(all.White, 0xFFFFFFFF); }

void Gl::ForgetTextures() { all = {}; }

}  // namespace Engine
