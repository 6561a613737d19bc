#include "framework/saving/remote/RemoteDataValueUpdater.h"
#include "engine/core/Text.h"

using namespace Engine;

namespace Orvik::RemoteData {

void RemoteDataValueUpdater::Describe(TypeBuilder<RemoteDataValueUpdater>& type) {
    type.Field<&RemoteDataValueUpdater::_RemoteId>("_RemoteId").Field<&RemoteDataValueUpdater::_RemoteKeyTree>("_RemoteKeyTree");
}

void RemoteDataValueUpdater::UpdateValue(RemoteUpdateResolveDelegate<RemoteDataValue> resolve) const {
    if (Engine::Text::IsBlank(_RemoteId)) {
        resolve(RemoteDataValue(), RemoteUpdateResolveResult::Fail);
        return;
    }

    // When the remote values have been fetched, pass on the part of the value that the path leads to.
    const auto onFetched = [path = _RemoteKeyTree, resolve = std::move(resolve)](const RemoteDataValue& value) {
        RemoteDataValue child;
        const bool isFound = value.HasValue() && value.TryGetChildValue(path, child) && child.HasValue();
        if (isFound)
            resolve(child, RemoteUpdateResolveResult::Success);
        else
            resolve(RemoteDataValue(), RemoteUpdateResolveResult::Fail);
    };

    GetValue(_RemoteId, onFetched);
}

void PlatformDependentBool::Describe(TypeBuilder<PlatformDependentBool>& type) {
    type.Field<&PlatformDependentBool::android>("android")
        .Field<&PlatformDependentBool::ios>("ios")
        .Field<&PlatformDependentBool::other>("other")
        .Json<&PlatformDependentBool::android>("android")
        .Json<&PlatformDependentBool::ios>("ios")
        .Json<&PlatformDependentBool::other>("other");
}

}  // namespace Orvik::RemoteData

namespace Orvik::RemoteConfig {

void RemoteConfigValueUpdater::Describe(TypeBuilder<RemoteConfigValueUpdater>& type) { type.Base<RemoteDataValueUpdater>(); }
void RemoteConfigValueUpdater::GetValue(const std::string& id, RemoteData::RemoteConfigFetcher::ResultCallback resultCallback) const {
    RemoteData::RemoteConfigFetcher::GetValue(id, std::move(resultCallback));
}

}  // namespace Orvik::RemoteConfig
