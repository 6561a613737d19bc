#include "framework/saving/remote/RemoteConfigFetcher.h"

#include "engine/core/ProcessState.h"
#include "engine/core/TryOrLog.h"
#include "engine/platform/AnalyticsSdk.h"
#include "framework/core/GlobalData.h"
#include "framework/data/CallbackPromise.h"

using namespace Engine;

namespace Orvik::RemoteData {
namespace {

struct Fetching {
    FetchState CurrentState = FetchState::Initial;
    Utils::CallbackPromise _onFetchFinishedPromise;
};
Fetching& Shared() {
    static constinit ProcessState<Fetching> fetching;
    return *fetching;
}

}  // namespace

FetchState RemoteConfigFetcher::CurrentState() { return Shared().CurrentState; }
bool RemoteConfigFetcher::IsFetchFinished() { return CurrentState() == FetchState::Successful || CurrentState() == FetchState::Failed; }

void RemoteConfigFetcher::Fetch(std::optional<TimeSpan> cacheExpiration) {
    Shared().CurrentState = FetchState::Fetching;
    const auto fetch = [&] {
        AnalyticsSdk::Current().Fetch(cacheExpiration, [](TaskResult end) { OnFetchComplete(end == TaskResult::Completed); });
    };
    if (!TryOrLog(fetch)) OnFetchComplete(false);  // startup waits until the fetch has ended
}

void RemoteConfigFetcher::OnFetchComplete(bool success) {
    const auto activate = [] {
        AnalyticsSdk::Current().Activate([](TaskResult end) { OnActivationComplete(end == TaskResult::Completed); });
    };
    if (!success || !TryOrLog(activate)) OnActivationComplete(false);
}

void RemoteConfigFetcher::OnActivationComplete(bool success) {
    Shared().CurrentState = success ? FetchState::Successful : FetchState::Failed;
    TryOrLog([] {
        if (auto* data = Data::GlobalData::Get<RemoteConfigGlobalData>()) data->Init(GetAllValues());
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
    if (const auto* data = Data::GlobalData::Get<RemoteConfigGlobalData>()) data->TryGetValue(id, value);
    return value;
}

void RemoteConfigFetcher::DoWhenFetchFinished(Callback<void()> callback) {
    Shared()._onFetchFinishedPromise.OnFulfilled(std::move(callback));
}

}  // namespace Orvik::RemoteData
