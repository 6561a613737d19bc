#include <algorithm>

#include "engine/core/Resettable.h"
#include "engine/core/Time.h"
#include "engine/core/TypeBuilder.h"
#include "engine/platform/Device.h"
#include "engine/render/Texture.h"
#include "engine/render/TextureSteps.h"
#include "engine/render/gl/DeviceTextures.h"

namespace Engine {

namespace {

struct PooledTexture {
    StrongRef<RenderTexture> Texture;
    long ReturnFrame;  // number of the frame in which the texture was returned to the pool
};
struct RenderTextures {
    StrongRef<RenderTexture> Active;
    std::vector<PooledTexture> Pool;
};
RenderTextures& State() {
    static constinit Resettable<RenderTextures> state;
    return *state;
}

}  // namespace

void RenderTexture::Describe(TypeBuilder<RenderTexture>& type) { type.Base<Texture>(); }

StrongRef<RenderTexture> RenderTexture::Make(int width, int height, int depthBits) {
    RequireSize(width, height);
    StrongRef<RenderTexture> texture = MakeResource<RenderTexture>();
    texture->_width = width;
    texture->_height = height;
    texture->_depthBits = depthBits;
    return texture;
}

StrongRef<RenderTexture> RenderTexture::AcquireFromPool(int width, int height, int depthBits) {
    std::vector<PooledTexture>& pool = State().Pool;
    const auto pooled = std::find_if(pool.begin(), pool.end(), [&](const PooledTexture& candidate) {
        const RenderTexture& texture = *candidate.Texture;
        return texture.Width() == width && texture.Height() == height && texture.DepthBits() == depthBits;
    });
    if (pooled == pool.end()) return Make(width, height, depthBits);

    // Take the texture out of the pool, so that nobody else gets it.
    StrongRef<RenderTexture> texture = pooled->Texture;
    pool.erase(pooled);
    return texture;
}

void RenderTexture::ReturnToPool(StrongRef<RenderTexture>& texture) {
    if (texture) State().Pool.push_back({texture, Time::FrameNumber()});
    texture = {};
}

void FreeSpareTextures() {
    constexpr long MaxUnusedFrames = 60;
    std::erase_if(State().Pool, [](const PooledTexture& pooled) { return Time::FrameNumber() - pooled.ReturnFrame > MaxUnusedFrames; });
}

Ref<RenderTexture> RenderTexture::Active() { return State().Active; }
void RenderTexture::SetActive(Ref<RenderTexture> texture) { State().Active = texture; }

Vec2 RenderTexture::ActiveSize() {
    const Ref<RenderTexture> active = Active();
    return active ? Vec2(active->Width(), active->Height()) : Vec2(Screen().Width, Screen().Height);
}

void RenderTexture::DiscardContents() { DeviceTextures::Discard(*this); }
void RenderTexture::FreeDeviceMemory() { DeviceTextures::Free(*this); }
bool RenderTexture::IsBlank() const { return DeviceTextures::IsBlank(*this); }

}  // namespace Engine
