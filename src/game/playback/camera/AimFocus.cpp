#include "game/playback/camera/AimFocus.h"

#include "engine/core/Math.h"
#include "engine/core/Time.h"
#include "engine/core/TypeBuilder.h"
#include "engine/render/Light.h"
#include "game/flow/manager/GameplayManager.h"
#include "game/playback/aim/AimLaser.h"
#include "game/playback/hero/HeroCharacterController.h"

using namespace Engine;

namespace Kelmar {

void AimFocus::Describe(TypeBuilder<AimFocus>& type) {
    type.Base<Component>()
        .Field<&AimFocus::_FogColor>("_FogColor")
        .Field<&AimFocus::_FogStart>("_FogStart")
        .Field<&AimFocus::_FogEnd>("_FogEnd")
        .Field<&AimFocus::_FadeSeconds>("_FadeSeconds");
}

AimFocus::Fog AimFocus::CurrentFog() {
    const RenderSettings& settings = CurrentRenderSettings();
    return {settings.FogColor, settings.FogStart, settings.FogEnd};
}
void AimFocus::ApplyFog(const Fog& fog) {
    RenderSettings& settings = CurrentRenderSettings();
    settings.FogColor = fog.Color;
    settings.FogStart = fog.Start;
    settings.FogEnd = fog.End;
}

void AimFocus::OnLateFrame() {
    const auto* gameplay = Orvik::Core::AGame::Service<Gameplay::GameplayManager>();
    const auto* hero = gameplay ? gameplay->Hero() : nullptr;
    const bool isAiming = hero && hero->AimLaser().CurrentOpacity() > 0;
    if (!isAiming && _intensity == 0) return;

    if (_intensity == 0) _usualFog = CurrentFog();
    _intensity = Math::MoveTowards(_intensity, isAiming ? 1 : 0, Time::UnscaledDelta() / _FadeSeconds);
    const float weight = Math::SmoothStep(0, 1, _intensity);
    ApplyFog({.Color = Math::Lerp(_usualFog.Color, _FogColor, weight),
              .Start = Math::Lerp(_usualFog.Start, _FogStart, weight),
              .End = Math::Lerp(_usualFog.End, _FogEnd, weight)});
}

}  // namespace Kelmar
