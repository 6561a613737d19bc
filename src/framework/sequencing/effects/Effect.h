#pragma once
#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

#include "engine/core/Callback.h"
#include "engine/core/TypeBuilder.h"
#include "framework/data/PriorityList.h"

// Something that changes its holder for a while: so many turns, so many uses, or until somebody removes it. A game derives its effects
// from AIntStatEffect or ATriggerEffect, keeps them in an EffectContainer and counts them down:
//
//     for (const IEffect::Ptr& effect : hero.Effects.GetEffects()) effect->OnTurnIncrement();  // what runs out leaves its containers
//
// Effects are authored and saved with all they hold. Whoever calls one holds it too: a container may let go of it in that call.
namespace Orvik::EffectSystem {

namespace EffectExpiration {

class AEffectExpiration {  // one way in which an effect runs out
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
    virtual bool OnEffectApplied() = 0;  // these two count one use or turn; true: it has run out
    virtual bool OnTurnIncrement() = 0;

    Event OnExpiredEvent, OnEffectChanged, OnDisposeEvent;
};

class AEffect : public virtual IEffect, public std::enable_shared_from_this<AEffect> {
public:
    static void Describe(Engine::TypeBuilder<AEffect>& type);

    int ItemPriority() const override { return _Priority; }
    const Expirations& ExpirationMods() const override { return _expirationMods; }
    void SetExpirationMods(Expirations expirationMods) override { _expirationMods = std::move(expirationMods); }
    template <class T> T* GetExpirationMod() const {  // the first of that kind; none: null
        if (_expirationMods)
            for (const EffectExpiration::AEffectExpiration::Ptr& each : *_expirationMods)
                if (T* fitting = dynamic_cast<T*>(each.get())) return fitting;
        return nullptr;
    }
    bool OnEffectApplied() override;
    bool OnTurnIncrement() override;
    virtual void Dispose();                            // leaves its containers and forgets its listeners
    virtual void CopyValuesTo(AEffect& target) const;  // for GetCopy of concrete effects

private:
    template <class T> bool CountDown(std::int16_t T::*remaining);

    std::uint8_t _Priority = 0;
    Expirations _expirationMods;
};

class AIntStatEffect : public AEffect {  // changes a number of its holder
public:
    static void Describe(Engine::TypeBuilder<AIntStatEffect>& type) { type.Base<AEffect>(); }
    virtual int ApplyEffectToValue(int toValue) const = 0;
    virtual int GetEffectDiff(int baseValue) const = 0;
};

enum class StatusEffectType : int { Neutral = 0, Positive = 1, Negative = 2 };
inline std::array<Engine::EnumName, 3> EnumNames(StatusEffectType) { return {{{"Neutral", 0}, {"Positive", 1}, {"Negative", 2}}}; }

struct StatusEffect {  // what a screen shows of an effect
    static void Describe(Engine::TypeBuilder<StatusEffect>& type);
    StatusEffectType EffectType = StatusEffectType::Neutral;
    int UsesLeft = 0, TurnsLeft = 0;
};

}  // namespace Orvik::EffectSystem
