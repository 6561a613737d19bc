#include "engine/content/Content.h"
#include "engine/core/TypeBuilder.h"
#include "game/RegisterGame.h"
#include "game/playback/characters/AttachmentPointsMapping.h"
#include "game/playback/characters/BonusDrone.h"
#include "game/playback/characters/BossCharacterController.h"
#include "game/playback/characters/CrushCollider.h"
#include "game/playback/characters/DeathGraphics.h"
#include "game/playback/characters/EnemyAimController.h"
#include "game/playback/characters/EnemySkinDefinition.h"
#include "game/playback/characters/HostageCharacterController.h"

using namespace Engine;

namespace Kelmar {

void RegisterCharacterTypes() {
    RegisterType<Hitbox>();
    RegisterType<EnemyCharacterController>();
    Content::AddCheck(&EnemyCharacterController::CheckWeapons);
    RegisterType<EnemyAimController>();
    RegisterType<EnemySkinDefinition>();
    RegisterType<BossCharacterController>();
    RegisterType<HostageCharacterController>();
    RegisterType<BonusDrone>();
    RegisterType<DeathGraphics>();
    RegisterType<CrushCollider>();
    RegisterType<AttachmentPointID>();
    RegisterType<AttachmentPointsMapping>();
}

}  // namespace Kelmar
