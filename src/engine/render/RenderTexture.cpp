#include "engine/core/ProcessState.h"
#include "engine/core/Time.h"
#include "engine/core/TypeBuilder.h"
#include "engine/platform/Device.h"
#include "engine/render/Texture.h"
#include "engine/render/TextureSteps.h"
#include "engine/render/gl/DeviceTextures.h"

namespace Engine {

namespace {

struct Spare {
    Held<RenderTexture> Texture;
    long ReturnFrame;  // number of the frame in which it was given back
};
struct Targets {
    Held<RenderTexture> Active;
    std::vector<Spare> Spares;
};
Targets& AllTargets() {
    static constinit ProcessState<Targets> state;
    return *state;
}
constexpr long MaximumSpareAge = 60;  // frames

}  // namespace

void RenderTexture::Describe(TypeBuilder<RenderTexture>& type) { type.Base<Texture>(); }

Held<RenderTexture> RenderTexture::Make(int width, int height, int depthBits) {
    RequireSize(width, height);
    Held<RenderTexture> texture = MakeResource<RenderTexture>();
    texture->_width = width;
    texture->_height = height;
    texture->_depthBits = depthBits;
    return texture;
}

Held<RenderTexture> RenderTexture::AcquireFromPool(int width, int height, int depthBits) {
    std::vector<Spare>& spares = AllTargets().Spares;
    for (auto spare = spares.begin(); spare != spares.end(); ++spare) {
        const RenderTexture& texture = *spare->Texture;
        if (texture.Width() != width || texture.Height() != height || texture.DepthBits() != depthBits) continue;
        Held<RenderTexture> taken = spare->Texture;
        spares.erase(spare);
        return taken;
    }
    return Make(width, height, depthBits);
}

void RenderTexture::ReturnToPool(Held<RenderTexture>& texture) {
    if (texture) AllTargets().Spares.push_back({texture, Time::FrameNumber()});
    texture = {};
}

void FreeSpareTextures() {
    std::erase_if(AllTargets().Spares, [](const Spare& spare) { return Time::FrameNumber() - spare.ReturnFrame > MaximumSpareAge; });
}

Ref<RenderTexture> RenderTexture::Active() { return AllTargets().Active; }
void RenderTexture::SetActive(Ref<RenderTexture> texture) { AllTargets().Active = texture; }

Vec2 RenderTexture::ActiveSize() {
    const Ref<RenderTexture> active = Active();
    return active ? Vec2(active->Width(), active->Height()) : Vec2(Screen().Width, Screen().Height);
}

void RenderTexture::DiscardContents() { DeviceTextures::Discard(*this); }
void RenderTexture::FreeDeviceMemory() { DeviceTextures::Free(*this); }
bool RenderTexture::IsBlank() const { return DeviceTextures::IsBlank(*this); }

}  // namespace Engine
