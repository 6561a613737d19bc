#pragma once
#include "framework/currency/overlay/DynamicCurrencyOverlay.h"

namespace Engine {
class ParticleSystem;
struct EmitSettings;
}  // namespace Engine
namespace Orvik::CurrencySystem::Overlay {

// Emits particles at a visible currency bar when the amount on the bar changes. Other code can find this component as a service and emit
// more particles.
class CurrencyChangeParticles : public Orvik::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<CurrencyChangeParticles>& type);
    // The particles appear at the same distance from the camera as WindowManager::TopUI().
    void SpawnParticles(Engine::Vec2 screenPosition, int count, Engine::Color color);

protected:
    void OnWake() override;
    void OnShow() override;
    void OnHide() override;
    void OnDestroy() override;

private:
    void OnDisplayedCurrencyUpdated(DynamicCurrencyOverlayItem& item);
    void EmitParticles(Engine::Vec3 position, int count, Engine::Color color);

    Engine::Ref<Engine::ParticleSystem> ParticleSystem;
    int EmitCountPerChange = 3;
    Engine::Ref<Definitions::CurrencyColorID> particleColorID;

    Engine::Ref<DynamicCurrencyOverlay> _currencyOverlay;
};

}  // namespace Orvik::CurrencySystem::Overlay
