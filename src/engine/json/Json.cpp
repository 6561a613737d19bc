#include "engine/json/Json.h"

#include <rapidjson/error/en.h>
#include <rapidjson/reader.h>

#include <algorithm>
#include <charconv>

namespace Engine {

namespace {

// Parsing and reading are recursive. Without a limit, a downloaded text could overflow the stack.
constexpr std::size_t MaxDepth = 64;

// Receives the events of the parser and stores each as a token.
class TokenList : public rapidjson::BaseReaderHandler<rapidjson::UTF8<>, TokenList> {
public:
    TokenList(std::string_view text, rapidjson::InsituStringStream& stream)
        : _text(text), _stream(stream), _isOneLine(text.find('\n') == text.npos) {
        Tokens.reserve(text.size() / 4 + 2);  // growing the list would take longer than the parsing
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
        const auto [parsedEnd, error] = std::from_chars(text, end, integer);
        if (parsedEnd == end && error == std::errc()) {
            Add(JsonKind::Integer).Integer = integer;
        } else {  // includes integers that do not fit into 64 bits
            Add(JsonKind::Decimal).Text = {text, size};
        }
        return true;
    }

    bool IsTooDeep() const { return _open.size() == MaxDepth; }
    void AddError(std::size_t offset, const char* message) {
        Tokens.push_back({JsonKind::SyntaxError, false, 0, LineAt(offset), 0, message});
    }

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
        Tokens[_open.back()].EndIndex = static_cast<std::uint32_t>(Tokens.size());
        _open.pop_back();
        Add(kind);
        return true;
    }
    std::uint32_t LineAt(std::size_t offset) {  // continues counting where the last call stopped, so offsets must not decrease
        const std::size_t end = std::clamp(offset, _countedEnd, _text.size());
        _line += static_cast<std::uint32_t>(std::count(_text.begin() + _countedEnd, _text.begin() + end, '\n'));
        _countedEnd = end;
        return _line;
    }

    std::string_view _text;
    rapidjson::InsituStringStream& _stream;
    const bool _isOneLine;             // as in save files; saves the counting of lines for each token
    std::vector<std::uint32_t> _open;  // indices of the ObjectBegin and ArrayBegin tokens that are not closed yet
    std::size_t _countedEnd = 0;       // the line breaks before this offset are included in _line
    std::uint32_t _line = 1;
};

// ASCII, as in most save files, is always valid UTF-8, so the parser can skip its slower validation.
bool IsAscii(std::string_view text) {
    unsigned char allBits = 0;
    for (const char c : text) allBits |= static_cast<unsigned char>(c);
    return allBits < 0x80;
}

// Replaces some of the parser's messages by clearer ones. `next` is the character at which the parser stopped.
const char* ErrorMessage(rapidjson::ParseErrorCode code, char next) {
    if (code == rapidjson::kParseErrorObjectMissName && next == '}') return "There is a comma before the closing brace.";
    if (code == rapidjson::kParseErrorValueInvalid && next == ']') return "There is a comma before the closing bracket.";
    if (code == rapidjson::kParseErrorStringEscapeInvalid && (next == '\n' || next == '\r'))
        code = rapidjson::kParseErrorStringMissQuotationMark;
    return rapidjson::GetParseError_En(code);
}

}  // namespace

JsonTokens ScanJson(std::string_view text) {
    constexpr unsigned flags = rapidjson::kParseInsituFlag | rapidjson::kParseNumbersAsStringsFlag | rapidjson::kParseCommentsFlag;
    const std::shared_ptr<char[]> buffer = std::make_shared_for_overwrite<char[]>(text.size() + 1);
    std::ranges::copy(text, buffer.get());
    buffer[text.size()] = 0;
    rapidjson::InsituStringStream stream(buffer.get());  // the parser resolves escape sequences in place
    TokenList list(text, stream);
    rapidjson::Reader reader;
    const rapidjson::ParseResult result =
        IsAscii(text) ? reader.Parse<flags>(stream, list) : reader.Parse<flags | rapidjson::kParseValidateEncodingFlag>(stream, list);
    if (list.IsTooDeep() && result.Code() == rapidjson::kParseErrorTermination) {
        list.AddError(result.Offset(), "The text is nested too deeply.");
    } else if (result.IsError()) {
        const char next = result.Offset() < text.size() ? text[result.Offset()] : 0;
        list.AddError(result.Offset(), ErrorMessage(result.Code(), next));
    } else if (stream.Tell() < text.size()) {
        list.AddError(stream.Tell(), "There is a zero byte in the text.");
    }
    list.Tokens.Buffer = buffer;
    return std::move(list.Tokens);
}

}  // namespace Engine
