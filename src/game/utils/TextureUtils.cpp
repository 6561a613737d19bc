#include "game/utils/TextureUtils.h"

#include <algorithm>
#include <bit>

#include "engine/render/Texture.h"

using namespace Engine;

namespace Kelmar::Utils {

void TextureUtils::TransferRenderTexture(Ref<RenderTexture> renderTexture, PixelTexture& targetTexture) {
    const int width = renderTexture->Width(), height = renderTexture->Height();
    if (targetTexture.Width() != width || targetTexture.Height() != height) {
        targetTexture.Resize(width, height, TextureFormat::Rgba32);
        targetTexture.SetMipmapCount(std::bit_width(static_cast<unsigned>(std::max(width, height))) - 1);
    }
    RenderTexture::SetActive(renderTexture);
    targetTexture.ReadTarget(0, 0, width, height, 0, 0);
    targetTexture.Apply();
    RenderTexture::SetActive({});
}

}  // namespace Kelmar::Utils
