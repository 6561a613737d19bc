#include "engine/content/Content.h"
#include "framework/RegisterFramework.h"
#include "framework/saving/JsonTypeNames.h"
#include "framework/saving/SaveObject.h"
#include "framework/saving/SavedDefinition.h"
#include "framework/saving/conditions/ConditionComponents.h"
#include "framework/saving/conditions/RemoteConditions.h"
#include "framework/saving/remote/RemoteConfigGlobalData.h"
#include "framework/saving/remote/SdkAppLoader.h"

namespace Orvik {

void RegisterSavingTypes() {
    Engine::RegisterType<Saving::ASaveObject>();
    Engine::RegisterType<Saving::Dirty::ASaveObjectDirty>();
    Engine::RegisterType<Saving::Dirty::AJsonSaveObjectDirty>();
    Engine::RegisterType<Saving::DefinitionTranslation::ASavedDefinition>();
    Engine::RegisterType<Saving::DefinitionTranslation::SavedDefinition>();
    Engine::RegisterType<Saving::JsonTypeBinderFixer>();
    Engine::RegisterType<Saving::SavingOptions>();

    Engine::RegisterType<RemoteData::RemoteConfigGlobalData>();
    Engine::RegisterType<RemoteConfig::RemoteConfigFetcherInitializer>();
    Engine::RegisterType<External::SdkExtensions::SdkAppLoader>();

    Engine::RegisterType<Conditions::CompoundCondition>();
    Engine::RegisterType<Conditions::SharedCondition>();
    Engine::RegisterType<Conditions::SharedConditionSO>();
    Engine::RegisterType<Conditions::RemoteConfig::RemoteConfigBoolCondition>();
    Engine::RegisterType<Conditions::RemoteConfig::RemoteConfigCondition>();
    Engine::RegisterType<Conditions::RemoteConfig::RemoteConfigIntCondition>();
    Engine::RegisterType<Conditions::RemoteConfig::RemoteConfigStringCondition>();
    Engine::RegisterType<Conditions::RemoteConfig::ConstRemoteConfigDateTimeCondition>();
    Engine::RegisterType<Conditions::ConditionalDisabler>();
    Engine::RegisterType<Conditions::Utils::AwakeConditionEnabler>();
    Engine::RegisterType<Conditions::Utils::View::OnShowConditionEnabler>();
    Engine::Content::AddCheck(&Saving::DefinitionTranslation::CheckDefinitions);
}

}  // namespace Orvik
