#pragma once
#include <exception>
#include <vector>

#include "engine/core/BaseSignal.h"
#include "engine/core/Error.h"
#include "framework/core/AGame.h"

namespace Orvik::Utils::Signals {

using Arguments = Engine::BaseSignal::Arguments;

// What the safe signals share. The base listeners are called without a guard.
class BaseSafeSignal : public Engine::BaseSignal {
public:
    static Engine::SharedCallbackList<const std::exception&>& OnExceptionEvent();  // errors of the listeners of SafeSignal<>

protected:
    static void LogException(const std::exception& error);
};

// The listeners as one value, for whoever does not know their kind.
class IListenerProperty {
public:
    virtual ~IListenerProperty() = default;
    virtual Engine::Value listener() = 0;                          // a signal without listeners gets one that does nothing
    virtual void SetListener(const Engine::Value& listeners) = 0;  // replaces them; those of another kind: InvalidCastError
};

// A signal whose listeners cannot stop each other: an error ends only the call that raised it. Without arguments it goes to
// OnExceptionEvent, with arguments it is dropped. A once-listener that is added by one is forgotten uncalled.
template <class... A> class SafeSignal : public BaseSafeSignal, public virtual IListenerProperty {
public:
    using Callback = Engine::Callback<void(A...)>;
    using Callbacks = std::vector<Callback>;
    using BaseSafeSignal::AddListener;
    using BaseSafeSignal::AddOnce;
    using BaseSafeSignal::Dispatch;
    using BaseSafeSignal::RemoveListener;

    void AddListener(Callback callback) { Listener.AddNew(std::move(callback)); }
    void AddOnce(Callback callback) { OnceListener.AddNew(std::move(callback)); }
    void RemoveListener(const Callback& callback) { Listener.Remove(callback); }
    void Dispatch(A... arguments) {
        const Engine::Ref<BaseSafeSignal> self(this);  // a listener may end the signal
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
        if (!callbacks && !listeners.IsNone()) throw Engine::InvalidCastError("these are no listeners of this signal");
        Listener.Set(callbacks ? *callbacks : Callbacks());
    }

    Engine::SharedCallbackList<A...> Listener, OnceListener;  // whoever adds here may add one twice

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

// A signal with listeners that are called once at the end of the frame, however often it was dispatched.
class SignalWithEOF : public Engine::Signal<>, public Engine::Living {
public:
    void AddEOFListener(Engine::Callback<void()> callback) { EOFListener.AddNew(std::move(callback)); }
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

// The dispatch waits for the end of the frame and then comes once.
struct SignalExtensions {
    static void DispatchOnEOF(Engine::Signal<>& signal);
    static void DispatchOnEOF(Utils::SignalWithEOF& signal) { AGame::AddEOFCallback({&signal, &Utils::SignalWithEOF::Dispatch}); }
};

}  // namespace Orvik::Core::GlobalManager
