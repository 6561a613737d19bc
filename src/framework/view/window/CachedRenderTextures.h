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

// Renders the current picture of the game into a texture: blurred, as the background of a window, or sharp, as a screenshot. Only cameras
// and objects on the layers of cameraLayerMask take part. The caller must release the texture.
namespace Orvik::View::Window::CachedRenderTextures {

enum class BlurKernelSize : int { Small = 0, Medium = 1, Big = 2 };
inline std::array<Engine::EnumName, 3> EnumNames(BlurKernelSize) { return {{{"Small", 0}, {"Medium", 1}, {"Big", 2}}}; }

struct BlurSettings {
    Engine::Ref<Engine::Material> BlurMaterial;
    int Downsample = 2;  // number of times that the width and height are halved before blurring
    int Iterations = 2;
    BlurKernelSize KernelSize = BlurKernelSize::Medium;
    float Interpolation = 1;  // the blur radius grows by this much with each iteration
    bool GammaCorrection = false;
};

// Returns null if the settings contain no BlurMaterial.
Engine::StrongRef<Engine::RenderTexture> CreateBackground(const BlurSettings& blur, Engine::LayerMask cameraLayerMask);
// Updates an existing texture. Returns false if the settings contain no BlurMaterial.
bool CreateBackground(Engine::Ref<Engine::RenderTexture> destination, const BlurSettings& blur, Engine::LayerMask cameraLayerMask);
void ReleaseBackground(Engine::StrongRef<Engine::RenderTexture>& texture);

Engine::StrongRef<Engine::RenderTexture> CreateScreenshot(int downsample, bool gammaCorrection, Engine::LayerMask cameraLayerMask);
void ReleaseScreenshot(Engine::StrongRef<Engine::RenderTexture>& texture);

const std::vector<Engine::StrongRef<Engine::RenderTexture>>& ActiveRenderTextures();  // all textures that have not been released yet

Engine::Signal<>& SignalWillRenderBlurredBackground();         // listeners hide what must not appear in the background
Engine::Signal<>& SignalBlurredBackgroundRenderingFinished();  // listeners show the hidden objects again

}  // namespace Orvik::View::Window::CachedRenderTextures
