#pragma once
#include <vector>

#include "engine/render/Material.h"

namespace Engine {
class Renderer;
class MeshRenderer;
class SkinnedRenderer;
}  // namespace Engine

namespace Kelmar {

// Flashes all renderers of a character or prop white when it is hit. The first hit that burns also darkens them.
class HitFlash : public Engine::RefTarget {
public:
    static void Describe(Engine::TypeBuilder<HitFlash>& type);

    void Flash(bool burn);
    void KillFlash();  // the flash stops fading and keeps its intensity; darkening continues

    float GetFlash() const { return currentFlashIntensity; }  // 1: white
    void SetFlash(float value);
    float GetBurn() const { return currentBurnIntensity; }  // 1: unharmed, 0: black
    void SetBurn(float value);

private:
    const Engine::Renderer* AnyRenderer() const;
    void Apply();

    std::vector<Engine::Ref<Engine::SkinnedRenderer>> skinRenderers;
    std::vector<Engine::Ref<Engine::MeshRenderer>> renderers;
    float currentFlashIntensity = 0, currentBurnIntensity = 1;
    bool burned = false;
    Engine::PropertyBlock _block;
};

}  // namespace Kelmar
