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

// Gives a variable a new value, and restores the previous value when the scope is left.
template <class T> class ScopedValue {
public:
    ScopedValue(T& variable, T newValue) : _variable(variable), _previousValue(std::exchange(variable, std::move(newValue))) {}
    ScopedValue(const ScopedValue&) = delete;
    ScopedValue& operator=(const ScopedValue&) = delete;
    ~ScopedValue() { _variable = std::move(_previousValue); }

private:
    T& _variable;
    T _previousValue;
};

}  // namespace Engine
