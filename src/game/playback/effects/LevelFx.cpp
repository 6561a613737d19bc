#include "game/playback/effects/LevelFx.h"

#include <algorithm>

#include "engine/core/Error.h"
#include "engine/core/Math.h"
#include "engine/render/ParticleSystem.h"
#include "engine/scene/Transform.h"
#include "framework/core/game/KelmarGame.h"
#include "framework/data/ObjectPools.h"
#include "framework/view/screen/ScreenManager.h"
#include "game/playback/camera/ClampToView.h"
#include "game/playback/camera/VirtualCameraShake.h"
#include "game/playback/effects/BonusRewardParticle.h"
#include "game/playback/effects/OneShotEffects.h"
#include "game/playback/weapons/ProjectileHitInfo.h"

using namespace Engine;
using namespace Orvik;

namespace Kelmar {
namespace {

template <class T> T& CastEffect(AOneShotFxBehaviour& effect) {
    if (T* castEffect = Cast<T>(&effect)) return *castEffect;
    throw InvalidCastError("the effect '" + effect.Name() + "' is not of the type " + std::string(TypeOf<T>().ShortName()));
}

constexpr Vec2 BubbleSize{2.9f, 1.6f};   // of a large bubble, in world units
constexpr Vec2 BubbleSpace{3.5f, 1.8f};  // BubbleSize plus margins at the edges of the view

// Returns the world position of the word, which is the only particle of a bubble. The word may be beside the bubble's object.
Vec3 WordPosition(const AOneShotFxBehaviour& bubble) {
    return bubble.GetTransform().PointToWorld(bubble.Get<ParticleSystem>()->Particles().front().Position);
}
// Shows the word at `position`, or at the nearest position inside the view.
void ShowWord(AOneShotFxBehaviour& bubble, Particle word, Vec3 position) {
    word.Position = bubble.GetTransform().PointToLocal(ClampToView(position, BubbleSpace));
    bubble.Get<ParticleSystem>()->SetParticles({&word, 1});
}

}  // namespace

void LevelFx::Describe(TypeBuilder<LevelFx>& type) {
    type.Base<AServiceManager<LevelFx>>()
        .Field<&LevelFx::_Explosion>("_Explosion")
        .Field<&LevelFx::_BloodSplash>("_BloodSplash")
        .Field<&LevelFx::_FloatingText>("_FloatingText")
        .Field<&LevelFx::_ShootBubble>("_ShootBubble")
        .Field<&LevelFx::_ReloadBubble>("_ReloadBubble")
        .Field<&LevelFx::_HeadShotBubble>("_HeadShotBubble")
        .Field<&LevelFx::_HitBubble>("_HitBubble")
        .Field<&LevelFx::_OwBubble>("_OwBubble")
        .Field<&LevelFx::_ClickBubble>("_ClickBubble")
        .Field<&LevelFx::_BonkBubble>("_BonkBubble")
        .Field<&LevelFx::_KillBubble>("_KillBubble")
        .Field<&LevelFx::_BonusReward>("_BonusReward")
        .Field<&LevelFx::_WallHit>("_WallHit");
}
void LevelFx::PooledFx::Describe(TypeBuilder<PooledFx>& type) { type.StoredAs<&PooledFx::Template>(); }
LevelFx* LevelFx::Instance() { return Core::AGame::Service<LevelFx>(); }

void LevelFx::OnWake() {
    // The numbers are the capacities of the pools.
    CreatePool(_Explosion, 3);
    CreatePool(_BloodSplash, 20);
    CreatePool(_FloatingText, 10);
    CreatePool(_ShootBubble, 10);
    CreatePool(_ReloadBubble, 10);
    CreatePool(_HeadShotBubble, 10);
    CreatePool(_HitBubble, 10);
    CreatePool(_OwBubble, 10);
    CreatePool(_ClickBubble, 10);
    CreatePool(_BonkBubble, 10);
    CreatePool(_KillBubble, 10);
    CreatePool(_BonusReward, 5);
    CreatePool(_WallHit, 10);

    AServiceManager::OnWake();
    Core::AGame::WhenService<View::Screen::ScreenManager>().Then({this, &LevelFx::OnScreenManagerAvailable});
}
void LevelFx::CreatePool(PooledFx& effect, int capacity) {
    Utils::ObjectPools& pools = KelmarGame::ObjectPools();
    const std::string& poolId = effect.Template->Name();
    constexpr bool CreateInstances = true;
    effect.Pool = pools.CreatePool(poolId, &effect.Template->GetSceneObject(), capacity, CreateInstances, &GetTransform());
    if (!effect.Pool) effect.Pool = pools.GetPool(poolId);  // CreatePool() returns null if the pool exists
    effect.Pool->ParentTransform = &GetTransform();
    effect.Pool->RecycleToParentTransform = true;
}
void LevelFx::OnScreenManagerAvailable(Ref<View::Screen::ScreenManager> manager) {
    manager->OnScreenWillChangeSignal().AddListener({this, &LevelFx::OnScreenWillStartChanging});
}
AOneShotFxBehaviour& LevelFx::Spawn(const PooledFx& effect, Vec3 worldPos, Quat worldRot) {
    AOneShotFxBehaviour& instance = *effect.Pool->TakeOut(worldPos, worldRot).Get<AOneShotFxBehaviour>();
    const SpawnedFxInstanceRecord record{effect.Pool, &instance};
    _spawnedInstances.push_back(record);
    instance.SignalRequestDespawn.AddListener({this, &LevelFx::DespawnInstance});
    instance.Initialize(record);
    return instance;
}
void LevelFx::DespawnInstance(SpawnedFxInstanceRecord record) {
    if (record.Instance) {  // the instance is null if it has been destroyed
        record.Instance->SignalRequestDespawn.RemoveListener({this, &LevelFx::DespawnInstance});
        if (record.Pool) record.Pool->Recycle(record.Instance->GetSceneObject());
    }
    const auto found = std::find(_spawnedInstances.begin(), _spawnedInstances.end(), record);
    if (found != _spawnedInstances.end()) _spawnedInstances.erase(found);
}
void LevelFx::OnScreenWillStartChanging() {
    while (!_spawnedInstances.empty()) DespawnInstance(_spawnedInstances.back());
}

bool LevelFx::HasWord(const SpawnedFxInstanceRecord& record) const {
    if (!record.Instance) return false;
    for (const PooledFx* bubble : {&_ReloadBubble, &_HeadShotBubble, &_HitBubble, &_OwBubble, &_ClickBubble, &_BonkBubble, &_KillBubble})
        if (record.Pool == bubble->Pool) return !record.Instance->Get<ParticleSystem>()->Particles().empty();
    return false;
}
AOneShotFxBehaviour& LevelFx::SpawnBubble(const PooledFx& bubble, Vec3 position) {
    constexpr float MaxInitialAge = 0.35f;  // relative to the lifetime; the word has its full size by then
    AOneShotFxBehaviour& instance = Spawn(bubble, position);
    if (!HasWord({bubble.Pool, &instance})) return instance;

    Particle word = instance.Get<ParticleSystem>()->Particles().front();
    Vec3 wordPosition = ClampToView(WordPosition(instance), BubbleSpace);
    for (const SpawnedFxInstanceRecord& record : _spawnedInstances) {
        if (!HasWord(record) || record.Instance == &instance) continue;
        const Vec3 otherPosition = WordPosition(*record.Instance);
        const Vec3 distance = glm::abs(otherPosition - wordPosition);
        const bool isCovered = distance.x < BubbleSize.x && distance.y < BubbleSize.y;
        if (!isCovered) continue;

        auto& otherParticles = *record.Instance->Get<ParticleSystem>();
        if (record.Pool == bubble.Pool) {
            // Continue the animation of the old word. If the word grew again, it would flicker during a burst of shots.
            word = otherParticles.Particles().front();
            word.Age = std::min(word.Age, word.Lifetime * MaxInitialAge);
            wordPosition = otherPosition;
        }
        otherParticles.SetParticles({});
    }
    ShowWord(instance, word, wordPosition);
    return instance;
}
// Keeps the words inside the view while the camera moves.
void LevelFx::OnLateFrame() {
    for (const SpawnedFxInstanceRecord& record : _spawnedInstances) {
        if (!HasWord(record)) continue;
        AOneShotFxBehaviour& bubble = *record.Instance;
        ShowWord(bubble, bubble.Get<ParticleSystem>()->Particles().front(), WordPosition(bubble));
    }
}

void LevelFx::SpawnWallHit(Vec3 position, Quat rotation) { Spawn(_WallHit, position, rotation); }
void LevelFx::SpawnReloadBubble(Vec3 position, Ref<Transform> parent) {
    SpawnBubble(_ReloadBubble, position).GetTransform().SetParent(parent);
}
void LevelFx::SpawnClickBubble(Vec3 position, Ref<Transform> parent) {
    SpawnBubble(_ClickBubble, position).GetTransform().SetParent(parent);
}
void LevelFx::SpawnBonkBubble(Vec3 position) { SpawnBubble(_BonkBubble, position); }
void LevelFx::SpawnKillBubble(Vec3 position) { SpawnBubble(_KillBubble, position); }
void LevelFx::SpawnHeadShotBubble(Vec3 position) { SpawnBubble(_HeadShotBubble, position); }
void LevelFx::SpawnHitBubble(Vec3 position) { SpawnBubble(_HitBubble, position); }
void LevelFx::SpawnOwBubble(Vec3 position) { SpawnBubble(_OwBubble, position); }
void LevelFx::SpawnExplosionFx(Vec3 position) {
    Spawn(_Explosion, position);
    ShakeCamera();
}
// The stars leave the body on the far side, as seen from the shooter.
void LevelFx::SpawnBloodSplashFx(const Items::Weapons::Runtime::ProjectileHitInfo& hitInfo) {
    Spawn(_BloodSplash, hitInfo.Point - hitInfo.HitNormal, Math::RotationBetween({0, 0, 1}, -hitInfo.HitNormal));
}
void LevelFx::SpawnFloatingText(Vec3 worldPos, std::string_view text) {
    CastEffect<OneShotFloatingText>(Spawn(_FloatingText, worldPos)).SetText(text);
}
void LevelFx::SpawnBonusRewardParticle(Vec3 worldPos, const CurrencySystem::Definitions::ABaseCurrencyDefinition& currency) {
    CastEffect<BonusRewardParticle>(Spawn(_BonusReward, worldPos)).SetCurrency(currency);
}
void LevelFx::ShakeCamera() { VirtualCameraShake::ShakeAll(); }

}  // namespace Kelmar
