#pragma once
#include <string>
#include <vector>

#include "engine/core/Signal.h"
#include "engine/core/TypeBuilder.h"

namespace Engine {

struct AuthoredArgument {  // a whole number, a decimal, a flag, a text or nothing
    Value Content;
};
void WriteJson(JsonWriter& writer, const AuthoredArgument& argument);
void ReadJson(JsonReader& reader, AuthoredArgument& argument);

// { "_Target": "#Door", "_Operation": "Open", "_Argument": 2 }: the operation is one that the type of the target, or of one of its
// components, names with Call.
struct AuthoredCall {
    static void Describe(TypeBuilder<AuthoredCall>& type);
    void Run(const Value& given) const;  // given: what the event brings, for a call without argument of its own

    Ref<Object> _Target;
    std::string _Operation;
    AuthoredArgument _Argument;
};

// Part of the check of all content: the targets of an object's calls have the operations.
void CheckCalls(const Object& object, std::vector<std::string>& faults);

// What content wires up: calls by name, then the listeners.
template <class... A> class AuthoredEvent {
public:
    static void Describe(TypeBuilder<AuthoredEvent>& type) { type.Name("Engine.AuthoredEvent").template Whole<&AuthoredEvent::_calls>(); }

    void Invoke(A... arguments) {
        Value given;
        if constexpr (sizeof...(A) == 1) given = Value(arguments...);
        for (std::size_t i = 0; i < _calls.size(); ++i) AuthoredCall(_calls[i]).Run(given);  // a copy: the caller may die in its own call
        _listeners.Dispatch(arguments...);
    }
    Signal<A...>& Listeners() { return _listeners; }

private:
    std::vector<AuthoredCall> _calls;
    Signal<A...> _listeners;
};

}  // namespace Engine
