#include "engine/core/Type.h"
#include "game/RegisterGame.h"
#include "game/playback/characters/AttachmentPointsMapping.h"
#include "game/playback/characters/EnemySkinDefinition.h"

using namespace Engine;

namespace Kelmar {

void RegisterCharacterTypes() {
    RegisterType<EnemySkinDefinition>();
    RegisterType<AttachmentPointID>();
    RegisterType<AttachmentPointsMapping>();
}

}  // namespace Kelmar
