#pragma once
#include <exception>
#include <vector>

#include "engine/core/BaseSignal.h"
#include "engine/core/Error.h"
#include "framework/core/AGame.h"

namespace Orvik::Utils::Signals {

using Arguments = Engine::BaseSignal::Arguments;

// The common base of all SafeSignal classes. Only exceptions of its BaseListener and OnceBaseListener are not caught.
class BaseSafeSignal : public Engine::BaseSignal {
public:
    static Engine::SharedCallbackList<const std::exception&>& OnExceptionEvent();  // called if a listener of a SafeSignal<> throws

protected:
    static void LogException(const std::exception& error);
};

// Reads and replaces all listeners of a signal without knowing its argument types.
class IListenerProperty {
public:
    virtual ~IListenerProperty() = default;
    virtual Engine::Value listener() = 0;  // never empty: a signal without listeners first gets one that does nothing
    virtual void SetListener(const Engine::Value& listeners) = 0;  // throws InvalidCastError if they take other arguments
};

// A signal that calls its remaining listeners even if one throws. The exception is passed to OnExceptionEvent() if the signal has no
// arguments, and is ignored otherwise. A once-listener that is added by another once-listener is removed without being called.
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
        static const Callback nothing = [](A...) {};
        if (Listener.IsEmpty()) Listener.Add(nothing);
        return Listener.All();
    }
    void SetListener(const Engine::Value& listeners) override {
        const auto* callbacks = listeners.As<Callbacks>();
        if (!callbacks && !listeners.IsNull()) throw Engine::InvalidCastError("these are no listeners of this signal");
        Listener.Set(callbacks ? *callbacks : Callbacks());
    }

    Engine::SharedCallbackList<A...> Listener, OnceListener;  // unlike AddListener(), their Add() allows duplicates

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

// A signal with additional listeners that are called only once at the end of the frame, even if it was dispatched several times.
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

// Dispatches a signal once at the end of the frame, however often this was requested.
struct SignalExtensions {
    static void DispatchOnEOF(Engine::Signal<>& signal);
    static void DispatchOnEOF(Utils::SignalWithEOF& signal) { AGame::AddEOFCallback({&signal, &Utils::SignalWithEOF::Dispatch}); }
};

}  // namespace Orvik::Core::GlobalManager
