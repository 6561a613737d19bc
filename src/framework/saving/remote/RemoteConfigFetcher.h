#pragma once
#include <optional>
#include <string>

#include "engine/core/Callback.h"
#include "engine/core/DateTime.h"
#include "framework/saving/remote/RemoteConfigGlobalData.h"

namespace Orvik::RemoteData {

enum class FetchState : int { Initial = 0, Fetching = 1, Successful = 2, Failed = 3 };

// Fetches the remote values, once in a run, during start-up. Whoever waits is called when it has ended, also when it failed: then the
// authored defaults are in force. A value that is not there reads as empty, never as an error.
//
//     RemoteConfigFetcher::GetValue("tutorial_shadow_alpha", {this, &Spotlight::OnShadowAlpha});
class RemoteConfigFetcher {
public:
    using ResultCallback = Engine::Callback<void(const RemoteDataValue& value)>;

    static FetchState CurrentState();
    static bool IsFetchFinished();
    static void Fetch(std::optional<Engine::TimeSpan> cacheExpiration = {});     // none: as long as the service finds right
    static bool GetValue(const std::string& id, ResultCallback resultCallback);  // true: called at once; false: once the fetch has ended
    static RemoteDataValue GetValueImmediately(const std::string& id);
    static void DoWhenFetchFinished(Engine::Callback<void()> callback);
    static void OnFetchComplete(bool success);
    static void OnActivationComplete(bool success);
    static RemoteDictionary GetAllValues();
};

}  // namespace Orvik::RemoteData
