#pragma once
#include <array>
#include <vector>

#include "engine/core/EnumName.h"
#include "engine/core/Signal.h"
#include "engine/physics/Layers.h"
#include "engine/render/Texture.h"

namespace Engine {
class Material;
}

// Pictures of what the cameras see at this moment: blurred behind windows, plain for screen transitions. A camera is drawn when its
// object's layer is in the mask, and then shows only the layers of the mask. Whoever takes a picture releases it.
namespace Orvik::View::Window::CachedRenderTextures {

enum class BlurKernelSize : int { Small = 0, Medium = 1, Big = 2 };
inline std::array<Engine::EnumName, 3> EnumNames(BlurKernelSize) { return {{{"Small", 0}, {"Medium", 1}, {"Big", 2}}}; }

struct Blur {
    Engine::Ref<Engine::Material> BlurMaterial;
    int Downsample = 2;  // halvings of the size at which it is blurred
    int Iterations = 2;
    BlurKernelSize KernelSize = BlurKernelSize::Medium;
    float Interpolation = 1;  // how much the radius grows each time
    bool GammaCorrection = false;
};

Engine::Held<Engine::RenderTexture> CreateBackground(const Blur& blur, Engine::LayerMask cameraLayerMask);  // none: no material
bool CreateBackground(Engine::Ref<Engine::RenderTexture> into, const Blur& blur, Engine::LayerMask cameraLayerMask);
void ReleaseBackground(Engine::Held<Engine::RenderTexture>& texture);

Engine::Held<Engine::RenderTexture> CreateScreenshot(int downsample, bool gammaCorrection, Engine::LayerMask cameraLayerMask);
void ReleaseScreenshot(Engine::Held<Engine::RenderTexture>& texture);

const std::vector<Engine::Held<Engine::RenderTexture>>& ActiveRenderTextures();  // not released yet

Engine::Signal<>& SignalWillRenderBlurredBackground();  // whoever wants to be out of the picture
Engine::Signal<>& SignalBlurredBackgroundRenderingFinished();

}  // namespace Orvik::View::Window::CachedRenderTextures
