#pragma once
#include <string>
#include <vector>

#include "engine/core/Signal.h"
#include "engine/core/TypeBuilder.h"

namespace Engine {

struct AuthoredArgument {
    Value Content;  // an int, float, bool or string; null if the JSON file sets no argument
};
void WriteJson(JsonWriter& writer, const AuthoredArgument& argument);
void ReadJson(JsonReader& reader, AuthoredArgument& argument);

// A function call that is written in a JSON file, such as { "_Target": "#Door", "_Operation": "Open", "_Argument": 2 }. The class of the
// target, or of one of its components, must register the operation with TypeBuilder::Callable().
struct AuthoredCall {
    static void Describe(TypeBuilder<AuthoredCall>& type);
    // Calls the operation with _Argument, or with eventArgument if _Argument is null. Does nothing if _Target is null.
    void Run(const Value& eventArgument) const;

    Ref<Object> _Target;
    std::string _Operation;
    AuthoredArgument _Argument;
};

// Reports every AuthoredCall in the object's fields whose operation neither the target nor a component of the target has. Calls without a
// target are skipped.
void CheckCalls(const Object& object, std::vector<std::string>& errors);

// An event that first runs the calls from the JSON file, then the listeners that code has added.
template <class... A> class AuthoredEvent {
public:
    static void Describe(TypeBuilder<AuthoredEvent>& type) {
        type.Name("Engine.AuthoredEvent").template StoredAs<&AuthoredEvent::_calls>();
    }

    void Invoke(A... arguments) {
        Value eventArgument;
        if constexpr (sizeof...(A) == 1) eventArgument = Value(arguments...);
        for (std::size_t i = 0; i < _calls.size(); ++i) {
            const AuthoredCall call = _calls[i];  // a copy, which stays valid even if the operation changes _calls
            call.Run(eventArgument);
        }
        _listeners.Dispatch(arguments...);
    }
    Signal<A...>& Listeners() { return _listeners; }

private:
    std::vector<AuthoredCall> _calls;
    Signal<A...> _listeners;
};

}  // namespace Engine
