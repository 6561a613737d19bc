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

void CallbackPromise::DispatchCallbacks(void (*runCallback)(const Engine::Callback<void()>&)) {
    ++_dispatchId;
    const int dispatchId = _dispatchId;

    // Returns the first callback that this dispatch has not called yet.
    const auto findNext = [&] {
        return std::find_if(_callbacks.begin(), _callbacks.end(),
                            [&](const CallbackWithPriority& candidate) { return candidate.LastDispatchId != dispatchId; });
    };

    // A callback may add others, even with a higher priority. So each search starts at the beginning of the list.
    for (auto next = findNext(); next != _callbacks.end(); next = findNext()) {
        next->LastDispatchId = dispatchId;
        const Engine::Callback<void()> callback = next->Callback;
        runCallback(callback);
        if (_dispatchId != dispatchId) return;  // the callback has called Clear() or DispatchCallbacks()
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
