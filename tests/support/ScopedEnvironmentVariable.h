#pragma once
#include <stdlib.h>

#include <optional>
#include <string>

// Gives a variable of the process another value, until it goes.
class ScopedEnvironmentVariable {
public:
    ScopedEnvironmentVariable(const char* name, const std::string& value) : _name(name) {
        if (const char* before = getenv(name)) _previousValue = before;
        Set(value);
    }
    ~ScopedEnvironmentVariable() { _previousValue ? Set(*_previousValue) : static_cast<void>(unsetenv(_name)); }
    ScopedEnvironmentVariable(const ScopedEnvironmentVariable&) = delete;
    ScopedEnvironmentVariable& operator=(const ScopedEnvironmentVariable&) = delete;

    void Set(const std::string& value) { setenv(_name, value.c_str(), 1); }

private:
    const char* _name;
    std::optional<std::string> _previousValue;
};
