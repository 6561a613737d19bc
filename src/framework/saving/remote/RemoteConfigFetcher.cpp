#include "framework/saving/remote/RemoteConfigFetcher.h"

#include "engine/core/Resettable.h"
#include "engine/core/TryOrLog.h"
#include "engine/platform/AnalyticsSdk.h"
#include "framework/core/GlobalData.h"
#include "framework/data/CallbackPromise.h"

using namespace Engine;

namespace Orvik::RemoteData {
namespace {

struct State {
    FetchState CurrentState = FetchState::Initial;
    Utils::CallbackPromise _onFetchFinishedPromise;
};
State& Shared() {
    static constinit Resettable<State> state;
    return *state;
}

}  // namespace

FetchState RemoteConfigFetcher::CurrentState() { return Shared().CurrentState; }
bool RemoteConfigFetcher::IsFetchFinished() { return CurrentState() == FetchState::Successful || CurrentState() == FetchState::Failed; }

void RemoteConfigFetcher::Fetch(std::optional<TimeSpan> cacheExpiration) {
    Shared().CurrentState = FetchState::Fetching;
    const auto onFetched = [](TaskResult result) { OnFetchComplete(result == TaskResult::Completed); };
    const bool isStarted = TryOrLog([&] { AnalyticsSdk::Current().Fetch(cacheExpiration, onFetched); });
    if (!isStarted) OnFetchComplete(false);  // the game's startup waits for the end of the fetch
}

void RemoteConfigFetcher::OnFetchComplete(bool success) {
    const auto onActivated = [](TaskResult result) { OnActivationComplete(result == TaskResult::Completed); };
    const bool isActivating = success && TryOrLog([&] { AnalyticsSdk::Current().Activate(onActivated); });
    if (!isActivating) OnActivationComplete(false);
}

void RemoteConfigFetcher::OnActivationComplete(bool success) {
    Shared().CurrentState = success ? FetchState::Successful : FetchState::Failed;
    TryOrLog([] {
        auto* data = Data::GlobalData::Get<RemoteConfigGlobalData>();
        if (data) data->Init(GetAllValues());
    });
    Shared()._onFetchFinishedPromise.DispatchCallbacks(&Utils::CallbackPromise::CallAndLogErrors);
}

RemoteDictionary RemoteConfigFetcher::GetAllValues() {
    if (CurrentState() != FetchState::Successful) return {};
    RemoteDictionary values = AnalyticsSdk::Current().Values();
    std::erase_if(values, [](const auto& entry) { return entry.second.empty(); });
    return values;
}

bool RemoteConfigFetcher::GetValue(const std::string& id, ResultCallback resultCallback) {
    if (IsFetchFinished()) {
        resultCallback(GetValueImmediately(id));
        return true;
    }
    DoWhenFetchFinished([id, resultCallback] { resultCallback(GetValueImmediately(id)); });
    return false;
}

RemoteDataValue RemoteConfigFetcher::GetValueImmediately(const std::string& id) {
    RemoteDataValue value;
    const auto* data = Data::GlobalData::Get<RemoteConfigGlobalData>();
    if (data) data->TryGetValue(id, value);
    return value;
}

void RemoteConfigFetcher::DoWhenFetchFinished(Callback<void()> callback) {
    Shared()._onFetchFinishedPromise.OnFulfilled(std::move(callback));
}

}  // namespace Orvik::RemoteData
