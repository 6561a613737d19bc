#pragma once
#include <optional>
#include <string>

#include "engine/core/Callback.h"
#include "engine/core/DateTime.h"
#include "framework/saving/remote/RemoteConfigGlobalData.h"

namespace Orvik::RemoteData {

enum class FetchState : int { Initial = 0, Fetching = 1, Successful = 2, Failed = 3 };

// Fetches remote values from the analytics service. Callbacks are called when the fetch has ended, even if it has failed. After a failure,
// the values are the default values of the asset RemoteConfigGlobalData. For a missing value, the result is an empty RemoteDataValue.
//
//     RemoteConfigFetcher::GetValue("tutorial_shadow_alpha", {this, &Spotlight::OnShadowAlphaFetched});
class RemoteConfigFetcher {
public:
    using ResultCallback = Engine::Callback<void(const RemoteDataValue& value)>;

    static FetchState CurrentState();
    static bool IsFetchFinished();
    // Starts to fetch the values. The service may use cached values that are younger than `cacheExpiration`. If `cacheExpiration` is
    // nullopt, the service decides how old cached values may be.
    static void Fetch(std::optional<Engine::TimeSpan> cacheExpiration = {});
    // Returns true if the callback was called immediately. Returns false if the callback will be called at the end of the fetch.
    static bool GetValue(const std::string& id, ResultCallback resultCallback);
    static RemoteDataValue GetValueImmediately(const std::string& id);
    static void DoWhenFetchFinished(Engine::Callback<void()> callback);
    static void OnFetchComplete(bool success);
    static void OnActivationComplete(bool success);
    static RemoteDictionary GetAllValues();
};

}  // namespace Orvik::RemoteData
