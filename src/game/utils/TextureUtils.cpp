#include "game/utils/TextureUtils.h"

#include <algorithm>
#include <bit>

#include "engine/render/Texture.h"

using namespace Engine;

namespace Kelmar::Utils {

// Resizes the texture and creates all mipmaps, unless the texture already has this size.
static void EnsureSize(PixelTexture& texture, int width, int height) {
    if (texture.Width() == width && texture.Height() == height) return;
    texture.Resize(width, height, TextureFormat::Rgba32);
    const auto largerSide = static_cast<unsigned>(std::max(width, height));
    const int mipmapCount = std::bit_width(largerSide) - 1;  // the smallest mipmap has a size of 1
    texture.SetMipmapCount(mipmapCount);
}

void TextureUtils::TransferRenderTexture(Ref<RenderTexture> renderTexture, PixelTexture& targetTexture) {
    const int width = renderTexture->Width(), height = renderTexture->Height();
    EnsureSize(targetTexture, width, height);

    // ReadRenderTarget() reads from the active render texture.
    RenderTexture::SetActive(renderTexture);
    targetTexture.ReadRenderTarget(0, 0, width, height, 0, 0);
    targetTexture.Apply();
    RenderTexture::SetActive({});
}

}  // namespace Kelmar::Utils
