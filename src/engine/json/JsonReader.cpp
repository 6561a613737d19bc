#include "engine/json/JsonReader.h"

#include <algorithm>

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
        case JsonKind::Broken:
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

std::string_view JsonReader::PeekFirst(std::string_view key) const {
    if (_next + 2 >= _tokens.size() || _tokens[_next].Kind != JsonKind::ObjectBegin) return {};
    const JsonToken &first = _tokens[_next + 1], &value = _tokens[_next + 2];
    const bool isFound = first.Kind == JsonKind::Key && first.Text == key && value.Kind == JsonKind::Text;
    return isFound ? value.Text : std::string_view();
}

void JsonReader::Skip() {
    const JsonToken& token = Peek();
    if (!IsBegin(token.Kind)) {
        ++_next;
    } else if (token.End > _next) {
        _next = token.End + 1;
    } else {  // the text breaks off within this value; Peek() throws the syntax error
        _next = _tokens.size() - 1;
        Peek();
    }
}

bool JsonReader::ContinueAfter(std::size_t position) {
    if (position >= _tokens.size() || _tokens[position].Kind == JsonKind::Broken) return false;
    const bool isContainer = IsBegin(_tokens[position].Kind);
    if (isContainer && _tokens[position].End <= position) return false;
    _next = (isContainer ? _tokens[position].End : position) + 1;
    return true;
}

void JsonReader::Fail(std::string_view reason) const {
    std::string text = _omitsPaths ? "" : Path();
    if (!text.empty()) text += ": ";
    throw JsonError(text.append(reason));
}

// Descends from the root to the token that was peeked last. This is slow, but only errors need it.
std::string JsonReader::Path() const {
    const auto after = [this](std::size_t value) -> std::size_t {  // if the text breaks off within the value, it ends with the text
        if (!IsBegin(_tokens[value].Kind)) return value + 1;
        return _tokens[value].End > value ? _tokens[value].End + 1 : _tokens.size();
    };
    std::string path;
    std::size_t container = 0;
    while (container < _lastPeeked && IsBegin(_tokens[container].Kind)) {
        const std::size_t step = _tokens[container].Kind == JsonKind::ObjectBegin ? 1 : 0;  // in objects, a key precedes each value
        std::size_t value = container + 1 + step;
        int index = 0;
        for (; value < _tokens.size() && after(value) <= _lastPeeked; ++index) value = after(value) + step;
        const JsonKind item = _tokens[std::min(value - step, _tokens.size() - 1)].Kind;
        if (item == JsonKind::ArrayEnd || (step == 1 && item != JsonKind::Key)) return path;
        if (step == 1 && !path.empty()) path += '.';
        path += step == 1 ? _tokens[value - step].Text : '[' + std::to_string(index) + ']';
        if (value >= _tokens.size()) return path;
        container = value;
    }
    return path;
}

}  // namespace Engine
