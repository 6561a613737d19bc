#include "framework/data/CallbackPromise.h"

#include <algorithm>

#include "engine/core/TryOrLog.h"

namespace Orvik::Utils {

void CallbackPromise::OnFulfilled(Engine::Callback<void()> callback, int priority) {
    if (_state == CallbackPromiseState::Fulfilled) return callback();
    const auto position =
        std::upper_bound(_callbacks.begin(), _callbacks.end(), priority,
                         [](int newPriority, const CallbackWithPriority& existing) { return newPriority < existing.Priority; });
    _callbacks.insert(position, {priority, std::move(callback), 0});
}

void CallbackPromise::DispatchCallbacks(void (*guard)(const Engine::Callback<void()>&)) {
    const int dispatchId = ++_dispatchId;
    const auto findNext = [&] {
        return std::find_if(_callbacks.begin(), _callbacks.end(),
                            [&](const CallbackWithPriority& waiting) { return waiting.LastDispatchId != dispatchId; });
    };
    for (auto next = findNext(); next != _callbacks.end(); next = findNext()) {
        next->LastDispatchId = dispatchId;
        const Engine::Callback<void()> callback = next->Callback;
        if (guard)
            guard(callback);
        else
            callback();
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
