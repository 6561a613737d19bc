#pragma once

namespace Engine {
class PixelTexture;
class RenderTexture;
template <class T> class Ref;
}  // namespace Engine

namespace Kelmar::Utils::TextureUtils {

// Copies the pixels of a render texture to `targetTexture`, which gets the same size. Afterwards, no render texture is active.
void TransferRenderTexture(Engine::Ref<Engine::RenderTexture> renderTexture, Engine::PixelTexture& targetTexture);

}  // namespace Kelmar::Utils::TextureUtils
