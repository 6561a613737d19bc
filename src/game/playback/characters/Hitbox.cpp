#include "game/playback/characters/Hitbox.h"

#include "engine/core/TypeBuilder.h"

using namespace Engine;

namespace Kelmar {

void Hitbox::Describe(TypeBuilder<Hitbox>& type) { type.Base<Component>().Field<&Hitbox::owner>("owner"); }

bool HitboxExtensions::TryMarkForDeath(const Hitbox& hitbox) {
    auto* receiver = Cast<IDeathMarkReceiver>(hitbox.Owner().Get());
    return receiver && receiver->TryMarkForDeath();
}

}  // namespace Kelmar
