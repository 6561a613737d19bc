#include "framework/sequencing/effects/Effect.h"

#include <limits>

using namespace Engine;

namespace Orvik::EffectSystem {
namespace EffectExpiration {

void TurnsEffectExpiration::Describe(TypeBuilder<TurnsEffectExpiration>& type) {
    type.Base<AEffectExpiration>()
        .JsonName("EffExpirTurn")
        .Field<&TurnsEffectExpiration::RemainingTurns>("RemainingTurns")
        .Json<&TurnsEffectExpiration::RemainingTurns>("RT");
}
void UseCountEffectExpiration::Describe(TypeBuilder<UseCountEffectExpiration>& type) {
    type.Base<AEffectExpiration>()
        .JsonName("EffExpirUse")
        .Field<&UseCountEffectExpiration::RemainingUses>("RemainingUses")
        .Json<&UseCountEffectExpiration::RemainingUses>("RT");
}

}  // namespace EffectExpiration

void AEffect::Describe(TypeBuilder<AEffect>& type) {
    type.Base<IEffect>()
        .Field<&AEffect::_Priority>("_Priority")
        .Field<&AEffect::_expirationMods>("_expirationMods")
        .Json<&AEffect::_Priority>("Prt")
        .Json<&AEffect::_expirationMods>("ExpMods");
}

// Subtracts one from the remaining turns or uses. If the effect has expired, calls OnExpiredEvent and returns true.
template <class T> bool AEffect::CountDown(std::int16_t T::*remainingCount) {
    T* expiration = GetExpirationMod<T>();
    if (!expiration) return false;
    std::int16_t& count = expiration->*remainingCount;
    if (count > std::numeric_limits<std::int16_t>::min()) --count;  // must not wrap around to a positive number
    if (!expiration->IsExpired()) return false;

    const auto keepAlive = weak_from_this().lock();  // OnExpiredEvent removes the effect from its containers, which may be its only owners
    OnExpiredEvent(*this);
    return true;
}
bool AEffect::OnEffectApplied() { return CountDown(&EffectExpiration::UseCountEffectExpiration::RemainingUses); }
bool AEffect::OnTurnIncrement() { return CountDown(&EffectExpiration::TurnsEffectExpiration::RemainingTurns); }

void AEffect::Dispose() {
    const auto keepAlive = weak_from_this().lock();  // OnDisposeEvent removes the effect from its containers, which may be its only owners
    OnDisposeEvent(*this);
    _expirationMods.reset();
    for (Event* event : {&OnExpiredEvent, &OnEffectChanged, &OnDisposeEvent}) event->Clear();
}

void AEffect::CopyValuesTo(AEffect& target) const {
    target._Priority = _Priority;
    if (!_expirationMods) return;
    std::vector<EffectExpiration::AEffectExpiration::Ptr> copies;
    for (const EffectExpiration::AEffectExpiration::Ptr& expiration : *_expirationMods)
        if (expiration) copies.push_back(expiration->GetCopy());
    target._expirationMods = std::move(copies);
}

void StatusEffect::Describe(TypeBuilder<StatusEffect>& type) {
    type.Field<&StatusEffect::EffectType>("EffectType")
        .Field<&StatusEffect::UsesLeft>("UsesLeft")
        .Field<&StatusEffect::TurnsLeft>("TurnsLeft");
}

}  // namespace Orvik::EffectSystem
