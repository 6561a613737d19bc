#include "game/playback/effects/HitFlash.h"

#include "engine/core/Time.h"
#include "engine/core/TypeBuilder.h"
#include "engine/motion/Tweens.h"
#include "engine/render/Shader.h"
#include "engine/render/SkinnedRenderer.h"

using namespace Engine;

namespace Kelmar {

void HitFlash::Describe(TypeBuilder<HitFlash>& type) {
    type.Field<&HitFlash::skinRenderers>("skinRenderers").Field<&HitFlash::renderers>("renderers");
}
void HitFlash::Flash(bool burn) {
    SetFlash(1);
    KillFlash();
    const Renderer* owner = AnyRenderer();
    if (!owner) return;
    const Ref<HitFlash> flash = this;
    Tweens::Run(*owner, 1.0f, 0, 0.01f, [flash](float value) { flash->SetFlash(value); })
        .SetDelay(0.03f * Time::Scale())
        .SetEase(Ease::OutCubic)
        .SetTag(TweenTag(static_cast<const void*>(this)));
    if (!burn || burned) return;
    burned = true;
    Tweens::Run(*owner, currentBurnIntensity, 0.25f, 0.66f, [flash](float value) { flash->SetBurn(value); })
        .SetDelay(0.04f * Time::Scale())
        .SetEase(Ease::OutCubic);
}
void HitFlash::KillFlash() { Tweens::Kill(TweenTag(static_cast<const void*>(this))); }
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
