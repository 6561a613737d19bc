#include "framework/data/CallbackPromise.h"

#include <algorithm>

#include "engine/core/TryOrLog.h"

namespace Orvik::Utils {

void CallbackPromise::OnFulfilled(Engine::Callback<void()> callback, int priority) {
    if (_state == CallbackPromiseState::Fulfilled) {
        callback();
        return;
    }
    const auto position =
        std::upper_bound(_callbacks.begin(), _callbacks.end(), priority,
                         [](int newPriority, const CallbackWithPriority& existing) { return newPriority < existing.Priority; });
    _callbacks.insert(position, {priority, std::move(callback), 0});
}

// Returns the first callback that the dispatch has not called yet, or null.
CallbackPromise::CallbackWithPriority* CallbackPromise::FindNextCallback(int dispatchId) {
    for (CallbackWithPriority& candidate : _callbacks)
        if (candidate.LastDispatchId != dispatchId) return &candidate;
    return nullptr;
}

void CallbackPromise::DispatchCallbacks(void (*runCallback)(const Engine::Callback<void()>&)) {
    ++_dispatchId;
    const int dispatchId = _dispatchId;

    // A callback may add other callbacks, even with a higher priority. So search the whole list again after each call.
    while (CallbackWithPriority* next = FindNextCallback(dispatchId)) {
        next->LastDispatchId = dispatchId;
        const Engine::Callback<void()> callback = next->Callback;  // copied, because the list may change during the call
        runCallback(callback);

        const bool wasInterrupted = _dispatchId != dispatchId;  // the callback has called Clear() or DispatchCallbacks()
        if (wasInterrupted) return;
    }

    _state = CallbackPromiseState::Fulfilled;
}

void CallbackPromise::CallAndLogErrors(const Engine::Callback<void()>& callback) { Engine::TryOrLog(callback); }

void CallbackPromise::Clear() {
    _callbacks.clear();
    _state = CallbackPromiseState::Pending;
    ++_dispatchId;
}

}  // namespace Orvik::Utils
