#include "engine/json/Json.h"

#include <rapidjson/error/en.h>
#include <rapidjson/reader.h>

#include <algorithm>
#include <charconv>

namespace Engine {

namespace {

constexpr std::size_t DeepestNesting = 64;  // parser and readers work by recursion, and texts come from outside

// Puts down what the parser meets.
class TokenList : public rapidjson::BaseReaderHandler<rapidjson::UTF8<>, TokenList> {
public:
    TokenList(std::string_view text, rapidjson::InsituStringStream& stream)
        : _text(text), _stream(stream), _isOneLine(text.find('\n') == text.npos) {
        Tokens.reserve(text.size() / 4 + 2);  // growing would cost more than the scan
    }

    bool StartObject() { return Open(JsonKind::ObjectBegin); }
    bool EndObject(rapidjson::SizeType) { return Close(JsonKind::ObjectEnd); }
    bool StartArray() { return Open(JsonKind::ArrayBegin); }
    bool EndArray(rapidjson::SizeType) { return Close(JsonKind::ArrayEnd); }
    bool Null() {
        Add(JsonKind::Null);
        return true;
    }
    bool Bool(bool value) {
        Add(JsonKind::Bool).Flag = value;
        return true;
    }
    bool Key(const char* text, rapidjson::SizeType size, bool) {
        Add(JsonKind::Key).Text = {text, size};
        return true;
    }
    bool String(const char* text, rapidjson::SizeType size, bool) {
        Add(JsonKind::Text).Text = {text, size};
        return true;
    }
    bool RawNumber(const char* text, rapidjson::SizeType size, bool) {
        const char* end = text + size;
        std::int64_t integer = 0;
        const auto [rest, error] = std::from_chars(text, end, integer);
        if (rest == end && error == std::errc()) {
            Add(JsonKind::Integer).Integer = integer;
        } else {  // also a whole number that is too large for 64 bits
            Add(JsonKind::Decimal).Text = {text, size};
        }
        return true;
    }

    bool IsTooDeep() const { return _open.size() == DeepestNesting; }
    void Break(std::size_t offset, const char* reason) { Tokens.push_back({JsonKind::Broken, false, 0, LineAt(offset), 0, reason}); }

    JsonTokens Tokens;

private:
    JsonToken& Add(JsonKind kind) {
        JsonToken& token = Tokens.emplace_back();
        token.Kind = kind;
        token.Line = _isOneLine ? 1 : LineAt(_stream.Tell());
        return token;
    }
    bool Open(JsonKind kind) {
        if (IsTooDeep()) return false;
        _open.push_back(static_cast<std::uint32_t>(Tokens.size()));
        Add(kind);
        return true;
    }
    bool Close(JsonKind kind) {
        Tokens[_open.back()].End = static_cast<std::uint32_t>(Tokens.size());
        _open.pop_back();
        Add(kind);
        return true;
    }
    std::uint32_t LineAt(std::size_t offset) {  // offsets only rise
        const std::size_t end = std::clamp(offset, _counted, _text.size());
        _line += static_cast<std::uint32_t>(std::count(_text.begin() + _counted, _text.begin() + end, '\n'));
        _counted = end;
        return _line;
    }

    std::string_view _text;
    rapidjson::InsituStringStream& _stream;
    const bool _isOneLine;  // as save files are
    std::vector<std::uint32_t> _open;
    std::size_t _counted = 0;
    std::uint32_t _line = 1;
};

bool IsAscii(std::string_view text) {  // as save files are; needs no check of every character
    unsigned char all = 0;
    for (const char c : text) all |= static_cast<unsigned char>(c);
    return all < 0x80;
}

const char* Reason(rapidjson::ParseErrorCode code, char letter) {  // the letter at which it breaks
    if (code == rapidjson::kParseErrorObjectMissName && letter == '}') return "There is a comma before the closing brace.";
    if (code == rapidjson::kParseErrorValueInvalid && letter == ']') return "There is a comma before the closing bracket.";
    if (code == rapidjson::kParseErrorStringEscapeInvalid && (letter == '\n' || letter == '\r'))
        code = rapidjson::kParseErrorStringMissQuotationMark;
    return rapidjson::GetParseError_En(code);
}

}  // namespace

JsonTokens ScanJson(std::string_view text) {
    constexpr unsigned flags = rapidjson::kParseInsituFlag | rapidjson::kParseNumbersAsStringsFlag | rapidjson::kParseCommentsFlag;
    const std::shared_ptr<char[]> letters = std::make_shared_for_overwrite<char[]>(text.size() + 1);
    *std::ranges::copy(text, letters.get()).out = 0;
    rapidjson::InsituStringStream stream(letters.get());  // undoes escapes in place
    TokenList list(text, stream);
    rapidjson::Reader reader;
    const rapidjson::ParseResult result =
        IsAscii(text) ? reader.Parse<flags>(stream, list) : reader.Parse<flags | rapidjson::kParseValidateEncodingFlag>(stream, list);
    if (list.IsTooDeep() && result.Code() == rapidjson::kParseErrorTermination) {
        list.Break(result.Offset(), "The text is nested too deeply.");
    } else if (result.IsError()) {
        list.Break(result.Offset(), Reason(result.Code(), result.Offset() < text.size() ? text[result.Offset()] : 0));
    } else if (stream.Tell() < text.size()) {
        list.Break(stream.Tell(), "There is a zero byte in the text.");
    }
    list.Tokens.Letters = letters;
    return std::move(list.Tokens);
}

}  // namespace Engine
