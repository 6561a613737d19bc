#include "engine/content/Content.h"
#include "game/RegisterGame.h"
#include "game/playback/aim/AimLaser.h"
#include "game/playback/aim/AimRaycasting.h"
#include "game/playback/aim/ProjectileSurfaces.h"

using namespace Engine;

namespace Kelmar {

void RegisterAimTypes() {
    RegisterType<Aiming::AimRaycasting>();
    RegisterType<Aiming::AimLaser>();
    RegisterType<Level::ProjectileBlockingSurface>();
    RegisterType<Level::ProjectileBouncingSurface>();
    RegisterType<Level::ProjectileBouncingShield>();
    Content::AddCheck(&Level::CheckBouncingSurface);
}

}  // namespace Kelmar
