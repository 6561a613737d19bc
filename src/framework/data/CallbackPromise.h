#pragma once
#include <array>
#include <vector>

#include "engine/core/Callback.h"
#include "engine/core/EnumName.h"

namespace Orvik::Utils {

enum class CallbackPriority : int {
    MaxPriority = -1000,
    HighPriority = -500,
    StandardPriority = 0,
    LowPriority = 500,
    VeryLowPriority = 1000
};
inline std::array<Engine::EnumName, 5> EnumNames(CallbackPriority) {
    return {{{"MaxPriority", -1000}, {"HighPriority", -500}, {"StandardPriority", 0}, {"LowPriority", 500}, {"VeryLowPriority", 1000}}};
}
enum class CallbackPromiseState : int { Pending = 0, Fulfilled = 1 };

// A gate for something that becomes ready later. Waiting callbacks run in order of priority, lower first, then of arrival; those that
// join meanwhile run in the same dispatch. Once it is fulfilled, callbacks run at once.
class CallbackPromise {
public:
    CallbackPromiseState State() const { return _state; }
    void OnFulfilled(Engine::Callback<void()> callback, int priority);
    void OnFulfilled(Engine::Callback<void()> callback, CallbackPriority priority = CallbackPriority::StandardPriority) {
        OnFulfilled(std::move(callback), static_cast<int>(priority));
    }
    // An exception of a callback leaves the dispatch, and the promise stays pending; with a guard each is called inside it.
    void DispatchCallbacks(void (*guard)(const Engine::Callback<void()>&) = nullptr);
    static void LogErrors(const Engine::Callback<void()>& callback);  // a guard: one that fails keeps nobody else waiting
    void Clear();                                                     // pending again, without callbacks; ends a running dispatch

private:
    struct CallbackWithPriority {
        int Priority;
        Engine::Callback<void()> Callback;
        int Dispatch;  // the latest that called it
    };
    std::vector<CallbackWithPriority> _callbacks;
    CallbackPromiseState _state = CallbackPromiseState::Pending;
    int _dispatch = 0;
};

}  // namespace Orvik::Utils
