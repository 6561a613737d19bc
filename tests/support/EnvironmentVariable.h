#pragma once
#include <stdlib.h>

#include <optional>
#include <string>

// Gives a variable of the process another value, until it goes.
class EnvironmentVariable {
public:
    EnvironmentVariable(const char* name, const std::string& value) : _name(name) {
        if (const char* before = getenv(name)) _before = before;
        Set(value);
    }
    ~EnvironmentVariable() { _before ? Set(*_before) : static_cast<void>(unsetenv(_name)); }
    EnvironmentVariable(const EnvironmentVariable&) = delete;
    EnvironmentVariable& operator=(const EnvironmentVariable&) = delete;

    void Set(const std::string& value) { setenv(_name, value.c_str(), 1); }

private:
    const char* _name;
    std::optional<std::string> _before;
};
