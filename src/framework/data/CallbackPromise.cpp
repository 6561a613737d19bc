#include "framework/data/CallbackPromise.h"

#include <algorithm>

#include "engine/core/Guarded.h"

namespace Orvik::Utils {

void CallbackPromise::OnFulfilled(Engine::Callback<void()> callback, int priority) {
    if (_state == CallbackPromiseState::Fulfilled) return callback();
    const auto place = std::upper_bound(_callbacks.begin(), _callbacks.end(), priority,
                                        [](int wanted, const CallbackWithPriority& each) { return wanted < each.Priority; });
    _callbacks.insert(place, {priority, std::move(callback), 0});
}

void CallbackPromise::DispatchCallbacks(void (*guard)(const Engine::Callback<void()>&)) {
    const int dispatch = ++_dispatch;
    const auto next = [&] {
        return std::find_if(_callbacks.begin(), _callbacks.end(),
                            [&](const CallbackWithPriority& each) { return each.Dispatch != dispatch; });
    };
    for (auto waiting = next(); waiting != _callbacks.end(); waiting = next()) {
        waiting->Dispatch = dispatch;
        const Engine::Callback<void()> callback = waiting->Callback;
        if (guard)
            guard(callback);
        else
            callback();
        if (_dispatch != dispatch) return;  // cleared, or dispatched anew
    }
    _state = CallbackPromiseState::Fulfilled;
}

void CallbackPromise::LogErrors(const Engine::Callback<void()>& callback) { Engine::Guarded(callback); }

void CallbackPromise::Clear() {
    _callbacks.clear();
    _state = CallbackPromiseState::Pending;
    ++_dispatch;
}

}  // namespace Orvik::Utils
