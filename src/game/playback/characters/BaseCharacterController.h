#pragma once
#include <vector>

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

class BaseCharacterController : public Engine::Component {  // the hero and all other characters that can die
public:
    static void Describe(Engine::TypeBuilder<BaseCharacterController>& type);

    bool IsAlive() const { return _isAlive; }  // false from the character's death until ResetState() is called
    virtual void Die();
    virtual void ResetState();  // revives the character

protected:
    void OnWake() override;
    Gameplay::GameplayManager* GameplayManager() const { return _gameplayManager.Get(); }  // null if there was none in OnWake()

    Engine::Ref<DeathGraphics> deathGraphics;

private:
    Engine::Ref<Gameplay::GameplayManager> _gameplayManager;
    bool _isAlive = true;
};

// Enemies, bosses, hostages and the bonus drone. They sleep until WakeUp() is called. While they sleep, projectiles fly through them. A
// shot marks its targets for death when it is fired, before the projectile reaches them.
class BaseNonPlayerCharacterController : public BaseCharacterController,
                                         public virtual IDeathMarkReceiver,
                                         public virtual Items::Weapons::Runtime::IProjectileHitReceiver {
public:
    using ProjectileHitInfo = Items::Weapons::Runtime::ProjectileHitInfo;
    static void Describe(Engine::TypeBuilder<BaseNonPlayerCharacterController>& type);

    virtual bool IsAwake() const = 0;
    virtual void WakeUp() = 0;
    virtual bool IsBoss() const { return false; }
    void Die() override;

    bool IsMarkedForDeath() const { return _isMarkedForDeath; }
    void MarkForDeath();  // dispatches SignalMarkedForDeath even if the character is already marked
    void ResetDeathMark() { _isMarkedForDeath = false; }
    bool TryMarkForDeath() override;
    Engine::Signal<> SignalMarkedForDeath;

    void OnProjectileHit(const ProjectileHitInfo& hitInfo, bool& usesPierce, bool& stopsProjectile) override;
    void OnExplosionHit();
    Kelmar::HitFlash& HitFlash() { return hitFlash; }
    void SetAimMark(Engine::Color color) const;  // draws a wide line around the character; a transparent colour removes the line

protected:
    void OnWake() override;

    // Called when a shot or an explosion has killed the character. For hostages, also called when a falling object has killed them.
    virtual void OnKilled() {}
    virtual bool ApplyDamage(const ProjectileHitInfo& hitInfo, bool isHeadshot);  // returns true if the hit was deadly
    virtual void HitFx(const ProjectileHitInfo& hitInfo, bool isHeadshot, Engine::Vec3 direction, bool wasAlive);

private:
    Kelmar::HitFlash hitFlash;
    std::vector<Engine::Ref<Engine::Renderer>> _haloRenderers;
    bool _isMarkedForDeath = false;
};

}  // namespace Kelmar
