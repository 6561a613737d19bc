#include "game/flow/features/FeatureManager.h"

#include "engine/render/Sprite.h"
#include "engine/scene/RectTransform.h"
#include "framework/core/game/KelmarGame.h"
#include "framework/saving/remote/RemoteConfigFetcher.h"
#include "game/flow/events/GameplayEvents.h"
#include "game/flow/flows/GameProgressManager.h"
#include "game/meta/kit/ViewExtensions.h"
#include "game/meta/kit/messages/PopupMessage.h"

using namespace Engine;
using Kelmar::Events::EventNewLevel;
using Orvik::Core::AGame;

namespace Kelmar::Entities::FeatureSystem {
namespace {

std::vector<Ref<AFeatureDefinition>> AllFeatures() {
    const auto* translator = Orvik::Data::GlobalData::Get<FeaturesDefinitionsTranslator>();
    return translator ? translator->Definitions() : std::vector<Ref<AFeatureDefinition>>();
}

}  // namespace

void LevelUnlockedFeatureDefinition::LevelUnlockedFeatureRemoteConfig::Describe(TypeBuilder<LevelUnlockedFeatureRemoteConfig>& type) {
    type.Json<&LevelUnlockedFeatureRemoteConfig::IsEnabled>("enabled").Json<&LevelUnlockedFeatureRemoteConfig::RequiredLevelIndex>("lvl");
}
void LevelUnlockedFeatureDefinition::Describe(TypeBuilder<LevelUnlockedFeatureDefinition>& type) {
    type.Base<AFeatureDefinition>().Field<&LevelUnlockedFeatureDefinition::_RequiredLevelIndex>("_RequiredLevelIndex");
}
bool LevelUnlockedFeatureDefinition::CheckCurrentState() const {
    auto* progress = AGame::Service<Worlds::GameProgressManager>();
    return _IsEnabled && progress && progress->Main().CurrentLevelIndex() >= _RequiredLevelIndex;
}
void LevelUnlockedFeatureDefinition::Initialize() {
    // Request the remote values first, because AFeatureDefinition::Initialize() uses them.
    Orvik::RemoteData::RemoteConfigFetcher::GetValue("feature_unlocks", {this, &LevelUnlockedFeatureDefinition::ApplyRemoteConfig});
    AFeatureDefinition::Initialize();
    if (_IsEnabled) KelmarGame::EventAggregator().Register<EventNewLevel>({this, &LevelUnlockedFeatureDefinition::OnNewLevel});
}
void LevelUnlockedFeatureDefinition::Terminate() {
    if (auto* eventBus = AGame::Service<Orvik::Core::Events::EventAggregator>())
        eventBus->Unregister<EventNewLevel>({this, &LevelUnlockedFeatureDefinition::OnNewLevel});
    AFeatureDefinition::Terminate();
}
void LevelUnlockedFeatureDefinition::ApplyRemoteConfig(const Orvik::RemoteData::RemoteDataValue& featureUnlocks) {
    Orvik::RemoteData::RemoteDataValue featureValue;
    if (!featureUnlocks.TryGetChildValue(std::vector{SaveID()}, featureValue) || !featureValue.HasValue()) return;
    LevelUnlockedFeatureRemoteConfig config;
    if (!featureValue.TryGetTypedValue(config)) return;
    _IsEnabled = config.IsEnabled;
    _RequiredLevelIndex = config.RequiredLevelIndex;
}
void LevelUnlockedFeatureDefinition::OnNewLevel(const EventNewLevel& event) { SetUnlocked(event.LevelIndex >= _RequiredLevelIndex); }

void FeatureManager::Describe(TypeBuilder<FeatureManager>& type) {
    type.Base<ALoadableServiceManager<FeatureManager>>().Field<&FeatureManager::_UnlockPopupTemplate>("_UnlockPopupTemplate");
}
Routine FeatureManager::ServiceLoadingRoutine() {
    for (const Ref<AFeatureDefinition>& feature : AllFeatures()) feature->Initialize();
    co_return;
}
void FeatureManager::OnDestroy() {
    for (const Ref<AFeatureDefinition>& feature : AllFeatures()) feature->Terminate();
    ALoadableServiceManager::OnDestroy();
}
void FeatureManager::ShowUnlockAnim(const FeatureUnlockContext& context) {
    Kelmar::UI::PopupMessageContext message;
    message.FlyInTarget = context.FlyInTarget;
    message.FlyInTargetReachedCallback = context.FlyInTargetReachedCallback;
    message.TitleLocalized = context.FeatureDefinition->NameLocalized();
    message.Icon = context.FeatureDefinition->Icon();
    AGame::RequiredService<ViewExtensions>().ShowPopupMessage(_UnlockPopupTemplate, message);
}

}  // namespace Kelmar::Entities::FeatureSystem
