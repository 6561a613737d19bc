#pragma once
#include <stdlib.h>

#include <optional>
#include <string>

// Changes an environment variable of this process. The destructor restores the previous value.
class ScopedEnvironmentVariable {
public:
    ScopedEnvironmentVariable(const char* name, const std::string& value) : _name(name) {
        if (const char* previousValue = getenv(name)) _previousValue = previousValue;
        Set(value);
    }
    ~ScopedEnvironmentVariable() {
        if (_previousValue)
            Set(*_previousValue);
        else
            unsetenv(_name);
    }
    ScopedEnvironmentVariable(const ScopedEnvironmentVariable&) = delete;
    ScopedEnvironmentVariable& operator=(const ScopedEnvironmentVariable&) = delete;

    void Set(const std::string& value) { setenv(_name, value.c_str(), 1); }

private:
    const char* _name;
    std::optional<std::string> _previousValue;  // nullopt if the variable did not exist
};
