#include "framework/saving/remote/RemoteDataValueUpdater.h"
#include "engine/core/Text.h"

using namespace Engine;

namespace Orvik::RemoteData {

void RemoteDataValueUpdater::Describe(TypeBuilder<RemoteDataValueUpdater>& type) {
    type.Field<&RemoteDataValueUpdater::_RemoteId>("_RemoteId").Field<&RemoteDataValueUpdater::_RemoteKeyTree>("_RemoteKeyTree");
}

// Returns the part of the value that the path leads to, or nullopt if this part is missing or empty.
static std::optional<RemoteDataValue> FindChild(const RemoteDataValue& value, const std::vector<std::string>& path) {
    if (!value.HasValue()) return std::nullopt;
    RemoteDataValue child;
    const bool isFound = value.TryGetChildValue(path, child);
    return isFound && child.HasValue() ? std::optional(child) : std::nullopt;
}

void RemoteDataValueUpdater::UpdateValue(RemoteUpdateResolveDelegate<RemoteDataValue> resolve) const {
    if (Engine::Text::IsBlank(_RemoteId)) {
        resolve(RemoteDataValue(), RemoteUpdateResolveResult::Fail);
        return;
    }

    const auto onFetched = [path = _RemoteKeyTree, resolve = std::move(resolve)](const RemoteDataValue& value) {
        const std::optional<RemoteDataValue> child = FindChild(value, path);
        if (child)
            resolve(*child, RemoteUpdateResolveResult::Success);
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
