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
    GLuint Id = 0;
    GLuint Framebuffer = 0;  // for drawing to the texture and reading it; 0 until the first use
    int Width = 0, Height = 0;
    TextureWrap Wrap = TextureWrap::Clamp;
};

// A framebuffer with multisampling and depth. After a camera has drawn to it, the result is copied to a texture. All textures of the same
// size share one framebuffer.
struct MultisampledFramebuffer {
    GLuint Id = 0, ColorBuffer = 0, DepthBuffer = 0;
    // Has the same ColorBuffer, but no depth. The result is copied from this framebuffer, because some drivers copy too late from a
    // framebuffer with depth.
    GLuint ColorOnlyId = 0;
    int Width = 0, Height = 0;
    std::uint32_t ContentsTextureId = 0;  // the texture whose picture is in ColorBuffer, or 0
    int LastUse = 0;
};

struct TextureState {
    Gl::Table<GlTexture> Textures;
    std::vector<MultisampledFramebuffer> Multisampled;
    int MultisampledUseCount = 0;
    std::vector<Rgba8> UploadBuffer;
    std::array<GLuint, 16> BoundTextures{};  // the texture that is bound to each unit
    GLuint WhiteTexture = 0, TransparentTexture = 0;
};
TextureState globalState;

constexpr GLsizei SampleCount = 4;
constexpr std::size_t MaximumMultisampledCount = 3;

void Delete(MultisampledFramebuffer& framebuffer) {
    glDeleteFramebuffers(1, &framebuffer.Id);
    glDeleteFramebuffers(1, &framebuffer.ColorOnlyId);
    glDeleteRenderbuffers(1, &framebuffer.ColorBuffer);
    glDeleteRenderbuffers(1, &framebuffer.DepthBuffer);
}

GLuint AttachMultisampledBuffer(GLenum attachment, GLenum format, int width, int height) {
    GLuint buffer = 0;
    glGenRenderbuffers(1, &buffer);
    glBindRenderbuffer(GL_RENDERBUFFER, buffer);
    glRenderbufferStorageMultisample(GL_RENDERBUFFER, SampleCount, format, width, height);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, attachment, GL_RENDERBUFFER, buffer);
    return buffer;
}

MultisampledFramebuffer MakeMultisampledFramebuffer(int width, int height) {
    MultisampledFramebuffer framebuffer;
    framebuffer.Width = width;
    framebuffer.Height = height;

    // Framebuffer for drawing, with colour and depth.
    glGenFramebuffers(1, &framebuffer.Id);
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer.Id);
    framebuffer.ColorBuffer = AttachMultisampledBuffer(GL_COLOR_ATTACHMENT0, GL_RGBA8, width, height);
    framebuffer.DepthBuffer = AttachMultisampledBuffer(GL_DEPTH_STENCIL_ATTACHMENT, GL_DEPTH24_STENCIL8, width, height);

    // Framebuffer for copying the result, which shares the colour buffer.
    glGenFramebuffers(1, &framebuffer.ColorOnlyId);
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer.ColorOnlyId);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, framebuffer.ColorBuffer);
    return framebuffer;
}

MultisampledFramebuffer& FindOrMakeMultisampledFramebuffer(int width, int height) {
    std::vector<MultisampledFramebuffer>& framebuffers = globalState.Multisampled;
    for (MultisampledFramebuffer& framebuffer : framebuffers)
        if (framebuffer.Width == width && framebuffer.Height == height) return framebuffer;

    // If there are too many framebuffers, the new one replaces the least recently used one.
    if (framebuffers.size() == MaximumMultisampledCount) {
        const auto leastRecentlyUsed = std::ranges::min_element(framebuffers, {}, &MultisampledFramebuffer::LastUse);
        Delete(*leastRecentlyUsed);
        framebuffers.erase(leastRecentlyUsed);
    }
    return framebuffers.emplace_back(MakeMultisampledFramebuffer(width, height));
}

// Returns the framebuffer that all textures of this size share.
MultisampledFramebuffer& MultisampledFramebufferFor(const GlTexture& texture) {
    MultisampledFramebuffer& framebuffer = FindOrMakeMultisampledFramebuffer(texture.Width, texture.Height);
    framebuffer.LastUse = ++globalState.MultisampledUseCount;
    return framebuffer;
}

// Call this function before something else draws to the texture. Otherwise, its copies in multisampled framebuffers would be out of date.
void InvalidateMultisampledCopies(std::uint32_t textureId) {
    for (MultisampledFramebuffer& framebuffer : globalState.Multisampled)
        if (framebuffer.ContentsTextureId == textureId) framebuffer.ContentsTextureId = 0;
}

// ---- Pixels

Rgba8 Premultiplied(Rgba8 pixel) {
    if (pixel.a == 255) return pixel;
    if (pixel.a == 0) return {};
    const auto multiply = [&](std::uint8_t value) { return static_cast<std::uint8_t>((value * pixel.a + 127) / 255); };
    pixel.r = multiply(pixel.r);
    pixel.g = multiply(pixel.g);
    pixel.b = multiply(pixel.b);
    return pixel;
}

Rgba8 Unpremultiplied(Rgba8 pixel) {
    const bool isUnchanged = pixel.a == 0 || pixel.a == 255;
    if (isUnchanged) return pixel;

    // Divide the colour by the alpha, and round to the nearest integer.
    const auto divide = [&](std::uint8_t value) {
        const int quotient = (value * 255 + pixel.a / 2) / pixel.a;
        return static_cast<std::uint8_t>(std::min(255, quotient));
    };
    pixel.r = divide(pixel.r);
    pixel.g = divide(pixel.g);
    pixel.b = divide(pixel.b);
    return pixel;
}

// Averages the channels 0 and 2 of four pixels. The sums may use the bits of the channel above, because the other channels are masked out.
std::uint32_t AverageEvenChannels(std::uint32_t a, std::uint32_t b, std::uint32_t c, std::uint32_t d) {
    constexpr std::uint32_t evenChannels = 0x00FF00FF, rounding = 0x00020002;
    const std::uint32_t sums = (a & evenChannels) + (b & evenChannels) + (c & evenChannels) + (d & evenChannels);
    return ((sums + rounding) >> 2) & evenChannels;
}
Rgba8 Average(Rgba8 pixelA, Rgba8 pixelB, Rgba8 pixelC, Rgba8 pixelD) {
    const auto bits = [](Rgba8 pixel) { return std::bit_cast<std::uint32_t>(pixel); };
    const std::uint32_t a = bits(pixelA), b = bits(pixelB), c = bits(pixelC), d = bits(pixelD);
    const bool areEqual = a == b && a == c && a == d;  // saves the computation in areas with a single colour
    if (areEqual) return pixelA;
    return std::bit_cast<Rgba8>(AverageEvenChannels(a, b, c, d) | AverageEvenChannels(a >> 8, b >> 8, c >> 8, d >> 8) << 8);
}

struct PixelSize {
    int Width, Height;
};

// Replaces the image in UploadBuffer with one of half the width and height. Returns the new size. In software renderers, glGenerateMipmap()
// is much slower.
PixelSize DownsampleUploadBuffer(PixelSize size) {
    const auto [width, height] = size;
    const PixelSize halfSize{std::max(width / 2, 1), std::max(height / 2, 1)};

    // Offsets in the buffer to the next pixel in the row and in the column, or 0 if the image is only one pixel wide or high.
    const int nextPixel = width > 1 ? 1 : 0;
    const int nextRow = height > 1 ? width : 0;

    // Each new pixel is the average of four pixels. The result overwrites the part of the buffer that has already been read.
    Rgba8* target = globalState.UploadBuffer.data();
    for (int y = 0; y < halfSize.Height; ++y) {
        const Rgba8* source = globalState.UploadBuffer.data() + std::ptrdiff_t(2 * y) * width;
        for (int x = 0; x < halfSize.Width; ++x) {
            *target = Average(source[0], source[nextPixel], source[nextRow], source[nextRow + nextPixel]);
            source += 2;
            ++target;
        }
    }
    return halfSize;
}

void UploadRows(int mipmapLevel, int firstRow, int width, int rowCount) {
    glTexSubImage2D(GL_TEXTURE_2D, mipmapLevel, 0, firstRow, width, rowCount, GL_RGBA, GL_UNSIGNED_BYTE, globalState.UploadBuffer.data());
}

// Copies the pixels to UploadBuffer, and multiplies their colours by their alpha.
void FillUploadBuffer(std::span<const Rgba8> pixels) {
    std::copy(pixels.begin(), pixels.end(), globalState.UploadBuffer.begin());
    for (Rgba8& pixel : globalState.UploadBuffer)
        if (pixel.a != 255) pixel = Premultiplied(pixel);
}

// Uploads `rowCount` rows of the image and their mipmaps to the bound texture, beginning with `firstRow`.
void UploadRowsWithMipmaps(std::span<const Rgba8> pixels, int width, int firstRow, int rowCount, int mipmapCount) {
    FillUploadBuffer(pixels.subspan(std::size_t(firstRow) * width, std::size_t(rowCount) * width));
    UploadRows(0, firstRow, width, rowCount);

    // Each mipmap is computed from the one before.
    PixelSize levelSize{width, rowCount};
    for (int level = 1; level <= mipmapCount; ++level) {
        if (firstRow > 0 && levelSize.Height <= 1) break;  // the last band may have too few rows for the smallest mipmaps
        levelSize = DownsampleUploadBuffer(levelSize);
        UploadRows(level, firstRow >> level, levelSize.Width, levelSize.Height);
    }
}

// Uploads the rows from firstRow up to, but not including, endRow, and their mipmaps to the bound texture. Some neighbouring rows may be
// uploaded, too.
void UploadPixels(std::span<const Rgba8> pixels, int width, int height, int firstRow, int endRow, int mipmapCount) {
    // The rows are processed in bands, so that UploadBuffer stays small. A band is high enough for one row of the smallest mipmap.
    const int bandHeight = std::max(64, 1 << mipmapCount);
    const int firstBand = firstRow / bandHeight * bandHeight;
    globalState.UploadBuffer.resize(std::size_t(bandHeight) * width);
    for (int row = firstBand; row < endRow; row += bandHeight) {
        const int rowCount = std::min(bandHeight, height - row);
        UploadRowsWithMipmaps(pixels, width, row, rowCount, mipmapCount);
    }
}

// Returns the texture in `textureId`. If there is none yet, creates a texture with a single pixel.
GLuint GetOrMakePixel(GLuint& textureId, std::uint32_t color) {
    if (textureId) return textureId;
    glGenTextures(1, &textureId);
    Gl::BindAndActivateTexture(Gl::UploadUnit, textureId);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, 1, 1, 0, GL_RGBA, GL_UNSIGNED_BYTE, &color);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_NEAREST);
    return textureId;
}

void CreateFramebufferAndClear(GlTexture& texture) {
    glGenFramebuffers(1, &texture.Framebuffer);
    glBindFramebuffer(GL_FRAMEBUFFER, texture.Framebuffer);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture.Id, 0);
    glClearColor(0, 0, 0, 0);
    glDisable(GL_SCISSOR_TEST);
    glClear(GL_COLOR_BUFFER_BIT);
}

// ---- State of the bound texture

void AllocateStorage(int width, int height, int mipmapCount) {
    glTexStorage2D(GL_TEXTURE_2D, 1 + mipmapCount, GL_RGBA8, width, height);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, mipmapCount > 0 ? GL_LINEAR_MIPMAP_LINEAR : GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
}

void SetWrap(TextureWrap wrap) {
    const GLint glWrap = wrap == TextureWrap::Repeat ? GL_REPEAT : GL_CLAMP_TO_EDGE;
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, glWrap);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, glWrap);
}

void UpdateWrap(GlTexture& texture, TextureWrap wrap) {
    if (texture.Wrap == wrap) return;
    texture.Wrap = wrap;
    Gl::BindAndActivateTexture(Gl::UploadUnit, texture.Id);
    SetWrap(wrap);
}

}  // namespace

unsigned DeviceTextures::UploadIfChanged(const Texture& texture) {
    const GlTexture* existing = globalState.Textures.Find(texture._deviceId);
    const bool hasStorage = existing && existing->Width == texture.Width() && existing->Height == texture.Height();
    if (!hasStorage) Create(texture);

    GlTexture& glTexture = *globalState.Textures.Find(texture._deviceId);
    UpdateWrap(glTexture, texture.Wrap());

    const auto* pixelTexture = Cast<PixelTexture>(&texture);  // null for a RenderTexture
    const bool hasChangedRows = pixelTexture && pixelTexture->_firstChangedRow < pixelTexture->_changedRowsEnd;
    if (hasChangedRows) {
        Gl::BindAndActivateTexture(Gl::UploadUnit, glTexture.Id);
        UploadChangedRows(*pixelTexture);
    }
    return glTexture.Id;
}

// Creates the OpenGL texture. The pixels of a PixelTexture are marked for uploading.
void DeviceTextures::Create(const Texture& texture) {
    Free(texture);
    GlTexture newTexture{.Width = texture.Width(), .Height = texture.Height(), .Wrap = texture.Wrap()};
    glGenTextures(1, &newTexture.Id);
    texture._deviceId = globalState.Textures.Add(newTexture);

    const auto* pixelTexture = Cast<PixelTexture>(&texture);  // null for a RenderTexture
    Gl::BindAndActivateTexture(Gl::UploadUnit, newTexture.Id);
    AllocateStorage(newTexture.Width, newTexture.Height, pixelTexture ? pixelTexture->MipmapCount() : 0);
    SetWrap(newTexture.Wrap);

    if (pixelTexture) {
        pixelTexture->_firstChangedRow = 0;
        pixelTexture->_changedRowsEnd = pixelTexture->Height();
    }
}

void DeviceTextures::UploadChangedRows(const PixelTexture& texture) {
    UploadPixels(texture._pixels, texture.Width(), texture.Height(), texture._firstChangedRow, texture._changedRowsEnd,
                 texture.MipmapCount());
    texture._firstChangedRow = 0;
    texture._changedRowsEnd = 0;
}

// The contents of a blank RenderTexture are undefined, so shaders read a transparent texture instead.
unsigned DeviceTextures::UploadForSampling(const Texture& texture) {
    const auto* renderTexture = Cast<RenderTexture>(&texture);
    if (renderTexture && IsBlank(*renderTexture)) return GetOrMakePixel(globalState.TransparentTexture, 0);
    return UploadIfChanged(texture);
}

void DeviceTextures::Free(const Texture& texture) {
    const std::uint32_t id = std::exchange(texture._deviceId, 0);
    const GlTexture* glTexture = globalState.Textures.Find(id);
    if (!glTexture) return;
    Gl::DeleteTexture(glTexture->Id);
    if (glTexture->Framebuffer) glDeleteFramebuffers(1, &glTexture->Framebuffer);
    InvalidateMultisampledCopies(id);
    globalState.Textures.Remove(id);
}

void DeviceTextures::Discard(const RenderTexture& texture) {
    if (!globalState.Textures.Find(texture._deviceId)) return;
    BindSingleSampled(&texture);
    const GLenum color = GL_COLOR_ATTACHMENT0;
    glInvalidateFramebuffer(GL_FRAMEBUFFER, 1, &color);
}

bool DeviceTextures::IsBlank(const RenderTexture& texture) {
    if (!Gl::DeviceGeneration()) return false;
    const GlTexture* glTexture = globalState.Textures.Find(texture._deviceId);
    return !glTexture || !glTexture->Framebuffer;
}

void DeviceTextures::BindSingleSampled(const RenderTexture* target) {
    const bool isScreen = !target;
    if (isScreen) {
        glBindFramebuffer(GL_FRAMEBUFFER, 0);
        return;
    }
    UploadIfChanged(*target);  // creates the texture, so that Find() succeeds
    GlTexture& glTexture = *globalState.Textures.Find(target->_deviceId);

    InvalidateMultisampledCopies(target->_deviceId);  // the caller may draw to the texture

    if (!glTexture.Framebuffer) CreateFramebufferAndClear(glTexture);
    glBindFramebuffer(GL_FRAMEBUFFER, glTexture.Framebuffer);
}

static void CopyToFramebuffer(const RenderTexture& texture, const MultisampledFramebuffer& framebuffer) {
    DeviceTextures::BindSingleSampled(&texture);  // creates and clears the texture if nothing has been drawn to it
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer.Id);
    glViewport(0, 0, framebuffer.Width, framebuffer.Height);
    Gl::FillWithTexture(texture);
}

void DeviceTextures::BindMultisampled(const RenderTexture& target, bool preservesContents) {
    UploadIfChanged(target);  // creates the texture if necessary, so that Find() succeeds
    const GlTexture& glTexture = *globalState.Textures.Find(target._deviceId);
    MultisampledFramebuffer& framebuffer = MultisampledFramebufferFor(glTexture);

    // If the camera draws over the contents of the texture, copy them to the framebuffer, unless they are already there.
    const bool hasContents = framebuffer.ContentsTextureId == target._deviceId;
    if (preservesContents && !hasContents) CopyToFramebuffer(target, framebuffer);

    framebuffer.ContentsTextureId = target._deviceId;
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer.Id);
}

static void DiscardDepth(const MultisampledFramebuffer& framebuffer) {
    const GLenum depth = GL_DEPTH_STENCIL_ATTACHMENT;
    glBindFramebuffer(GL_READ_FRAMEBUFFER, framebuffer.Id);
    glInvalidateFramebuffer(GL_READ_FRAMEBUFFER, 1, &depth);
}

// Copies the colours to the framebuffer that is bound for drawing. This also computes the average of each pixel's samples.
static void ResolveColors(const MultisampledFramebuffer& framebuffer) {
    const int width = framebuffer.Width, height = framebuffer.Height;
    glBindFramebuffer(GL_READ_FRAMEBUFFER, framebuffer.ColorOnlyId);
    glBlitFramebuffer(0, 0, width, height, 0, 0, width, height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
}

void DeviceTextures::ResolveMultisampled(const RenderTexture& target) {
    const GlTexture& glTexture = *globalState.Textures.Find(target._deviceId);
    MultisampledFramebuffer& framebuffer = MultisampledFramebufferFor(glTexture);

    BindSingleSampled(&target);
    DiscardDepth(framebuffer);  // the next camera clears the depth anyway
    ResolveColors(framebuffer);
    framebuffer.ContentsTextureId = target._deviceId;  // the framebuffer and the texture contain the same picture now
}

void DeviceTextures::CopyScreen(const RenderTexture& target) {
    const int width = target.Width(), height = target.Height();
    BindSingleSampled(&target);
    glBindFramebuffer(GL_READ_FRAMEBUFFER, 0);
    glBlitFramebuffer(0, 0, width, height, 0, 0, width, height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
}

void DeviceTextures::Read(const RenderTexture* target, int x, int y, int width, int height, std::span<Rgba8> result) {
    if (!Gl::DeviceGeneration()) return;
    BindSingleSampled(target);
    glReadPixels(x, y, width, height, GL_RGBA, GL_UNSIGNED_BYTE, result.data());
    if (target) {
        std::transform(result.begin(), result.end(), result.begin(), Unpremultiplied);
    } else {
        for (Rgba8& pixel : result) pixel.a = 255;
    }
}

void Gl::BindTexture(int unit, GLuint textureId) {
    GLuint& boundTexture = globalState.BoundTextures[static_cast<std::size_t>(unit)];
    if (boundTexture == textureId) return;
    boundTexture = textureId;
    glActiveTexture(GL_TEXTURE0 + static_cast<GLenum>(unit));
    glBindTexture(GL_TEXTURE_2D, textureId);
}
void Gl::BindAndActivateTexture(int unit, GLuint textureId) {
    BindTexture(unit, textureId);
    glActiveTexture(GL_TEXTURE0 + static_cast<GLenum>(unit));  // BindTexture() does not activate the unit if the texture is already bound
}
void Gl::DeleteTexture(GLuint textureId) {
    // glDeleteTextures() unbinds the texture from all units, so remove it from the list of bound textures, too.
    std::replace(globalState.BoundTextures.begin(), globalState.BoundTextures.end(), textureId, GLuint(0));
    glDeleteTextures(1, &textureId);
}

GLuint Gl::WhiteTexture() { return GetOrMakePixel(globalState.WhiteTexture, 0xFFFFFFFF); }

void Gl::FreeTextures() { globalState = {}; }

}  // namespace Engine
