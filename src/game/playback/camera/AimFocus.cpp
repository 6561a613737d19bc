#include "game/playback/camera/AimFocus.h"

#include "engine/core/Math.h"
#include "engine/core/Time.h"
#include "engine/core/TypeBuilder.h"
#include "engine/render/Light.h"
#include "game/flow/manager/GameplayManager.h"
#include "game/playback/hero/HeroCharacterController.h"

using namespace Engine;

namespace Kelmar {

void AimFocus::Describe(TypeBuilder<AimFocus>& type) { type.Base<Component>().Field<&AimFocus::_FogColor>("_FogColor"); }

void AimFocus::OnDisable() { SetIntensity(0); }

void AimFocus::OnLateFrame() {
    const auto* gameplay = Orvik::Core::AGame::Service<Gameplay::GameplayManager>();
    const auto* hero = gameplay ? gameplay->Hero() : nullptr;
    const bool isAiming = hero && hero->IsAiming();
    const float target = isAiming ? 1 : 0;
    constexpr float FadeSeconds = 0.25f;
    if (_intensity != target) SetIntensity(Math::MoveTowards(_intensity, target, Time::UnscaledDelta() / FadeSeconds));
}

void AimFocus::SetIntensity(float intensity) {
    _intensity = intensity;
    Color& fog = CurrentRenderSettings().FocusFog;
    fog = _FogColor;
    fog.a *= Math::SmoothStep(0, 1, intensity);
}

}  // namespace Kelmar
