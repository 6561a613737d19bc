#pragma once
#include "engine/content/DataAsset.h"
#include "engine/core/Signal.h"
#include "engine/core/TypeBuilder.h"

namespace Kelmar::Utils {

// An asset that contains a signal. The sender and the listeners refer to this asset instead of each other.
template <class... A> class ASignalHolder : public Engine::DataAsset {
public:
    using Listener = Engine::Callback<void(A...)>;
    static void Describe(Engine::TypeBuilder<ASignalHolder>& type) {
        type.template Name<A...>("Kelmar.Utils.ASignalHolder").template Base<DataAsset>();
    }

    Engine::Signal<A...>& Signal() { return _signal; }
    void AddListener(Listener listener) { _signal.AddListener(std::move(listener)); }
    void RemoveListener(const Listener& listener) { _signal.RemoveListener(listener); }
    void RemoveAllListeners() { _signal.RemoveAllListeners(); }
    void Dispatch(A... arguments) { _signal.Dispatch(arguments...); }

private:
    Engine::Signal<A...> _signal;
};

class SignalHolder : public ASignalHolder<> {
public:
    static void Describe(Engine::TypeBuilder<SignalHolder>& type);
};

}  // namespace Kelmar::Utils
