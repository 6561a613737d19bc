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
void QuestInstanceKillEnemies::OnEvent(const Events::EventEnemyKilled& evt) {
    if (_EnemyType == QuestEnemyType::All || (evt.Enemy && evt.Enemy->IsBoss())) IncreaseCount();
}
void QuestDefinitionKillEnemies::Describe(TypeBuilder<QuestDefinitionKillEnemies>& type) {
    type.Base<KelmarQuestDefinition>()
        .Field<&QuestDefinitionKillEnemies::_requiredCount>("_RequiredEnemyCount")
        .Field<&QuestDefinitionKillEnemies::_EnemyType>("_EnemyType");
}

void QuestInstanceExplodeProps::Describe(TypeBuilder<QuestInstanceExplodeProps>& type) {
    type.Base<ACountingQuest>().Json<&QuestInstanceExplodeProps::_PropDefinition>("type");
}
void QuestInstanceExplodeProps::OnEvent(const Entities::Props::EventPropExploded& evt) {
    if (!_PropDefinition || (evt.Prop && evt.Prop->PropDefinition() == _PropDefinition.Get())) IncreaseCount();
}
void QuestDefinitionExplodeProps::Describe(TypeBuilder<QuestDefinitionExplodeProps>& type) {
    type.Base<KelmarQuestDefinition>()
        .Field<&QuestDefinitionExplodeProps::_PropDefinition>("_PropDefinition")
        .Field<&QuestDefinitionExplodeProps::_requiredCount>("_RequiredExplodeCount");
}

void QuestDefinitionExplodeProps::Check(const Object& object, std::vector<std::string>& errors) {
    const auto* quest = Cast<QuestDefinitionExplodeProps>(&object);
    if (quest && quest->_PropDefinition && !Cast<Entities::Props::ExplosivePropDefinition>(quest->_PropDefinition.Get()))
        errors.push_back("'" + quest->_PropDefinition->Name() + "' never explodes, so nobody can complete this mission");
}

void QuestInstanceScoreHeadshots::Describe(TypeBuilder<QuestInstanceScoreHeadshots>& type) {
    type.Base<ACountingQuest>().Json<&QuestInstanceScoreHeadshots::_WeaponCategory>("wpnCategory");
}
void QuestInstanceScoreHeadshots::OnSignal(const Items::Weapons::Runtime::ProjectileHitInfo& hitInfo) {
    if (!hitInfo.IsHeadshot) return;
    if (!_WeaponCategory || (hitInfo.OriginWeapon && hitInfo.OriginWeapon->Category() == _WeaponCategory.Get())) IncreaseCount();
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
    int rescued = 0;
    for (const Ref<Section::SectionController>& section : context.CompletedChain->Sections)
        rescued += static_cast<int>(std::ranges::count_if(section->NonPlayerCharacters(), [](const auto& character) {
            return Cast<HostageCharacterController>(character.Get()) != nullptr;
        }));
    IncreaseCount(rescued);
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
    if (pocket.Definition() != currency || change.GetCompareToZero() <= 0) return;
    CurrencyAmountInt& earned = SaveData().CurrentValue;
    earned = CurrencyAmountInt(currency, earned.Value()).Add(change.GetAsCurrencyAmount(currency)->GetValue<int>());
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
    if (const auto* quests = AGame::Service<Orvik::QuestSystem::QuestManager>())
        for (const QuestPtr& quest : quests->GetCurrentQuests())
            if (quest->IsClaimable()) quest->UnRegisterListeners();  // finishing the secret level must claim only this quest
    RegisterListeners();
}
void QuestInstanceSecretMission::OnGameplayManager(Ref<GameplayManager> gameplay) {
    gameplay->SignalLevelEndReached.AddListener({this, &QuestInstanceSecretMission::OnLevelEndReached});
}
void QuestInstanceSecretMission::OnLevelEndReached(const Windows::Contexts::LevelSuccessContext& context) {
    if (!IsClaimable() || !dynamic_cast<const Level::Identification::LevelIdentifierSecret*>(context.LevelIdentifier().get())) return;
    SetClaimed();
    UnRegisterListeners();
}

}  // namespace Kelmar::Quests
