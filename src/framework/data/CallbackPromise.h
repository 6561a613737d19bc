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

// Stores callbacks. DispatchCallbacks() runs the callbacks, those with the highest priority (the lowest number) first, and
// fulfils the promise. While the promise is fulfilled, OnFulfilled() runs new callbacks immediately. Another dispatch runs the stored
// callbacks again.
class CallbackPromise {
public:
    CallbackPromiseState State() const { return _state; }
    void OnFulfilled(Engine::Callback<void()> callback, int priority);
    void OnFulfilled(Engine::Callback<void()> callback, CallbackPriority priority = CallbackPriority::StandardPriority) {
        OnFulfilled(std::move(callback), static_cast<int>(priority));
    }
    // If a callback throws, the dispatch ends without fulfilling the promise. Pass CallAndLogErrors to log exceptions and continue instead.
    void DispatchCallbacks(void (*runCallback)(const Engine::Callback<void()>&) = &Call);
    static void Call(const Engine::Callback<void()>& callback) { callback(); }
    static void CallAndLogErrors(const Engine::Callback<void()>& callback);
    void Clear();  // removes all callbacks, ends a running dispatch and makes the promise pending again

private:
    struct CallbackWithPriority {
        int Priority;
        Engine::Callback<void()> Callback;
        int LastDispatchId;  // the value of _dispatchId when the callback last ran, or 0
    };
    CallbackWithPriority* FindNextCallback(int dispatchId);

    std::vector<CallbackWithPriority> _callbacks;
    CallbackPromiseState _state = CallbackPromiseState::Pending;
    int _dispatchId = 0;  // changed by each dispatch and by Clear(); a running dispatch then ends
};

}  // namespace Orvik::Utils
