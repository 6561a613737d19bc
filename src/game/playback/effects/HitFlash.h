#pragma once
#include <vector>

#include "engine/render/Material.h"

namespace Engine {
class Renderer;
class MeshRenderer;
class SkinnedRenderer;
}  // namespace Engine

namespace Kelmar {

// Authored with all renderers of a character or prop: flashes them white when it is hit, and chars them when it burns, once.
class HitFlash : public Engine::Living {
public:
    static void Describe(Engine::TypeBuilder<HitFlash>& type);

    void Flash(bool burn);
    void KillFlash();  // as bright as it is now; burning goes on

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
