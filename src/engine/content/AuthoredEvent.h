#pragma once
#include <string>
#include <vector>

#include "engine/core/Signal.h"
#include "engine/core/TypeBuilder.h"

namespace Engine {

struct AuthoredArgument {  // an int, float, bool or string, or empty
    Value Content;
};
void WriteJson(JsonWriter& writer, const AuthoredArgument& argument);
void ReadJson(JsonReader& reader, AuthoredArgument& argument);

// A call that is authored in content, such as { "_Target": "#Door", "_Operation": "Open", "_Argument": 2 }. The type of the target, or
// of one of its components, must have declared the operation with TypeBuilder::Call.
struct AuthoredCall {
    static void Describe(TypeBuilder<AuthoredCall>& type);
    void Run(const Value& eventArgument) const;  // passed on if the call has no argument of its own

    Ref<Object> _Target;
    std::string _Operation;
    AuthoredArgument _Argument;
};

// A content check: reports the object's calls whose target has no such operation.
void CheckCalls(const Object& object, std::vector<std::string>& errors);

// An event that runs the calls authored in content, then the listeners added by code.
template <class... A> class AuthoredEvent {
public:
    static void Describe(TypeBuilder<AuthoredEvent>& type) {
        type.Name("Engine.AuthoredEvent").template StoredAs<&AuthoredEvent::_calls>();
    }

    void Invoke(A... arguments) {
        Value eventArgument;
        if constexpr (sizeof...(A) == 1) eventArgument = Value(arguments...);
        for (std::size_t i = 0; i < _calls.size(); ++i)
            AuthoredCall(_calls[i]).Run(eventArgument);  // runs a copy, because a call may destroy the owner of this event
        _listeners.Dispatch(arguments...);
    }
    Signal<A...>& Listeners() { return _listeners; }

private:
    std::vector<AuthoredCall> _calls;
    Signal<A...> _listeners;
};

}  // namespace Engine
