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

// Keeps callbacks until DispatchCallbacks() runs them, in ascending order of priority. Callbacks that are added during the dispatch still
// run in it. Once the promise is fulfilled, OnFulfilled() runs new callbacks immediately.
class CallbackPromise {
public:
    CallbackPromiseState State() const { return _state; }
    void OnFulfilled(Engine::Callback<void()> callback, int priority);
    void OnFulfilled(Engine::Callback<void()> callback, CallbackPriority priority = CallbackPriority::StandardPriority) {
        OnFulfilled(std::move(callback), static_cast<int>(priority));
    }
    // Runs all callbacks and fulfils the promise. A guard is called with each callback and has to run it. Without a guard, an exception
    // ends the dispatch and the promise stays pending.
    void DispatchCallbacks(void (*guard)(const Engine::Callback<void()>&) = nullptr);
    static void CallAndLogErrors(
        const Engine::Callback<void()>& callback);  // a guard that logs exceptions, so that the next callbacks still run
    void Clear();                                   // removes all callbacks, ends a running dispatch and makes the promise pending again

private:
    struct CallbackWithPriority {
        int Priority;
        Engine::Callback<void()> Callback;
        int LastDispatchId;  // of the last dispatch that has run the callback
    };
    std::vector<CallbackWithPriority> _callbacks;
    CallbackPromiseState _state = CallbackPromiseState::Pending;
    int _dispatchId = 0;  // changes with each dispatch and with Clear()
};

}  // namespace Orvik::Utils
