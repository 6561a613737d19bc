#include "engine/json/JsonReader.h"

#include <algorithm>

#include "engine/json/JsonValue.h"

namespace Engine {
namespace {

std::string_view NameOfKind(JsonKind kind) {
    switch (kind) {
        case JsonKind::ObjectBegin:
            return "an object";
        case JsonKind::ArrayBegin:
            return "an array";
        case JsonKind::ObjectEnd:
        case JsonKind::ArrayEnd:
            return "the end";
        case JsonKind::Key:
            return "a key";
        case JsonKind::Text:
            return "a text";
        case JsonKind::Integer:
            return "a whole number";
        case JsonKind::Decimal:
            return "a number";
        case JsonKind::Bool:
            return "true or false";
        case JsonKind::Null:
            return "null";
        case JsonKind::SyntaxError:
            break;
    }
    return "nothing";
}

bool IsBegin(JsonKind kind) { return kind == JsonKind::ObjectBegin || kind == JsonKind::ArrayBegin; }

}  // namespace

void JsonReader::FailAtEnd() const { Fail(IsAtEnd() ? "the text has ended" : _tokens[_next].Text); }
void JsonReader::FailUnexpected(JsonKind expected) const {
    Fail(std::string(NameOfKind(expected)) + " is expected, not " + std::string(NameOfKind(_tokens[_next].Kind)));
}

std::string_view JsonReader::PeekFirstMember(std::string_view key) const {
    if (_next + 2 >= _tokens.size() || _tokens[_next].Kind != JsonKind::ObjectBegin) return {};
    const JsonToken &first = _tokens[_next + 1], &value = _tokens[_next + 2];
    const bool isFound = first.Kind == JsonKind::Key && first.Text == key && value.Kind == JsonKind::Text;
    return isFound ? value.Text : std::string_view();
}

void JsonReader::Skip() {
    const JsonToken& token = Peek();
    if (!IsBegin(token.Kind)) {
        ++_next;
    } else if (token.EndIndex > _next) {
        _next = token.EndIndex + 1;
    } else {  // the text breaks off within this value; Peek() throws the syntax error
        _next = _tokens.size() - 1;
        Peek();
    }
}

bool JsonReader::ContinueAfter(std::size_t position) {
    if (position >= _tokens.size() || _tokens[position].Kind == JsonKind::SyntaxError) return false;
    const bool isContainer = IsBegin(_tokens[position].Kind);
    if (isContainer && _tokens[position].EndIndex <= position) return false;
    _next = (isContainer ? _tokens[position].EndIndex : position) + 1;
    return true;
}

void JsonReader::Fail(std::string_view reason) const {
    std::string text = _omitsPaths ? "" : Path();
    if (!text.empty()) text += ": ";
    throw JsonError(text.append(reason));
}

// Descends from the root to the token that was peeked last. This is slow, but only errors need it.
std::string JsonReader::Path() const {
    std::string path;
    std::uint32_t container = 0;
    while (container < _lastPeeked && IsBegin(_tokens[container].Kind)) {
        const bool isObject = _tokens[container].Kind == JsonKind::ObjectBegin;
        const std::uint32_t keyLength = isObject ? 1 : 0;  // in objects, a key precedes each value
        const auto indexAfter = [&](std::uint32_t entry) { return JsonValue{&_tokens, entry + keyLength}.IndexAfter(); };

        // Find the member or item that contains the token.
        std::uint32_t entry = container + 1;
        int index = 0;
        while (entry + keyLength < _tokens.size() && indexAfter(entry) <= _lastPeeked) {
            entry = indexAfter(entry);
            ++index;
        }
        const JsonKind kind = _tokens[std::min<std::size_t>(entry, _tokens.size() - 1)].Kind;
        const bool isEntry = isObject ? kind == JsonKind::Key : kind != JsonKind::ArrayEnd;
        if (!isEntry) return path;  // the token closes the container, or the text breaks off before it

        if (isObject) {
            if (!path.empty()) path += '.';
            path += _tokens[entry].Text;
        } else {
            path += '[' + std::to_string(index) + ']';
        }
        container = entry + keyLength;
        if (container >= _tokens.size()) return path;
    }
    return path;
}

}  // namespace Engine
