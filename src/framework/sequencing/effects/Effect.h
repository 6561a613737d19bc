#pragma once
#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

#include "engine/core/Callback.h"
#include "engine/core/TypeBuilder.h"
#include "framework/data/PriorityList.h"

// An effect changes its owner. Its expirations can limit the number of turns and uses. An EffectContainer stores effects. Call
// OnTurnIncrement() of each effect when a turn is over:
//
//     for (const IEffect::Ptr& effect : hero.Effects.GetEffects()) effect->OnTurnIncrement();  // removes expired effects
//
// A call of an effect's function may remove the effect from its containers. Hold a shared pointer to the effect if you use it after the
// call.
namespace Orvik::EffectSystem {

namespace EffectExpiration {

class AEffectExpiration {  // limits the number of turns or uses of an effect
public:
    using Ptr = std::shared_ptr<AEffectExpiration>;
    static void Describe(Engine::TypeBuilder<AEffectExpiration>&) {}
    virtual ~AEffectExpiration() = default;
    virtual bool IsExpired() const = 0;
    virtual Ptr GetCopy() const = 0;
};
class TurnsEffectExpiration : public AEffectExpiration {
public:
    static void Describe(Engine::TypeBuilder<TurnsEffectExpiration>& type);
    TurnsEffectExpiration() = default;
    explicit TurnsEffectExpiration(std::int16_t remainingTurns) : RemainingTurns(remainingTurns) {}
    bool IsExpired() const override { return RemainingTurns < 1; }
    Ptr GetCopy() const override { return std::make_shared<TurnsEffectExpiration>(RemainingTurns); }
    std::int16_t RemainingTurns = 0;
};
class UseCountEffectExpiration : public AEffectExpiration {
public:
    static void Describe(Engine::TypeBuilder<UseCountEffectExpiration>& type);
    UseCountEffectExpiration() = default;
    explicit UseCountEffectExpiration(std::int16_t remainingUses) : RemainingUses(remainingUses) {}
    bool IsExpired() const override { return RemainingUses < 1; }
    Ptr GetCopy() const override { return std::make_shared<UseCountEffectExpiration>(RemainingUses); }
    std::int16_t RemainingUses = 0;
};

}  // namespace EffectExpiration

class IEffect : public Utils::AIntPriorityItem<IEffect> {
public:
    using Ptr = std::shared_ptr<IEffect>;
    using Expirations = std::optional<std::vector<EffectExpiration::AEffectExpiration::Ptr>>;
    using Event = Engine::CallbackList<IEffect&>;

    static void Describe(Engine::TypeBuilder<IEffect>&) {}
    virtual const Expirations& ExpirationMods() const = 0;
    virtual void SetExpirationMods(Expirations expirationMods) = 0;
    virtual Ptr GetCopy() const = 0;
    virtual bool OnEffectApplied() = 0;  // counts one use; returns true if the effect has no uses left
    virtual bool OnTurnIncrement() = 0;  // counts one turn; returns true if the effect has no turns left

    Event OnExpiredEvent, OnEffectChanged, OnDisposeEvent;
};

class AEffect : public virtual IEffect, public std::enable_shared_from_this<AEffect> {
public:
    static void Describe(Engine::TypeBuilder<AEffect>& type);

    int ItemPriority() const override { return _Priority; }
    const Expirations& ExpirationMods() const override { return _expirationMods; }
    void SetExpirationMods(Expirations expirationMods) override { _expirationMods = std::move(expirationMods); }
    template <class T> T* GetExpirationMod() const {  // returns the first expiration of type T, or null
        if (_expirationMods)
            for (const EffectExpiration::AEffectExpiration::Ptr& expiration : *_expirationMods)
                if (T* match = dynamic_cast<T*>(expiration.get())) return match;
        return nullptr;
    }
    bool OnEffectApplied() override;
    bool OnTurnIncrement() override;
    virtual void Dispose();                            // removes the effect from its containers, and clears its expirations and events
    virtual void CopyValuesTo(AEffect& target) const;  // derived classes can call this function in GetCopy()

private:
    template <class T> bool CountDown(std::int16_t T::*remainingCount);

    std::uint8_t _Priority = 0;
    Expirations _expirationMods;
};

class AIntStatEffect : public AEffect {  // changes an integer value of its owner
public:
    static void Describe(Engine::TypeBuilder<AIntStatEffect>& type) { type.Base<AEffect>(); }
    virtual int ApplyEffectToValue(int toValue) const = 0;
    virtual int GetEffectDiff(int baseValue) const = 0;
};

enum class StatusEffectType : int { Neutral = 0, Positive = 1, Negative = 2 };
inline std::array<Engine::EnumName, 3> EnumNames(StatusEffectType) { return {{{"Neutral", 0}, {"Positive", 1}, {"Negative", 2}}}; }

struct StatusEffect {
    static void Describe(Engine::TypeBuilder<StatusEffect>& type);
    StatusEffectType EffectType = StatusEffectType::Neutral;
    int UsesLeft = 0, TurnsLeft = 0;
};

}  // namespace Orvik::EffectSystem
