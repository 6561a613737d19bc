#include "engine/json/JsonReader.h"

#include <algorithm>

#include "engine/json/JsonValue.h"

namespace Engine {
namespace {

std::string_view DescribeKind(JsonKind kind) {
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

bool IsContainer(JsonKind kind) { return kind == JsonKind::ObjectBegin || kind == JsonKind::ArrayBegin; }

// A member of an object, or an item of an array.
struct Entry {
    std::uint32_t FirstToken;  // index of the key of a member, or of the item itself
    int Index;                 // position in the object or array
};

// Finds the entry of the object or array that contains the token at `tokenIndex`.
Entry FindEntry(const std::vector<JsonToken>& tokens, std::uint32_t containerIndex, std::size_t tokenIndex) {
    const std::uint32_t keyTokenCount = tokens[containerIndex].Kind == JsonKind::ObjectBegin ? 1 : 0;
    Entry entry{.FirstToken = containerIndex + 1, .Index = 0};
    while (entry.FirstToken + keyTokenCount < tokens.size()) {
        const std::uint32_t entryEnd = JsonValue{&tokens, entry.FirstToken + keyTokenCount}.IndexAfter();
        if (entryEnd > tokenIndex) break;
        entry = {.FirstToken = entryEnd, .Index = entry.Index + 1};
    }
    return entry;
}

}  // namespace

void JsonReader::FailAtEnd() const {
    const std::string_view reason = IsAtEnd() ? "the text has ended" : _tokens[_next].Text;  // the message of the SyntaxError
    Fail(reason);
}
void JsonReader::FailUnexpected(JsonKind expected) const {
    Fail(std::string(DescribeKind(expected)) + " is expected, not " + std::string(DescribeKind(_tokens[_next].Kind)));
}

std::string_view JsonReader::PeekFirstMember(std::string_view key) const {
    if (_next + 2 >= _tokens.size() || _tokens[_next].Kind != JsonKind::ObjectBegin) return {};
    const JsonToken& firstKey = _tokens[_next + 1];
    const JsonToken& value = _tokens[_next + 2];
    const bool isFound = firstKey.Kind == JsonKind::Key && firstKey.Text == key && value.Kind == JsonKind::Text;
    return isFound ? value.Text : std::string_view();
}

void JsonReader::Skip() {
    Peek();
    if (ContinueAfter(_next)) return;
    _next = _tokens.size() - 1;  // the last token is the syntax error
    Peek();                      // throws a JsonError with its message
}

bool JsonReader::ContinueAfter(std::size_t position) {
    if (position >= _tokens.size()) return false;
    const JsonToken& token = _tokens[position];
    if (token.Kind == JsonKind::SyntaxError) return false;

    // A number, text or other simple value is a single token.
    if (!IsContainer(token.Kind)) {
        _next = position + 1;
        return true;
    }

    // An object or array ends with its closing bracket, which is missing if there is a syntax error before it.
    const bool isComplete = token.EndIndex != 0;
    if (isComplete) _next = token.EndIndex + 1;
    return isComplete;
}

void JsonReader::Fail(std::string_view reason) const {
    std::string text = _omitsPaths ? "" : Path();
    if (!text.empty()) text += ": ";
    throw JsonError(text.append(reason));
}

// Returns the path from the outermost value to the token that was peeked last. Only errors need the path, so the search may be slow.
std::string JsonReader::Path() const {
    std::string path;

    // Begin with the outermost value. In each round, continue with the member or item that contains the current token.
    std::size_t valueIndex = 0;
    while (valueIndex < _currentToken && IsContainer(_tokens[valueIndex].Kind)) {
        const Entry entry = FindEntry(_tokens, static_cast<std::uint32_t>(valueIndex), _currentToken);
        const std::size_t lastToken = _tokens.size() - 1;  // FirstToken may be greater if the reader is at the end of the text
        const JsonToken& firstToken = _tokens[std::min<std::size_t>(entry.FirstToken, lastToken)];

        const bool isObject = _tokens[valueIndex].Kind == JsonKind::ObjectBegin;
        if (isObject) {
            if (firstToken.Kind != JsonKind::Key) break;  // no member contains the current token, for example a closing bracket
            if (!path.empty()) path += '.';
            path += firstToken.Text;
            valueIndex = entry.FirstToken + 1;
        } else {
            if (firstToken.Kind == JsonKind::ArrayEnd) break;  // no item contains the current token
            path += '[' + std::to_string(entry.Index) + ']';
            valueIndex = entry.FirstToken;
        }
    }
    return path;
}

}  // namespace Engine
