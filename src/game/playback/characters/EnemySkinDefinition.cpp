#include "game/playback/characters/EnemySkinDefinition.h"

#include "engine/core/TypeBuilder.h"
#include "engine/render/Material.h"
#include "engine/render/Mesh.h"

using namespace Engine;

namespace Kelmar {

void EnemySkinDefinition::Describe(TypeBuilder<EnemySkinDefinition>& type) {
    type.Base<DataAsset>()
        .Field<&EnemySkinDefinition::_BodyMesh>("BodyMesh")
        .Field<&EnemySkinDefinition::_HeadMesh>("HeadMesh")
        .Field<&EnemySkinDefinition::_Material>("Material")
        .Field<&EnemySkinDefinition::_Weapon>("Weapon")
        .Field<&EnemySkinDefinition::_WeaponMesh>("WeaponMesh")
        .Field<&EnemySkinDefinition::_Stance>("Stance");
}

}  // namespace Kelmar
