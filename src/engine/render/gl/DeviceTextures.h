#pragma once
#include <span>

#include "engine/core/MathTypes.h"

namespace Engine {
class PixelTexture;
class RenderTexture;
class Texture;

// The part of textures that is on the device. Without a device, these functions do nothing, and pixels that are read stay as they are.
class DeviceTextures {
public:
    static void Free(const Texture& texture);  // frees its memory on the device
    static void Discard(const RenderTexture& texture);
    static bool IsBlank(const RenderTexture& texture);
    // Row 0 is at the bottom; colours are not premultiplied. The rectangle must be within the target; a null target is the screen.
    static void Read(const RenderTexture* target, int x, int y, int width, int height, std::span<Rgba8> result);

    // The rest is for the other sources of this folder. Use() and UploadForSampling() upload changed pixels and return the texture's OpenGL
    // name.
    static unsigned UploadIfChanged(const Texture& texture);
    static unsigned UploadForSampling(const Texture& texture);  // the name of a transparent texture if `texture` has never been drawn to

    // Binds a framebuffer with multisampling and depth. ResolveMultisampled() then copies the result to the target. Null is the screen.
    static void BindMultisampled(const RenderTexture* target, bool keepsContents);  // keepsContents: adds to what is already in the target
    static void ResolveMultisampled(const RenderTexture* target);
    static void BindSingleSampled(const RenderTexture* target);  // without depth; null is the screen
};

}  // namespace Engine
