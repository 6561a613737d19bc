#pragma once
#include <concepts>

namespace Engine {

// Refers to a lambda or another callable without copying it. Do not call a FunctionRef after its callable was destroyed.
template <class Signature> class FunctionRef;

template <class... A> class FunctionRef<void(A...)> {
public:
    template <class F>
    requires std::invocable<const F&, A...> FunctionRef(const F& function)
        : _function(&function), _call([](const void* function, A... arguments) { (*static_cast<const F*>(function))(arguments...); }) {}
    void operator()(A... arguments) const { _call(_function, arguments...); }

private:
    const void* _function;
    void (*_call)(const void* function, A... arguments);
};

}  // namespace Engine
