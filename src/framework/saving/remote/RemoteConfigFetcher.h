#pragma once
#include <optional>
#include <string>

#include "engine/core/Callback.h"
#include "engine/core/DateTime.h"
#include "framework/saving/remote/RemoteConfigGlobalData.h"

namespace Orvik::RemoteData {

enum class FetchState : int { Initial = 0, Fetching = 1, Successful = 2, Failed = 3 };

// Fetches remote values from the analytics service, once during startup. Callbacks are called when the fetch has ended, even if it
// failed; the values are the authored defaults then. A missing value is returned as an empty RemoteDataValue.
//
//     RemoteConfigFetcher::GetValue("tutorial_shadow_alpha", {this, &Spotlight::OnShadowAlphaFetched});
class RemoteConfigFetcher {
public:
    using ResultCallback = Engine::Callback<void(const RemoteDataValue& value)>;

    static FetchState CurrentState();
    static bool IsFetchFinished();
    static void Fetch(std::optional<Engine::TimeSpan> cacheExpiration = {});  // nullopt: the service uses its own expiration time
    // Returns true if the callback was called at once, false if it will be called when the fetch has ended.
    static bool GetValue(const std::string& id, ResultCallback resultCallback);
    static RemoteDataValue GetValueImmediately(const std::string& id);
    static void DoWhenFetchFinished(Engine::Callback<void()> callback);
    static void OnFetchComplete(bool success);
    static void OnActivationComplete(bool success);
    static RemoteDictionary GetAllValues();
};

}  // namespace Orvik::RemoteData
