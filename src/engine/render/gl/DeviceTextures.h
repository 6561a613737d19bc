#pragma once
#include <span>

#include "engine/core/MathTypes.h"

namespace Engine {
class PixelTexture;
class RenderTexture;
class Texture;

// What textures need of the device. Without one, nothing happens and every picture is clear.
class DeviceTextures {
public:
    static void Forget(const Texture& texture);  // its memory on the device
    static void Discard(const RenderTexture& texture);
    static bool IsBlank(const RenderTexture& texture);
    // Row 0 at the bottom, not premultiplied. None: the screen. The rectangle lies inside.
    static void Read(const RenderTexture* target, int x, int y, int width, int height, std::span<Rgba8> into);

    // For the drawing next door.
    static unsigned Use(const Texture& texture);                             // the device's own name, with what changed since uploaded
    static unsigned UseToRead(const Texture& texture);                       // the same; clear as long as nobody has drawn into it
    static void BindTarget(const RenderTexture* target, bool keepsPicture);  // keeps: what was copied into it shows below what is drawn
    static void FinishTarget(const RenderTexture* target);                   // what was drawn can be read as a texture
    static void BindPlain(const RenderTexture* target);                      // for copies: without samples and depth
};

}  // namespace Engine
