#include "engine/core/TypeBuilder.h"
#include "game/RegisterGame.h"
#include "game/playback/weapons/ProjectileController.h"
#include "game/playback/weapons/ProjectilePools.h"
#include "game/playback/weapons/WeaponController.h"

using namespace Engine;

namespace Kelmar {

void RegisterWeaponTypes() {
    using namespace Items::Weapons::Runtime;
    RegisterType<ProjectileController>();
    RegisterType<ProjectilePools>();
    RegisterType<WeaponController>();
}

}  // namespace Kelmar
