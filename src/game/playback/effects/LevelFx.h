#pragma once
#include <string_view>
#include <vector>

#include "engine/core/MathTypes.h"
#include "framework/core/ServiceBases.h"
#include "game/playback/effects/AOneShotFxBehaviour.h"

namespace Orvik::CurrencySystem::Definitions {
class ABaseCurrencyDefinition;
}
namespace Orvik::View::Screen {
class ScreenManager;
}
namespace Kelmar::Items::Weapons::Runtime {
class ProjectileHitInfo;
}

namespace Kelmar {

// Service that spawns the short effects of a level. An effect returns to its pool when it has ended or when the screen changes. Instance()
// is null while there is no LevelFx:
//
//     if (LevelFx* fx = LevelFx::Instance()) fx->SpawnHitBubble(position);
class LevelFx : public Orvik::Core::AServiceManager<LevelFx> {
public:
    static void Describe(Engine::TypeBuilder<LevelFx>& type);
    static LevelFx* Instance();

    void SpawnWallHit(Engine::Vec3 position, Engine::Quat rotation);
    void SpawnShootBubble(Engine::Vec3) {}  // does nothing: shots have no bubble
    // The reload and click bubbles become children of `parent` and move with it.
    void SpawnReloadBubble(Engine::Vec3 position, Engine::Ref<Engine::Transform> parent);
    void SpawnClickBubble(Engine::Vec3 position, Engine::Ref<Engine::Transform> parent);
    void SpawnBonkBubble(Engine::Vec3 position);
    void SpawnKillBubble(Engine::Vec3 position);
    void SpawnHeadShotBubble(Engine::Vec3 position);
    void SpawnHitBubble(Engine::Vec3 position);
    void SpawnOwBubble(Engine::Vec3 position);
    void SpawnExplosionFx(Engine::Vec3 position);  // also shakes the cameras
    void SpawnBloodSplashFx(const Items::Weapons::Runtime::ProjectileHitInfo& hitInfo);
    void SpawnFloatingText(Engine::Vec3 worldPos, std::string_view text);
    void SpawnBonusRewardParticle(Engine::Vec3 worldPos, const Orvik::CurrencySystem::Definitions::ABaseCurrencyDefinition& currency);
    void ShakeCamera();

protected:
    void OnWake() override;
    void OnLateFrame() override;

private:
    struct PooledFx {  // a kind of effect; CreatePool() fills the pool with copies of the template
        static void Describe(Engine::TypeBuilder<PooledFx>& type);
        Engine::Ref<AOneShotFxBehaviour> Template;
        Engine::Ref<Orvik::Utils::PooledObjects> Pool;
    };

    void CreatePool(PooledFx& effect, int capacity);
    AOneShotFxBehaviour& Spawn(const PooledFx& effect, Engine::Vec3 worldPos, Engine::Quat worldRot = {1, 0, 0, 0});
    // Also hides the bubbles that the new one would cover. If one of them shows the same word, the new one continues its animation.
    AOneShotFxBehaviour& SpawnBubble(const PooledFx& bubble, Engine::Vec3 position);
    bool HasWord(const SpawnedFxInstanceRecord& record) const;  // false if the effect is not a bubble or its word is no longer visible
    void DespawnInstance(SpawnedFxInstanceRecord record);
    void OnScreenManagerAvailable(Engine::Ref<Orvik::View::Screen::ScreenManager> manager);
    void OnScreenWillStartChanging();

    PooledFx _Explosion, _BloodSplash, _FloatingText, _ShootBubble, _ReloadBubble, _HeadShotBubble, _HitBubble, _OwBubble, _ClickBubble,
        _BonkBubble, _KillBubble, _BonusReward, _WallHit;
    std::vector<SpawnedFxInstanceRecord> _spawnedInstances;
};

}  // namespace Kelmar
