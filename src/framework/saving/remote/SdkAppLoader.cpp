#include "framework/saving/remote/SdkAppLoader.h"

#include "engine/core/TryOrLog.h"
#include "engine/platform/AnalyticsSdk.h"
#include "engine/scene/SceneObject.h"
#include "framework/core/AGame.h"
#include "framework/saving/remote/RemoteConfigFetcher.h"

using namespace Engine;

namespace Orvik::External::SdkExtensions {

void ASdkComponent::Describe(TypeBuilder<ASdkComponent>& type) { type.Base<Component>(); }

void SdkAppLoader::Describe(TypeBuilder<SdkAppLoader>& type) {
    type.Base<Component>().Field<&SdkAppLoader::_DependentComponents>("_DependentComponents");
}

Routine SdkAppLoader::LoadingRoutine() {
    *_dependencyStatus = DependencyStatus::Unknown;
    const auto setStatus = [status = _dependencyStatus](bool isAvailable) {
        *status = isAvailable ? DependencyStatus::Available : DependencyStatus::Unavailable;
    };
    const bool isChecking = TryOrLog([&] { AnalyticsSdk::Current().CheckDependencies(setStatus); }, this);
    if (!isChecking) setStatus(false);
    co_return;
}

Routine SdkAppLoader::AsyncLoadingRoutine() {
    co_await Until([this] { return *_dependencyStatus != DependencyStatus::Unknown; });
    if (*_dependencyStatus != DependencyStatus::Available) co_return;
    for (const Ref<ASdkComponent>& component : _DependentComponents)
        if (component) co_await component->Initialize();
    co_await NextFrame();
    Destroy(&GetSceneObject());
}

}  // namespace Orvik::External::SdkExtensions

namespace Orvik::RemoteConfig {

using RemoteData::RemoteConfigFetcher;

void RemoteConfigFetcherInitializer::Describe(TypeBuilder<RemoteConfigFetcherInitializer>& type) { type.Base<ASdkComponent>(); }

Routine RemoteConfigFetcherInitializer::Initialize() {
    const Core::AGame* game = Core::AGame::Instance();
    std::optional<TimeSpan> cacheExpiration;
    if (game && game->IsFirstOpenInCurrentVersion()) cacheExpiration = TimeSpan();  // a new version needs new values
    RemoteConfigFetcher::Fetch(cacheExpiration);
    co_await Until([] { return RemoteConfigFetcher::IsFetchFinished(); });
}

}  // namespace Orvik::RemoteConfig
