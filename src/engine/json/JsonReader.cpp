#include "engine/json/JsonReader.h"

#include <optional>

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

// Finds the member of the object that contains the token at `tokenIndex`, and returns the index of its key. Returns nullopt if no member
// contains the token, for example because it is the closing bracket.
std::optional<std::uint32_t> FindMemberKey(const std::vector<JsonToken>& tokens, std::uint32_t objectIndex, std::size_t tokenIndex) {
    std::uint32_t keyIndex = objectIndex + 1;
    while (keyIndex + 1 < tokens.size() && tokens[keyIndex].Kind == JsonKind::Key) {
        const JsonValue value{&tokens, keyIndex + 1};
        if (tokenIndex < value.IndexAfter()) return keyIndex;
        keyIndex = value.IndexAfter();
    }
    return {};
}

struct ArrayItem {
    std::uint32_t TokenIndex;  // index of the item's first token
    int ItemIndex;             // index in the array
};
// Finds the item of the array that contains the token at `tokenIndex`. Returns nullopt if no item contains the token, for example because
// the token is the closing bracket.
std::optional<ArrayItem> FindItemContaining(const std::vector<JsonToken>& tokens, std::uint32_t arrayIndex, std::size_t tokenIndex) {
    ArrayItem item{.TokenIndex = arrayIndex + 1, .ItemIndex = 0};
    while (item.TokenIndex < tokens.size()) {
        const std::uint32_t nextTokenIndex = JsonValue{&tokens, item.TokenIndex}.IndexAfter();
        if (tokenIndex < nextTokenIndex) {
            const bool isClosingBracket = tokens[item.TokenIndex].Kind == JsonKind::ArrayEnd;
            return isClosingBracket ? std::nullopt : std::optional(item);
        }
        item = {.TokenIndex = nextTokenIndex, .ItemIndex = item.ItemIndex + 1};
    }
    return {};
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
    if (TrySkipValueAt(_next)) return;
    _next = _tokens.size() - 1;  // the last token is the syntax error
    Peek();                      // throws a JsonError with its message
}

bool JsonReader::TrySkipValueAt(std::size_t position) {
    if (position >= _tokens.size()) return false;
    const JsonToken& token = _tokens[position];
    if (token.Kind == JsonKind::SyntaxError) return false;

    // Objects and arrays end with their closing token. All other values are a single token.
    if (!IsContainer(token.Kind)) {
        _next = position + 1;
        return true;
    }
    if (!token.IsClosed()) return false;
    _next = token.EndIndex + 1;
    return true;
}

void JsonReader::Fail(std::string_view reason) const {
    std::string text = _reportsPaths ? Path() : "";
    if (!text.empty()) text += ": ";
    throw JsonError(text.append(reason));
}

// Returns the path from the outermost value to the token that was peeked last. Only errors need the path, so the search may be slow.
std::string JsonReader::Path() const {
    std::string path;

    // Begin with the outermost value. In each round, continue with the member or item that contains the current token.
    std::uint32_t valueIndex = 0;
    while (valueIndex < _currentToken && IsContainer(_tokens[valueIndex].Kind)) {
        const bool isObject = _tokens[valueIndex].Kind == JsonKind::ObjectBegin;
        if (isObject) {
            const std::optional<std::uint32_t> keyIndex = FindMemberKey(_tokens, valueIndex, _currentToken);
            if (!keyIndex) break;
            if (!path.empty()) path += '.';
            path += _tokens[*keyIndex].Text;
            valueIndex = *keyIndex + 1;
        } else {
            const std::optional<ArrayItem> item = FindItemContaining(_tokens, valueIndex, _currentToken);
            if (!item) break;
            path += '[' + std::to_string(item->ItemIndex) + ']';
            valueIndex = item->TokenIndex;
        }
    }
    return path;
}

}  // namespace Engine
