#pragma once
#include <span>

#include "engine/core/MathTypes.h"

namespace Engine {
class PixelTexture;
class RenderTexture;
class Texture;

// Stores textures on the device.
class DeviceTextures {
public:
    // ---- For all sources; without a device, these functions do nothing

    static void Free(const Texture& texture);
    static void Discard(const RenderTexture& texture);  // see RenderTexture::DiscardContents()
    static bool IsBlank(const RenderTexture& texture);  // see RenderTexture::IsBlank()
    // Reads a rectangle of the target, or of the screen if `target` is null. The rectangle must be within the target. Row 0 is at the
    // bottom, and colours are not premultiplied.
    static void Read(const RenderTexture* target, int x, int y, int width, int height, std::span<Rgba8> result);

    // ---- For the sources of this folder

    // Uploads pixels that have changed, and returns the id of the OpenGL texture.
    static unsigned UploadIfChanged(const Texture& texture);
    // As UploadIfChanged(), but returns a transparent texture if `texture` is a blank RenderTexture.
    static unsigned UploadForSampling(const Texture& texture);

    // Binds a framebuffer with multisampling, depth and stencil. After drawing, ResolveMultisampled() copies the result to the target. If
    // `preservesContents` is true, the framebuffer first gets the current contents of the target.
    static void BindMultisampled(const RenderTexture& target, bool preservesContents);
    static void ResolveMultisampled(const RenderTexture& target);
    static void CopyScreen(const RenderTexture& target);  // the target must have the size of the screen
    // Binds the framebuffer of the target, or the screen if `target` is null. The framebuffer of a target has no depth.
    static void BindSingleSampled(const RenderTexture* target);

private:
    static void Create(const Texture& texture);
    static void UploadChangedRows(const PixelTexture& texture);
};

}  // namespace Engine
