#pragma once
#include "framework/currency/overlay/DynamicCurrencyOverlay.h"

namespace Engine {
class ParticleSystem;
struct EmitSettings;
}  // namespace Engine
namespace Orvik::CurrencySystem::Overlay {

// Emits particles at a currency bar whenever its amount changes. Registered as a service.
class CurrencyChangeParticles : public Orvik::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<CurrencyChangeParticles>& type);
    void SpawnParticles(Engine::Vec2 screenPosition, int count, Engine::Color color);  // in front of all windows

protected:
    void OnWake() override;
    void OnShow() override;
    void OnHide() override;
    void OnDestroy() override;

private:
    void OnDisplayedCurrencyUpdated(DynamicCurrencyOverlayItem& item);
    void Burst(Engine::Vec3 position, int count, Engine::Color color);

    Engine::Ref<Engine::ParticleSystem> ParticleSystem;
    int EmitCountPerChange = 3;
    Engine::Ref<Definitions::CurrencyColorID> particleColorID;

    Engine::Ref<DynamicCurrencyOverlay> _currencyOverlay;
};

}  // namespace Orvik::CurrencySystem::Overlay
