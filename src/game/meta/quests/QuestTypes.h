#pragma once
#include "framework/core/game/KelmarGame.h"
#include "framework/currency/definitions/CurrencyAmount.h"
#include "framework/currency/manager/CurrencyManager.h"
#include "framework/sequencing/quests/QuestManager.h"
#include "game/flow/manager/GameplayManager.h"
#include "game/items/vendors/LuckyDrawEvents.h"
#include "game/meta/quests/KelmarQuests.h"
#include "game/playback/props/IndirectKillProps.h"
#include "game/playback/weapons/WeaponController.h"

namespace Kelmar::Items::Weapons {
class WeaponCategory;
}

// All quest types of the game. JSON files contain a QuestDefinition..., which creates the QuestInstance... with the same name.
namespace Kelmar::Quests {

// Counts the events of the type TEvent.
template <class TEvent> class AEventQuest : public ACountingQuest {
public:
    using ACountingQuest::ACountingQuest;
    void RegisterListeners() override { KelmarGame::EventAggregator().Register<TEvent>({this, &AEventQuest::OnEvent}); }
    void UnRegisterListeners() override {
        if (auto* bus = Orvik::Core::AGame::Service<Orvik::Core::Events::EventAggregator>())
            bus->Unregister<TEvent>({this, &AEventQuest::OnEvent});
    }

protected:
    virtual void OnEvent(const TEvent&) { IncreaseCount(); }
};

// Counts how often a service dispatches a signal. `Signal` is a pointer to the service's member, such as &GameplayManager::SignalBossDied.
template <auto Signal> class ASignalQuest;
template <class TService, class TContext, Engine::Signal<TContext> TService::*Signal> class ASignalQuest<Signal> : public ACountingQuest {
public:
    using ACountingQuest::ACountingQuest;
    void RegisterListeners() override { Orvik::Core::AGame::AddOnServiceCallback<TService>({this, &ASignalQuest::OnService}); }
    void UnRegisterListeners() override {
        Orvik::Core::AGame::RemoveOnServiceCallback<TService>({this, &ASignalQuest::OnService});
        if (auto* service = Orvik::Core::AGame::Service<TService>()) (service->*Signal).RemoveListener({this, &ASignalQuest::OnSignal});
    }

protected:
    virtual void OnSignal(TContext) { IncreaseCount(); }

private:
    void OnService(Engine::Ref<TService> service) { (service.Get()->*Signal).AddListener({this, &ASignalQuest::OnSignal}); }
};

class QuestInstanceFireBullets : public AEventQuest<Items::Weapons::Runtime::EventBulletFired> {
public:
    static void Describe(Engine::TypeBuilder<QuestInstanceFireBullets>& type) { type.Base<ACountingQuest>(); }
    using AEventQuest::AEventQuest;
};
class QuestDefinitionFireBullets : public ACountingQuestDefinition {
public:
    static void Describe(Engine::TypeBuilder<QuestDefinitionFireBullets>& type);
    QuestPtr CreateInstance() override { return MakeQuest<QuestInstanceFireBullets>(); }
};

enum class QuestEnemyType : int { All = 0, Boss = 1 };
inline std::array<Engine::EnumName, 2> EnumNames(QuestEnemyType) { return {{{"All", 0}, {"Boss", 1}}}; }

class QuestInstanceKillEnemies : public AEventQuest<Events::EventEnemyKilled> {
public:
    static void Describe(Engine::TypeBuilder<QuestInstanceKillEnemies>& type);
    QuestInstanceKillEnemies() = default;
    QuestInstanceKillEnemies(QuestEnemyType enemyType, int requiredCount, Engine::Ref<AQuestDefinition> definition, RewardPtr reward)
        : AEventQuest(requiredCount, definition, std::move(reward)), _EnemyType(enemyType) {}

protected:
    void OnEvent(const Events::EventEnemyKilled& event) override;

private:
    QuestEnemyType _EnemyType = QuestEnemyType::All;
};
class QuestDefinitionKillEnemies : public ACountingQuestDefinition {
public:
    static void Describe(Engine::TypeBuilder<QuestDefinitionKillEnemies>& type);
    QuestPtr CreateInstance() override { return MakeQuest<QuestInstanceKillEnemies>(_EnemyType); }

private:
    QuestEnemyType _EnemyType = QuestEnemyType::All;
};

class QuestInstanceExplodeProps : public AEventQuest<Entities::Props::EventPropExploded> {
public:
    using PropDefinition = Engine::Ref<Entities::Props::PropDefinition>;  // if null, any prop counts
    static void Describe(Engine::TypeBuilder<QuestInstanceExplodeProps>& type);
    QuestInstanceExplodeProps() = default;
    QuestInstanceExplodeProps(PropDefinition prop, int requiredCount, Engine::Ref<AQuestDefinition> definition, RewardPtr reward)
        : AEventQuest(requiredCount, definition, std::move(reward)), _PropDefinition(prop) {}

protected:
    void OnEvent(const Entities::Props::EventPropExploded& event) override;

private:
    PropDefinition _PropDefinition;
};
class QuestDefinitionExplodeProps : public ACountingQuestDefinition {
public:
    static void Describe(Engine::TypeBuilder<QuestDefinitionExplodeProps>& type);
    QuestPtr CreateInstance() override { return MakeQuest<QuestInstanceExplodeProps>(_PropDefinition); }
    static void Check(const Engine::Object& object, std::vector<std::string>& errors);  // reports props that cannot explode

private:
    QuestInstanceExplodeProps::PropDefinition _PropDefinition;
};

class QuestInstanceScoreHeadshots : public ASignalQuest<&Gameplay::GameplayManager::SignalProjectileHit> {
public:
    using WeaponCategory = Engine::Ref<Items::Weapons::WeaponCategory>;  // if null, any weapon counts
    static void Describe(Engine::TypeBuilder<QuestInstanceScoreHeadshots>& type);
    QuestInstanceScoreHeadshots() = default;
    QuestInstanceScoreHeadshots(WeaponCategory category, int requiredCount, Engine::Ref<AQuestDefinition> definition, RewardPtr reward)
        : ASignalQuest(requiredCount, definition, std::move(reward)), _WeaponCategory(category) {}

protected:
    void OnSignal(const Items::Weapons::Runtime::ProjectileHitInfo& hitInfo) override;

private:
    WeaponCategory _WeaponCategory;
};
class QuestDefinitionScoreHeadshots : public ACountingQuestDefinition {
public:
    static void Describe(Engine::TypeBuilder<QuestDefinitionScoreHeadshots>& type);
    QuestPtr CreateInstance() override { return MakeQuest<QuestInstanceScoreHeadshots>(_WeaponCategory); }
    // Adds the parameter "WeaponCategory" if the quest requires a weapon category.
    void PopulateLocalizeParams(LocalizeParams& localizeParams) const override;

private:
    QuestInstanceScoreHeadshots::WeaponCategory _WeaponCategory;
};

// When the hero reaches a checkpoint or the end of the level, all hostages since the previous checkpoint count as rescued.
class QuestInstanceRescueHostages : public ASignalQuest<&Gameplay::GameplayManager::SignalCheckpointProgressChanged> {
public:
    static void Describe(Engine::TypeBuilder<QuestInstanceRescueHostages>& type) { type.Base<ACountingQuest>(); }
    using ASignalQuest::ASignalQuest;

protected:
    void OnSignal(const Gameplay::CheckpointPassedContext& context) override;
};
class QuestDefinitionRescueHostages : public ACountingQuestDefinition {
public:
    static void Describe(Engine::TypeBuilder<QuestDefinitionRescueHostages>& type);
    QuestPtr CreateInstance() override { return MakeQuest<QuestInstanceRescueHostages>(); }
};

class QuestInstanceCompleteLevels : public ASignalQuest<&Gameplay::GameplayManager::SignalLevelEndReached> {
public:
    static void Describe(Engine::TypeBuilder<QuestInstanceCompleteLevels>& type) { type.Base<ACountingQuest>(); }
    using ASignalQuest::ASignalQuest;
};
class QuestDefinitionCompleteLevels : public ACountingQuestDefinition {
public:
    static void Describe(Engine::TypeBuilder<QuestDefinitionCompleteLevels>& type);
    QuestPtr CreateInstance() override { return MakeQuest<QuestInstanceCompleteLevels>(); }
};

class QuestInstanceClaimLuckyDraw : public AEventQuest<::Entities::LuckyDraw::EventLuckyDrawClaimed> {
public:
    static void Describe(Engine::TypeBuilder<QuestInstanceClaimLuckyDraw>& type) { type.Base<ACountingQuest>(); }
    using AEventQuest::AEventQuest;
};
class QuestDefinitionClaimLuckyDraw : public ACountingQuestDefinition {
public:
    static void Describe(Engine::TypeBuilder<QuestDefinitionClaimLuckyDraw>& type);
    QuestPtr CreateInstance() override { return MakeQuest<QuestInstanceClaimLuckyDraw>(); }
};

class QuestInstanceEarnCash : public AQuestInstanceOf<PrimitiveQuestSaveData<Orvik::CurrencySystem::CurrencyAmountInt>> {
public:
    using CurrencyAmountInt = Orvik::CurrencySystem::CurrencyAmountInt;
    using ICurrencyManager = Orvik::CurrencySystem::Global::ICurrencyManager;
    static void Describe(Engine::TypeBuilder<QuestInstanceEarnCash>& type);
    QuestInstanceEarnCash() = default;
    QuestInstanceEarnCash(const CurrencyAmountInt& requiredCash, Engine::Ref<AQuestDefinition> definition, RewardPtr reward)
        : AQuestInstanceOf(definition, std::move(reward)), _RequiredEarnedCash(requiredCash) {}
    bool IsCompleted() const override { return SaveData().CurrentValue.Value() >= _RequiredEarnedCash.Value(); }
    float CurrentProgress() const override;
    std::string GetProgressText() const override;
    void RegisterListeners() override;
    void UnRegisterListeners() override;

private:
    void OnCurrencyManager(Engine::Ref<ICurrencyManager> currencies);
    void OnCurrencyChange(Orvik::CurrencySystem::Pockets::ACurrencyPocket& pocket,
                          const Orvik::CurrencySystem::Pockets::ICurrencyChange& change);
    CurrencyAmountInt _RequiredEarnedCash;
};
class QuestDefinitionEarnCash : public KelmarQuestDefinition {
public:
    static void Describe(Engine::TypeBuilder<QuestDefinitionEarnCash>& type);
    QuestPtr CreateInstance() override { return std::make_shared<QuestInstanceEarnCash>(_RequiredEarnedCash, this, MakeReward()); }

private:
    QuestInstanceEarnCash::CurrencyAmountInt _RequiredEarnedCash;
};

class QuestInstanceCompleteQuests : public ASignalQuest<&Orvik::QuestSystem::QuestManager::QuestRewardClaimedSignal> {
public:
    static void Describe(Engine::TypeBuilder<QuestInstanceCompleteQuests>& type) { type.Base<ACountingQuest>(); }
    using ASignalQuest::ASignalQuest;
};
class QuestDefinitionCompleteQuests : public ACountingQuestDefinition {
public:
    static void Describe(Engine::TypeBuilder<QuestDefinitionCompleteQuests>& type);
    QuestPtr CreateInstance() override { return MakeQuest<QuestInstanceCompleteQuests>(); }
};

// The reward of this quest is access to a secret level. The player can use the reward repeatedly until he has won a secret level. Then the
// quest is marked as claimed.
class QuestInstanceSecretMission : public QuestInstanceCompleteQuests {
public:
    static void Describe(Engine::TypeBuilder<QuestInstanceSecretMission>& type) { type.Base<QuestInstanceCompleteQuests>(); }
    using QuestInstanceCompleteQuests::QuestInstanceCompleteQuests;
    void RegisterListeners() override;
    void UnRegisterListeners() override;
    void OnRewardClaimed() override;

private:
    void OnGameplayManager(Engine::Ref<Gameplay::GameplayManager> gameplay);
    void OnLevelEndReached(const Windows::Contexts::LevelSuccessContext& context);
};
class QuestDefinitionSecretMission : public QuestDefinitionCompleteQuests {
public:
    static void Describe(Engine::TypeBuilder<QuestDefinitionSecretMission>& type) { type.Base<QuestDefinitionCompleteQuests>(); }
    QuestPtr CreateInstance() override { return MakeQuest<QuestInstanceSecretMission>(); }
};

}  // namespace Kelmar::Quests
