#pragma once
#include <exception>
#include <vector>

#include "engine/core/BaseSignal.h"
#include "engine/core/Error.h"
#include "framework/core/AGame.h"

namespace Orvik::Utils::Signals {

using Arguments = Engine::BaseSignal::Arguments;

// Base of all SafeSignal classes. SafeSignals catch the exceptions of listeners of the type Callback, but not of the type
// BaseCallback. A BaseCallback receives the arguments as a list.
class BaseSafeSignal : public Engine::BaseSignal {
public:
    // Called when a listener of the type Callback throws an exception and the signal has no arguments.
    static Engine::SharedCallbackList<const std::exception&>& OnExceptionEvent();

protected:
    static void LogException(const std::exception& error);
};

// Reads and replaces the listeners that were added with AddListener(Callback), without knowing the argument types of the signal.
class IListenerProperty {
public:
    virtual ~IListenerProperty() = default;
    // Returns the list of listeners. The list is never empty: if the signal has no listeners, adds one that does nothing.
    virtual Engine::Value listener() = 0;
    // Throws InvalidCastError if the listeners have other parameters than the arguments of the signal.
    virtual void SetListener(const Engine::Value& listeners) = 0;
};

// A signal that calls all listeners of the type Callback even if some of them throw. If the signal has no arguments, the exceptions are
// passed to OnExceptionEvent(); otherwise the exceptions are ignored. A listener of AddOnce() must not call AddOnce() itself: the new
// listener would be removed without being called.
template <class... A> class SafeSignal : public BaseSafeSignal, public virtual IListenerProperty {
public:
    using Callback = Engine::Callback<void(A...)>;
    using Callbacks = std::vector<Callback>;
    using BaseSafeSignal::AddListener;
    using BaseSafeSignal::AddOnce;
    using BaseSafeSignal::Dispatch;
    using BaseSafeSignal::RemoveListener;

    void AddListener(Callback callback) { Listener.AddUnique(std::move(callback)); }
    void AddOnce(Callback callback) { OnceListener.AddUnique(std::move(callback)); }
    void RemoveListener(const Callback& callback) { Listener.Remove(callback); }
    void Dispatch(A... arguments) {
        const Engine::Ref<BaseSafeSignal> self(this);  // a listener may destroy the signal
        CallAll(Listener.All(), arguments...);
        if (self) CallAll(OnceListener.All(), arguments...);
        if (!self) return;
        OnceListener.Clear();
        BaseSafeSignal::Dispatch(Arguments{Engine::ArgumentValue(arguments)...});
    }
    void RemoveAllListeners() override {
        Listener.Clear();
        OnceListener.Clear();
        BaseSafeSignal::RemoveAllListeners();
    }
    std::vector<const void*> GetTypes() const override { return {Engine::TypeKey<std::remove_cvref_t<A>>()...}; }

    Engine::Value listener() override {
        static const Callback doNothing = [](A...) {};
        if (Listener.IsEmpty()) Listener.Add(doNothing);
        return Listener.All();
    }
    void SetListener(const Engine::Value& listeners) override {
        const auto* callbacks = listeners.As<Callbacks>();
        if (!callbacks && !listeners.IsNull())
            throw Engine::InvalidCastError("the listeners have other parameters than the arguments of this signal");
        Listener.Set(callbacks ? *callbacks : Callbacks());
    }

    Engine::SharedCallbackList<A...> Listener, OnceListener;  // unlike AddListener(), these lists accept duplicates

private:
    static void CallAll(const Callbacks& listeners, const A&... arguments) {
        for (const Callback& listener : listeners) {
            try {
                listener(arguments...);
            } catch (const std::exception& error) {
                if constexpr (sizeof...(A) == 0) LogException(error);
            }
        }
    }
};

}  // namespace Orvik::Utils::Signals

namespace Orvik::Core::Utils {

// A signal with additional listeners, which are called at the end of the frame. See AGame::AddEOFCallback().
class SignalWithEOF : public Engine::Signal<>, public Engine::RefTarget {
public:
    void AddEOFListener(Engine::Callback<void()> callback) { EOFListener.AddUnique(std::move(callback)); }
    void RemoveEOFListener(const Engine::Callback<void()>& callback) { EOFListener.Remove(callback); }
    void Dispatch() {
        AGame::AddEOFCallback({this, &SignalWithEOF::CallEOFListener});
        Signal::Dispatch();
    }
    void RemoveAllListeners() {
        EOFListener.Clear();
        Signal::RemoveAllListeners();
    }
    Engine::SharedCallbackList<> EOFListener;

private:
    void CallEOFListener() { EOFListener(); }
};

}  // namespace Orvik::Core::Utils

namespace Orvik::Core::GlobalManager {

// DispatchOnEOF() dispatches a signal at the end of the frame. See AGame::AddEOFCallback().
struct SignalExtensions {
    static void DispatchOnEOF(Engine::Signal<>& signal);
    static void DispatchOnEOF(Utils::SignalWithEOF& signal) { AGame::AddEOFCallback({&signal, &Utils::SignalWithEOF::Dispatch}); }
};

}  // namespace Orvik::Core::GlobalManager
