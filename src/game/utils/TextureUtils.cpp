#include "game/utils/TextureUtils.h"

#include <algorithm>
#include <bit>

#include "engine/render/Texture.h"

using namespace Engine;

namespace Kelmar::Utils {

void TextureUtils::TransferRenderTexture(Ref<RenderTexture> renderTexture, PixelTexture& targetTexture) {
    // Give the target the size of the source, with all mipmaps.
    const int width = renderTexture->Width(), height = renderTexture->Height();
    if (targetTexture.Width() != width || targetTexture.Height() != height) {
        targetTexture.Resize(width, height, TextureFormat::Rgba32);
        const auto largerSide = static_cast<unsigned>(std::max(width, height));
        const int mipmapCount = std::bit_width(largerSide) - 1;  // the smallest mipmap has a size of 1
        targetTexture.SetMipmapCount(mipmapCount);
    }

    // Copy the pixels. ReadRenderTarget() reads from the active render texture.
    RenderTexture::SetActive(renderTexture);
    targetTexture.ReadRenderTarget(0, 0, width, height, 0, 0);
    targetTexture.Apply();
    RenderTexture::SetActive({});
}

}  // namespace Kelmar::Utils
