#pragma once
#include <algorithm>
#include <exception>
#include <vector>

#include "engine/core/Callback.h"
#include "engine/core/Signal.h"
#include "engine/core/Type.h"
#include "engine/core/Value.h"
#include "framework/core/AGame.h"

namespace Orvik::Utils::Signals {

using Arguments = std::vector<Engine::Value>;

// What all safe signals share: listeners that hear of every dispatch, whatever its arguments are. They are called without a guard.
class BaseSafeSignal {
public:
    using BaseCallback = Engine::Callback<void(BaseSafeSignal&, const Arguments&)>;
    static Engine::CallbackList<const std::exception&>& OnExceptionEvent();  // errors of the listeners of SafeSignal<>

    virtual ~BaseSafeSignal() = default;
    virtual void Dispatch(const Arguments& arguments);
    void AddListener(BaseCallback callback) { AddNew(BaseListener, std::move(callback)); }
    void AddOnce(BaseCallback callback) { AddNew(OnceBaseListener, std::move(callback)); }
    void RemoveListener(const BaseCallback& callback) { RemoveLatest(BaseListener, callback); }
    virtual void RemoveAllListeners();
    virtual std::vector<const void*> GetTypes() const { return {}; }  // Engine::TypeKey of each argument

    std::vector<BaseCallback> BaseListener, OnceBaseListener;

protected:
    static void LogException(const std::exception& error);
    template <class Callback> static void AddNew(std::vector<Callback>& list, Callback callback) {
        if (std::find(list.begin(), list.end(), callback) == list.end()) list.push_back(std::move(callback));
    }
    template <class Callback> static void RemoveLatest(std::vector<Callback>& list, const Callback& callback) {
        if (const auto found = std::find(list.rbegin(), list.rend(), callback); found != list.rend()) list.erase(std::next(found).base());
    }
};

// A signal whose listeners cannot stop each other: an error ends only the call that raised it. Without arguments it goes to
// OnExceptionEvent, with arguments it is dropped. A once-listener that is added by one is forgotten uncalled.
template <class... A> class SafeSignal : public BaseSafeSignal {
public:
    using Callback = Engine::Callback<void(A...)>;
    using BaseSafeSignal::AddListener;
    using BaseSafeSignal::AddOnce;
    using BaseSafeSignal::RemoveListener;

    void AddListener(Callback callback) { AddNew(Listener, std::move(callback)); }
    void AddOnce(Callback callback) { AddNew(OnceListener, std::move(callback)); }
    void RemoveListener(const Callback& callback) { RemoveLatest(Listener, callback); }
    void Dispatch(A... arguments) {
        CallAll(Listener, arguments...);
        CallAll(OnceListener, arguments...);
        OnceListener.clear();
        BaseSafeSignal::Dispatch(Arguments{Engine::Value(arguments)...});
    }
    void RemoveAllListeners() override {
        Listener.clear();
        OnceListener.clear();
        BaseSafeSignal::RemoveAllListeners();
    }
    std::vector<const void*> GetTypes() const override { return {Engine::TypeKey<A>()...}; }

    std::vector<Callback> Listener, OnceListener;  // who adds here may add one twice

private:
    static void CallAll(std::vector<Callback> listeners, const A&... arguments) {  // as the list stands now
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
    void AddEOFListener(Engine::Callback<void()> callback) {
        if (!EOFListener.Contains(callback)) EOFListener.Add(std::move(callback));
    }
    void RemoveEOFListener(const Engine::Callback<void()>& callback) { EOFListener.Remove(callback); }
    void Dispatch() {
        AGame::AddEOFCallback({this, &SignalWithEOF::CallEOFListener});
        Signal::Dispatch();
    }
    void RemoveAllListeners() {
        EOFListener.Clear();
        Signal::RemoveAllListeners();
    }
    Engine::CallbackList<> EOFListener;

private:
    void CallEOFListener() { EOFListener(); }
};

}  // namespace Orvik::Core::Utils

namespace Orvik::Core::GlobalManager {

// The dispatch waits for the end of the frame and then comes once.
struct SignalExtensions {
    static void DispatchOnEOF(Utils::SignalWithEOF& signal) { AGame::AddEOFCallback({&signal, &Utils::SignalWithEOF::Dispatch}); }
};

}  // namespace Orvik::Core::GlobalManager
