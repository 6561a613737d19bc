#include "framework/currency/overlay/CurrencyChangeParticles.h"

#include "engine/render/Camera.h"
#include "engine/render/ParticleSystem.h"
#include "engine/ui/Canvas.h"
#include "framework/core/AGame.h"
#include "framework/view/window/WindowManager.h"

using namespace Engine;
using Orvik::Core::AGame;

namespace Orvik::CurrencySystem::Overlay {

void CurrencyChangeParticles::Describe(TypeBuilder<CurrencyChangeParticles>& type) {
    type.Base<AViewBehaviour>()
        .Field<&CurrencyChangeParticles::ParticleSystem>("ParticleSystem")
        .Field<&CurrencyChangeParticles::EmitCountPerChange>("EmitCountPerChange")
        .Field<&CurrencyChangeParticles::particleColorID>("particleColorID");
}
void CurrencyChangeParticles::OnWake() {
    AViewBehaviour::OnWake();
    _currencyOverlay = Get<DynamicCurrencyOverlay>();
    ParticleSystem->Stop();
    AGame::RegisterService<CurrencyChangeParticles>(Value(this));
}
void CurrencyChangeParticles::OnDestroy() {
    AViewBehaviour::OnDestroy();
    AGame::UnregisterService<CurrencyChangeParticles>(Value(this));
}
void CurrencyChangeParticles::OnShow() {
    AViewBehaviour::OnShow();
    _currencyOverlay->OnDisplayedCurrencyUpdatedEvent.Add({this, &CurrencyChangeParticles::OnDisplayedCurrencyUpdated});
}
void CurrencyChangeParticles::OnHide() {
    AViewBehaviour::OnHide();
    if (_currencyOverlay)
        _currencyOverlay->OnDisplayedCurrencyUpdatedEvent.Remove({this, &CurrencyChangeParticles::OnDisplayedCurrencyUpdated});
}
void CurrencyChangeParticles::OnDisplayedCurrencyUpdated(DynamicCurrencyOverlayItem& item) {
    if (item.CurrentState() == DynamicCurrencyOverlayItem::State::Hidden) return;
    const Color color = item.CurrencyDefinition()->GetColor(particleColorID);
    EmitParticles(item.AnimationTarget()->Position(), EmitCountPerChange, color);
}
void CurrencyChangeParticles::SpawnParticles(Vec2 screenPosition, int count, Color color) {
    const auto* windows = AGame::Service<Orvik::View::Window::WindowManager>();
    const Ref<Canvas> topCanvas = windows->TopUI()->Get<Canvas>();
    const Vec3 worldPosition = windows->MainCamera()->ScreenToWorld(Vec3(screenPosition, topCanvas->PlaneDistance()));
    EmitParticles(worldPosition, count, color);
}
void CurrencyChangeParticles::EmitParticles(Vec3 position, int count, Color color) {
    ParticleSystem->Emit({.Position = position, .StartColor = color, .ApplyShape = true}, count);
    ParticleSystem->Play();
}

}  // namespace Orvik::CurrencySystem::Overlay
