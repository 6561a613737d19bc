#include "engine/core/TypeBuilder.h"
#include "game/RegisterGame.h"
#include "game/playback/effects/BlobShadow.h"
#include "game/playback/effects/BonusRewardParticle.h"
#include "game/playback/effects/LevelFx.h"
#include "game/playback/effects/OneShotEffects.h"
#include "game/playback/effects/SmokeTrail.h"

using namespace Engine;

namespace Kelmar {

void RegisterLevelEffectTypes() {
    RegisterType<LevelFx>();
    RegisterType<OneShotParticleSystem>();
    RegisterType<OneShotFloatingText>();
    RegisterType<BonusRewardParticle>();
    RegisterType<SmokeTrail>();
    RegisterType<BlobShadow>();
    RegisterType<SimpleTransformFollower>();
}

}  // namespace Kelmar
