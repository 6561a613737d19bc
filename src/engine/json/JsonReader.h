#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Error.h"
#include "engine/json/Json.h"

namespace Engine {

class JsonError : public Error {  // the path to the value, such as "main.lvS.wp[3].e", and the reason
public:
    using Error::Error;
    std::string_view Kind() const override { return "JsonError"; }
};

// Reads JSON text in its order, one token after the other. Whatever does not fit throws a JsonError; what was read before stays.
// A broken or cut-off text is noticed where it breaks, not before.
class JsonReader {
public:
    explicit JsonReader(std::string_view text) : _tokens(ScanJson(text)) {}
    explicit JsonReader(JsonTokens tokens) : _tokens(std::move(tokens)) {}

    bool IsAtEnd() const { return _next == _tokens.size(); }
    const JsonToken& Peek() const {
        _seen = _next;
        if (IsAtEnd() || _tokens[_next].Kind == JsonKind::Broken) FailAtEnd();
        return _tokens[_next];
    }
    const JsonToken& Take(JsonKind kind) {
        const JsonToken& token = Peek();
        if (token.Kind != kind) FailAtKind(kind);
        ++_next;
        return token;
    }
    std::string TakeText() {
        Take(JsonKind::Text);
        return std::string(_tokens[_seen].Text);
    }
    std::string_view PeekFirst(std::string_view key) const;  // the text under it when the next value is an object that begins with it
    void Skip();                                             // one whole value
    std::size_t Position() const { return _next; }
    bool GoBehind(std::size_t position);                    // the value that begins there; false: the text breaks in it
    [[noreturn]] void Fail(std::string_view reason) const;  // about the token last looked at or taken
    void OmitPlaces() { _omitsPlaces = true; }              // errors from now on say no path, which takes long to find

private:
    [[noreturn]] void FailAtEnd() const;
    [[noreturn]] void FailAtKind(JsonKind expected) const;
    std::string Path() const;

    JsonTokens _tokens;
    std::size_t _next = 0;
    mutable std::size_t _seen = 0;
    bool _omitsPlaces = false;
};

}  // namespace Engine
