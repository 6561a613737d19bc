#include "tools/gallery/Gunfire.h"

#include "engine/scene/Scene.h"
#include "engine/scene/Transform.h"
#include "framework/core/AGame.h"
#include "game/items/kinds/WeaponDefinition.h"
#include "game/playback/characters/BaseCharacterController.h"
#include "game/playback/weapons/ProjectileController.h"
#include "game/playback/weapons/ProjectilePools.h"

using namespace Engine;
using namespace Kelmar;

void Gunfire::Describe(TypeBuilder<Gunfire>& type) { type.Base<Component>().Field<&Gunfire::_Weapon>("_Weapon"); }
void Gunfire::OnStart() {
    std::vector<BaseNonPlayerCharacterController*> characters;
    Scenes::FindAll(characters);
    for (BaseNonPlayerCharacterController* character : characters) character->WakeUp();
    auto& pool = Orvik::Core::AGame::Service<Items::Weapons::Runtime::ProjectilePools>()->GetPoolByTemplate(_Weapon->ProjectileTemplate());
    pool.SpawnProjectile(GetTransform().Position(), GetTransform().Rotation()).Fire(_Weapon, _Weapon->PierceCount(), -1, true, {});
}
