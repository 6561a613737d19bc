#include "game/meta/quests/QuestTypes.h"

#include <algorithm>

#include "engine/core/Text.h"
#include "game/flow/LevelIdentifiers.h"
#include "game/flow/levels/SectionController.h"
#include "game/items/kinds/WeaponDefinition.h"
#include "game/playback/characters/EnemyCharacterController.h"
#include "game/playback/characters/HostageCharacterController.h"
#include "game/playback/props/PropDefinitions.h"
#include "game/playback/waypoints/WaypointChain.h"

using namespace Engine;
using Kelmar::Gameplay::GameplayManager;
using Orvik::Core::AGame;

namespace Kelmar::Quests {

void QuestDefinitionFireBullets::Describe(TypeBuilder<QuestDefinitionFireBullets>& type) {
    type.Base<KelmarQuestDefinition>().Field<&QuestDefinitionFireBullets::_requiredCount>("_RequiredFireCount");
}

void QuestInstanceKillEnemies::Describe(TypeBuilder<QuestInstanceKillEnemies>& type) {
    type.Base<ACountingQuest>().Json<&QuestInstanceKillEnemies::_EnemyType>("enemyType");
}
void QuestInstanceKillEnemies::OnEvent(const Events::EventEnemyKilled& event) {
    const bool isBoss = event.Enemy && event.Enemy->IsBoss();
    if (_EnemyType == QuestEnemyType::All || isBoss) IncreaseCount();
}
void QuestDefinitionKillEnemies::Describe(TypeBuilder<QuestDefinitionKillEnemies>& type) {
    type.Base<KelmarQuestDefinition>()
        .Field<&QuestDefinitionKillEnemies::_requiredCount>("_RequiredEnemyCount")
        .Field<&QuestDefinitionKillEnemies::_EnemyType>("_EnemyType");
}

void QuestInstanceExplodeProps::Describe(TypeBuilder<QuestInstanceExplodeProps>& type) {
    type.Base<ACountingQuest>().Json<&QuestInstanceExplodeProps::_PropDefinition>("type");
}
void QuestInstanceExplodeProps::OnEvent(const Entities::Props::EventPropExploded& event) {
    const bool isRequiredProp = event.Prop && event.Prop->PropDefinition() == _PropDefinition.Get();
    if (!_PropDefinition || isRequiredProp) IncreaseCount();
}
void QuestDefinitionExplodeProps::Describe(TypeBuilder<QuestDefinitionExplodeProps>& type) {
    type.Base<KelmarQuestDefinition>()
        .Field<&QuestDefinitionExplodeProps::_PropDefinition>("_PropDefinition")
        .Field<&QuestDefinitionExplodeProps::_requiredCount>("_RequiredExplodeCount");
}

void QuestDefinitionExplodeProps::Check(const Object& object, std::vector<std::string>& errors) {
    const auto* quest = Cast<QuestDefinitionExplodeProps>(&object);
    if (!quest || !quest->_PropDefinition) return;
    const bool canExplode = Cast<Entities::Props::ExplosivePropDefinition>(quest->_PropDefinition.Get()) != nullptr;
    if (!canExplode) errors.push_back("'" + quest->_PropDefinition->Name() + "' never explodes, so nobody can complete this mission");
}

void QuestInstanceScoreHeadshots::Describe(TypeBuilder<QuestInstanceScoreHeadshots>& type) {
    type.Base<ACountingQuest>().Json<&QuestInstanceScoreHeadshots::_WeaponCategory>("wpnCategory");
}
void QuestInstanceScoreHeadshots::OnSignal(const Items::Weapons::Runtime::ProjectileHitInfo& hitInfo) {
    if (!hitInfo.IsHeadshot) return;
    const bool isRequiredWeapon = hitInfo.OriginWeapon && hitInfo.OriginWeapon->Category() == _WeaponCategory.Get();
    if (!_WeaponCategory || isRequiredWeapon) IncreaseCount();
}
void QuestDefinitionScoreHeadshots::Describe(TypeBuilder<QuestDefinitionScoreHeadshots>& type) {
    type.Base<KelmarQuestDefinition>()
        .Field<&QuestDefinitionScoreHeadshots::_requiredCount>("_RequiredHeadshotCount")
        .Field<&QuestDefinitionScoreHeadshots::_WeaponCategory>("_WeaponCategory");
}
void QuestDefinitionScoreHeadshots::PopulateLocalizeParams(LocalizeParams& localizeParams) const {
    if (_WeaponCategory) localizeParams["WeaponCategory"] = _WeaponCategory->Title().GetTranslation();
}

void QuestInstanceRescueHostages::OnSignal(const Gameplay::CheckpointPassedContext& context) {
    if (!context.CompletedChain) return;
    const auto isHostage = [](const auto& character) { return Cast<HostageCharacterController>(character.Get()) != nullptr; };
    int rescuedCount = 0;
    for (const Ref<Section::SectionController>& section : context.CompletedChain->Sections)
        rescuedCount += static_cast<int>(std::ranges::count_if(section->NonPlayerCharacters(), isHostage));
    IncreaseCount(rescuedCount);
}
void QuestDefinitionRescueHostages::Describe(TypeBuilder<QuestDefinitionRescueHostages>& type) {
    type.Base<KelmarQuestDefinition>().Field<&QuestDefinitionRescueHostages::_requiredCount>("_RequiredRescueCount");
}
void QuestDefinitionCompleteLevels::Describe(TypeBuilder<QuestDefinitionCompleteLevels>& type) {
    type.Base<KelmarQuestDefinition>().Field<&QuestDefinitionCompleteLevels::_requiredCount>("_RequiredLevelCount");
}
void QuestDefinitionClaimLuckyDraw::Describe(TypeBuilder<QuestDefinitionClaimLuckyDraw>& type) {
    type.Base<KelmarQuestDefinition>().Field<&QuestDefinitionClaimLuckyDraw::_requiredCount>("_RequiredClaimCount");
}
void QuestDefinitionCompleteQuests::Describe(TypeBuilder<QuestDefinitionCompleteQuests>& type) {
    type.Base<KelmarQuestDefinition>().Field<&QuestDefinitionCompleteQuests::_requiredCount>("_RequiredQuestCount");
}

void QuestInstanceEarnCash::Describe(TypeBuilder<QuestInstanceEarnCash>& type) {
    type.Base<AQuestInstanceOf>().Json<&QuestInstanceEarnCash::_RequiredEarnedCash>("cnt");
}
float QuestInstanceEarnCash::CurrentProgress() const {
    const int required = _RequiredEarnedCash.Value();
    return required > 0 ? static_cast<float>(SaveData().CurrentValue.Value()) / static_cast<float>(required) : 1;
}
std::string QuestInstanceEarnCash::GetProgressText() const {
    return Text::Format("{0}/{1}", {SaveData().CurrentValue.Value(), _RequiredEarnedCash.Value()});
}
void QuestInstanceEarnCash::RegisterListeners() {
    AGame::AddOnServiceCallback<ICurrencyManager>({this, &QuestInstanceEarnCash::OnCurrencyManager});
}
void QuestInstanceEarnCash::UnRegisterListeners() {
    AGame::RemoveOnServiceCallback<ICurrencyManager>({this, &QuestInstanceEarnCash::OnCurrencyManager});
    if (auto* currencies = AGame::Service<ICurrencyManager>())
        currencies->SignalOnCurrencyChange().RemoveListener({this, &QuestInstanceEarnCash::OnCurrencyChange});
}
void QuestInstanceEarnCash::OnCurrencyManager(Ref<ICurrencyManager> currencies) {
    currencies->SignalOnCurrencyChange().AddListener({this, &QuestInstanceEarnCash::OnCurrencyChange});
}
void QuestInstanceEarnCash::OnCurrencyChange(Orvik::CurrencySystem::Pockets::ACurrencyPocket& pocket,
                                             const Orvik::CurrencySystem::Pockets::ICurrencyChange& change) {
    const auto currency = _RequiredEarnedCash.CurrencyDefinition();
    const bool isGain = change.GetCompareToZero() > 0;
    if (pocket.Definition() != currency || !isGain) return;
    const int gainedAmount = change.GetAsCurrencyAmount(currency)->GetValue<int>();
    CurrencyAmountInt& earned = SaveData().CurrentValue;
    earned = CurrencyAmountInt(currency, earned.Value()).Add(gainedAmount);
    InvokeStateUpdated();
    SetDirty();
}
void QuestDefinitionEarnCash::Describe(TypeBuilder<QuestDefinitionEarnCash>& type) {
    type.Base<KelmarQuestDefinition>().Field<&QuestDefinitionEarnCash::_RequiredEarnedCash>("_RequiredEarnedCash");
}

void QuestInstanceSecretMission::RegisterListeners() {
    QuestInstanceCompleteQuests::RegisterListeners();
    AGame::AddOnServiceCallback<GameplayManager>({this, &QuestInstanceSecretMission::OnGameplayManager});
}
void QuestInstanceSecretMission::UnRegisterListeners() {
    AGame::RemoveOnServiceCallback<GameplayManager>({this, &QuestInstanceSecretMission::OnGameplayManager});
    if (auto* gameplay = AGame::Service<GameplayManager>())
        gameplay->SignalLevelEndReached.RemoveListener({this, &QuestInstanceSecretMission::OnLevelEndReached});
    QuestInstanceCompleteQuests::UnRegisterListeners();
}
void QuestInstanceSecretMission::OnRewardClaimed() {
    // The player now enters a secret level. When he wins it, only this mission must be marked as claimed. So all other
    // claimable quests stop listening.
    if (const auto* quests = AGame::Service<Orvik::QuestSystem::QuestManager>())
        for (const QuestPtr& quest : quests->GetCurrentQuests())
            if (quest->IsClaimable()) quest->UnRegisterListeners();
    RegisterListeners();
}
void QuestInstanceSecretMission::OnGameplayManager(Ref<GameplayManager> gameplay) {
    gameplay->SignalLevelEndReached.AddListener({this, &QuestInstanceSecretMission::OnLevelEndReached});
}
void QuestInstanceSecretMission::OnLevelEndReached(const Windows::Contexts::LevelSuccessContext& context) {
    const auto* secretLevel = dynamic_cast<const Level::Identification::LevelIdentifierSecret*>(context.LevelIdentifier().get());
    if (!secretLevel || !IsClaimable()) return;
    SetClaimed();
    UnRegisterListeners();
}

}  // namespace Kelmar::Quests
