#pragma once
#include <vector>

#include "engine/render/Material.h"

namespace Engine {
class Renderer;
class MeshRenderer;
class SkinnedRenderer;
}  // namespace Engine

namespace Kelmar {

// Makes a character or prop flash white when it is hit, and darkens it when it burns. Recede() fades a beaten enemy into the background.
class HitFlash : public Engine::RefTarget {
public:
    static void Describe(Engine::TypeBuilder<HitFlash>& type);

    void Flash(bool isBurning);
    void Recede();     // after a moment, darkens the character and lets RenderSettings::FocusFog cover him, like the scenery
    void KillFlash();  // stops the fade; the flash keeps its current intensity

    float GetFlash() const { return currentFlashIntensity; }  // 0 without a flash, 1 if white
    void SetFlash(float value);
    float GetBurn() const { return currentBurnIntensity; }  // 1 if not burnt, 0 if black
    void SetBurn(float value);

private:
    void FadeFlashOut(const Engine::Renderer& tweenOwner);
    void Darken(const Engine::Renderer& tweenOwner);
    const Engine::Renderer* AnyRenderer() const;
    void SetFogOpacity(float value);
    void Apply();

    std::vector<Engine::Ref<Engine::SkinnedRenderer>> skinRenderers;
    std::vector<Engine::Ref<Engine::MeshRenderer>> renderers;
    float currentFlashIntensity = 0, currentBurnIntensity = 1;
    bool burned = false;
    Engine::PropertyBlock _block;
};

}  // namespace Kelmar
