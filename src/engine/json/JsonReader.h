#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Error.h"
#include "engine/json/Json.h"

namespace Engine {

// The text of the error is the reason, usually after the path to the value, such as "main.lvS.wp[3].e".
class JsonError : public Error {
public:
    using Error::Error;
    std::string_view Kind() const override { return "JsonError"; }
};

// Reads JSON text token by token. Throws a JsonError if the next token is not of the expected kind. A syntax error throws when the reader
// reaches it, so that everything before the error can be used.
class JsonReader {
public:
    explicit JsonReader(std::string_view text) : _tokens(ScanJson(text)) {}
    explicit JsonReader(JsonTokens tokens) : _tokens(std::move(tokens)) {}

    bool IsAtEnd() const { return _next == _tokens.size(); }
    const JsonToken& Peek() const {
        _currentToken = _next;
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
        return std::string(_tokens[_currentToken].Text);
    }
    // If the next value is an object whose first member has this key and a text, returns the text. Otherwise returns an empty text.
    std::string_view PeekFirstMember(std::string_view key) const;
    void Skip();                                    // skips the next value, including all values in it
    std::size_t Position() const { return _next; }  // index of the next token
    // Continues after the value that begins at the given position. Returns false if this value contains a syntax error.
    bool TrySkipValueAt(std::size_t position);
    // Throws a JsonError with the reason and, unless StopReportingPaths() was called, the path to the token that was peeked or consumed
    // last.
    [[noreturn]] void Fail(std::string_view reason) const;
    void StopReportingPaths() { _reportsPaths = false; }  // further errors contain only the reason, because finding the path is slow

private:
    [[noreturn]] void FailAtEnd() const;
    [[noreturn]] void FailUnexpected(JsonKind expected) const;
    std::string Path() const;

    JsonTokens _tokens;
    std::size_t _next = 0;
    mutable std::size_t _currentToken = 0;
    bool _reportsPaths = true;
};

}  // namespace Engine
