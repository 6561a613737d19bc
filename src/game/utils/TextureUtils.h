#pragma once

namespace Engine {
class PixelTexture;
class RenderTexture;
template <class T> class Ref;
}  // namespace Engine

namespace Kelmar::Utils::TextureUtils {

// What was drawn becomes readable pixels; the target takes its size. No render texture is active afterwards.
void TransferRenderTexture(Engine::Ref<Engine::RenderTexture> renderTexture, Engine::PixelTexture& targetTexture);

}  // namespace Kelmar::Utils::TextureUtils
