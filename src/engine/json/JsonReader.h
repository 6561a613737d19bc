#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Error.h"
#include "engine/json/Json.h"

namespace Engine {

class JsonError : public Error {  // names the path to the value, such as "main.lvS.wp[3].e", and the reason
public:
    using Error::Error;
    std::string_view Kind() const override { return "JsonError"; }
};

// Reads JSON text token by token and throws a JsonError if the next token is not of the expected kind. A syntax error is thrown only
// when reading has arrived there, so that everything before it can be used.
class JsonReader {
public:
    explicit JsonReader(std::string_view text) : _tokens(ScanJson(text)) {}
    explicit JsonReader(JsonTokens tokens) : _tokens(std::move(tokens)) {}

    bool IsAtEnd() const { return _next == _tokens.size(); }
    const JsonToken& Peek() const {
        _lastPeeked = _next;
        if (IsAtEnd() || _tokens[_next].Kind == JsonKind::SyntaxError) FailAtEnd();
        return _tokens[_next];
    }
    const JsonToken& Consume(JsonKind kind) {
        const JsonToken& token = Peek();
        if (token.Kind != kind) FailUnexpected(kind);
        ++_next;
        return token;
    }
    std::string ConsumeText() {
        Consume(JsonKind::Text);
        return std::string(_tokens[_lastPeeked].Text);
    }
    std::string_view PeekFirstMember(std::string_view key) const;  // the text of `key` if the next value is an object that begins with it
    void Skip();                                                   // one value with everything in it
    std::size_t Position() const { return _next; }                 // index of the next token
    bool ContinueAfter(std::size_t position);                      // skips the value that begins there; false: the text breaks off in it
    [[noreturn]] void Fail(std::string_view reason) const;         // throws, with the path to the token last peeked or taken
    void OmitPaths() { _omitsPaths = true; }                       // later errors say only the reason: finding the path is slow

private:
    [[noreturn]] void FailAtEnd() const;
    [[noreturn]] void FailUnexpected(JsonKind expected) const;
    std::string Path() const;

    JsonTokens _tokens;
    std::size_t _next = 0;
    mutable std::size_t _lastPeeked = 0;
    bool _omitsPaths = false;
};

}  // namespace Engine
