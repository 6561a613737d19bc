#pragma once
#include <utility>

namespace Engine {

// Calls a function when the scope is left, also if an exception leaves the scope.
template <class F> class ScopeExit {
public:
    explicit ScopeExit(F function) : _function(std::move(function)) {}
    ScopeExit(const ScopeExit&) = delete;
    ScopeExit& operator=(const ScopeExit&) = delete;
    ~ScopeExit() { _function(); }

private:
    F _function;
};

}  // namespace Engine
