#include "game/playback/effects/HitFlash.h"

#include "engine/core/Time.h"
#include "engine/core/TypeBuilder.h"
#include "engine/motion/Tweens.h"
#include "engine/render/Shader.h"
#include "engine/render/SkinnedRenderer.h"

using namespace Engine;

namespace Kelmar {

static constexpr float FullFlash = 1;

static TweenTag FlashTweenTag(const HitFlash& flash) { return TweenTag(static_cast<const void*>(&flash)); }

void HitFlash::Describe(TypeBuilder<HitFlash>& type) {
    type.Field<&HitFlash::skinRenderers>("skinRenderers").Field<&HitFlash::renderers>("renderers");
}
void HitFlash::Flash(bool isBurning) {
    // Show the full flash immediately, and stop the fade of an earlier flash.
    SetFlash(FullFlash);
    KillFlash();
    const Renderer* tweenOwner = AnyRenderer();
    if (!tweenOwner) return;
    FadeFlashOut(*tweenOwner);

    // A burnt character turns dark and stays dark.
    if (!isBurning || burned) return;
    burned = true;
    Darken(*tweenOwner);
}
void HitFlash::FadeFlashOut(const Renderer& tweenOwner) {
    constexpr float NoFlash = 0, FlashDelay = 0.03f, FlashDuration = 0.01f;
    const Ref<HitFlash> self = this;
    Tweens::Run(tweenOwner, FullFlash, NoFlash, FlashDuration, [self](float intensity) { self->SetFlash(intensity); })
        .SetDelay(FlashDelay * Time::Scale())  // the tween counts scaled time, but the delay is in real time
        .SetEase(Ease::OutCubic)
        .SetTag(FlashTweenTag(*this));
}
void HitFlash::Darken(const Renderer& tweenOwner) {
    constexpr float BurnDelay = 0.04f, BurnDuration = 0.66f, BurnedIntensity = 0.25f;
    const Ref<HitFlash> self = this;
    Tweens::Run(tweenOwner, currentBurnIntensity, BurnedIntensity, BurnDuration, [self](float intensity) { self->SetBurn(intensity); })
        .SetDelay(BurnDelay * Time::Scale())  // the tween counts scaled time, but the delay is in real time
        .SetEase(Ease::OutCubic);
}
void HitFlash::Recede() {
    const Renderer* tweenOwner = AnyRenderer();
    if (!tweenOwner) return;
    constexpr float Delay = 1.5f, Duration = 0.4f, FogOpacity = 0.7f, DimmedIntensity = 0.4f;
    const Ref<HitFlash> self = this;
    const auto recede = [self](float progress) {
        self->SetFogOpacity(FogOpacity * progress);
        if (!self->burned) self->SetBurn(glm::mix(1.0f, DimmedIntensity, progress));
    };
    Tweens::Run(*tweenOwner, 0.0f, 1.0f, Duration, recede).SetDelay(Delay).SetUnscaled();
}
void HitFlash::KillFlash() { Tweens::Kill(FlashTweenTag(*this)); }
void HitFlash::SetFlash(float value) {
    static const int property = Shader::Property("_Flash");
    currentFlashIntensity = value;
    _block.Set(property, value);
    Apply();
}
void HitFlash::SetBurn(float value) {
    static const int property = Shader::Property("_Burn");
    currentBurnIntensity = value;
    _block.Set(property, value);
    Apply();
}
void HitFlash::SetFogOpacity(float value) {
    static const int property = Shader::Property("_Recedes");
    _block.Set(property, Vec4(value, value, 0, 0));  // y: on floors; x: on all other surfaces
    Apply();
}

const Renderer* HitFlash::AnyRenderer() const {
    for (const Ref<SkinnedRenderer>& renderer : skinRenderers)
        if (renderer) return renderer.Get();
    for (const Ref<MeshRenderer>& renderer : renderers)
        if (renderer) return renderer.Get();
    return nullptr;
}
void HitFlash::Apply() {
    for (const Ref<SkinnedRenderer>& renderer : skinRenderers)
        if (renderer) renderer->SetPropertyOverrides(_block);
    for (const Ref<MeshRenderer>& renderer : renderers)
        if (renderer) renderer->SetPropertyOverrides(_block);
}

}  // namespace Kelmar
