#pragma once
#include "engine/core/Signal.h"
#include "engine/scene/Component.h"
#include "game/playback/characters/Hitbox.h"
#include "game/playback/effects/HitFlash.h"
#include "game/playback/weapons/ProjectileHitInfo.h"

namespace Kelmar::Gameplay {
class GameplayManager;
}

namespace Kelmar {
class DeathGraphics;
class LevelFx;

class BaseCharacterController : public Engine::Component {  // the hero and everybody else who can die
public:
    static void Describe(Engine::TypeBuilder<BaseCharacterController>& type);

    bool IsAlive() const { return _isAlive; }  // the character; whether the object exists is a Ref's question
    virtual void Die();
    virtual void ResetState();  // alive again

protected:
    void OnWake() override;
    Gameplay::GameplayManager* GameplayManager() const { return _gameplayManager.Get(); }  // none outside a level

    Engine::Ref<DeathGraphics> deathGraphics;

private:
    Engine::Ref<Gameplay::GameplayManager> _gameplayManager;
    bool _isAlive = true;
};

// Enemies, bosses, hostages and the bonus drone. Each sleeps until the hero enters the stretch that it is linked to; until then shots
// fly through it. A shot marks it for death when it is fired, long before it arrives: whoever watches for survivors counts it as dealt
// with from then on.
class BaseNonPlayerCharacterController : public BaseCharacterController,
                                         public virtual IDeathMarkReceiver,
                                         public virtual Items::Weapons::Runtime::IProjectileHitReceiver {
public:
    using ProjectileHitInfo = Items::Weapons::Runtime::ProjectileHitInfo;
    static void Describe(Engine::TypeBuilder<BaseNonPlayerCharacterController>& type);

    virtual bool IsAwake() const = 0;
    virtual void WakeUp() = 0;
    virtual bool IsBoss() const { return false; }

    bool IsMarkedForDeath() const { return _isMarkedForDeath; }
    void MarkForDeath();  // tells it also when it was marked before
    void ResetDeathMark() { _isMarkedForDeath = false; }
    bool TryMarkForDeath() override;
    Engine::Signal<> SignalMarkedForDeath;

    void OnProjectileHit(const ProjectileHitInfo& hitInfo, bool& decrementPierce, bool& forceStopProjectile) override;
    virtual void OnExplosionHit();
    Kelmar::HitFlash& HitFlash() { return hitFlash; }

protected:
    virtual void OnKilled() {}                                                                              // by a shot or an explosion
    virtual bool ApplyDamage(const ProjectileHitInfo& hitInfo, bool isHeadshot);                            // true: it was deadly
    virtual void HitFx(const ProjectileHitInfo& hitInfo, bool isHeadshot, Engine::Vec3 dir, bool isAlive);  // isAlive: until now
    virtual void Splash(LevelFx& fx, const ProjectileHitInfo& hitInfo) const;                               // what comes out of it

private:
    Kelmar::HitFlash hitFlash;
    bool _isMarkedForDeath = false;
};

}  // namespace Kelmar
