#include "engine/json/Json.h"

#include <rapidjson/error/en.h>
#include <rapidjson/reader.h>

#include <algorithm>
#include <charconv>

namespace Engine {

namespace {

// The functions that parse and read nested values are recursive. Without a limit, a downloaded text could overflow the stack.
constexpr std::size_t MaxDepth = 64;

// Stores each event of the parser as a token.
class TokenList : public rapidjson::BaseReaderHandler<rapidjson::UTF8<>, TokenList> {
public:
    TokenList(std::string_view text, rapidjson::InsituStringStream& stream)
        : _text(text), _stream(stream), _isOneLine(text.find('\n') == text.npos) {
        Tokens.reserve(text.size() / 4 + 2);  // an estimate, so that the list is rarely enlarged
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
        Add(JsonKind::Bool).Bool = value;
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
        const bool isInteger = parsedEnd == end && error == std::errc();  // also false for integers that do not fit into 64 bits
        if (isInteger)
            Add(JsonKind::Integer).Integer = integer;
        else
            Add(JsonKind::Decimal).Text = {text, size};
        return true;
    }

    bool HasMaxDepth() const { return _openContainers.size() == MaxDepth; }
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
        if (HasMaxDepth()) return false;  // stops the parser
        _openContainers.push_back(static_cast<std::uint32_t>(Tokens.size()));
        Add(kind);
        return true;
    }
    bool Close(JsonKind kind) {
        Tokens[_openContainers.back()].EndIndex = static_cast<std::uint32_t>(Tokens.size());
        _openContainers.pop_back();
        Add(kind);
        return true;
    }
    // Each call continues counting where the previous call has stopped. For a smaller offset, it returns the same line again.
    std::uint32_t LineAt(std::size_t offset) {
        const std::size_t end = std::clamp(offset, _countedEnd, _text.size());
        _line += static_cast<std::uint32_t>(std::count(_text.begin() + _countedEnd, _text.begin() + end, '\n'));
        _countedEnd = end;
        return _line;
    }

    std::string_view _text;
    rapidjson::InsituStringStream& _stream;
    const bool _isOneLine;                       // if true, all tokens are in line 1
    std::vector<std::uint32_t> _openContainers;  // indices of the ObjectBegin and ArrayBegin tokens that are not closed yet
    std::size_t _countedEnd = 0;                 // the line breaks before this offset are included in _line
    std::uint32_t _line = 1;
};

bool IsAscii(std::string_view text) {
    unsigned char allBits = 0;
    for (const char c : text) allBits |= static_cast<unsigned char>(c);
    return allBits < 0x80;
}

// Returns the message of the parser, or a clearer message for some errors. `character` is the one at which the parser has stopped.
const char* ErrorMessage(rapidjson::ParseErrorCode code, char character) {
    if (code == rapidjson::kParseErrorObjectMissName && character == '}') return "There is a comma before the closing brace.";
    if (code == rapidjson::kParseErrorValueInvalid && character == ']') return "There is a comma before the closing bracket.";
    const bool isLineBreak = character == '\n' || character == '\r';
    if (code == rapidjson::kParseErrorStringEscapeInvalid && isLineBreak) code = rapidjson::kParseErrorStringMissQuotationMark;
    return rapidjson::GetParseError_En(code);
}

// The parser calls a function of the TokenList for each token.
rapidjson::ParseResult Parse(std::string_view text, rapidjson::InsituStringStream& stream, TokenList& list) {
    // ASCII text is always valid UTF-8, so the parser can skip the validation, which is slow.
    constexpr unsigned flags = rapidjson::kParseInsituFlag | rapidjson::kParseNumbersAsStringsFlag | rapidjson::kParseCommentsFlag;
    constexpr unsigned validatingFlags = flags | rapidjson::kParseValidateEncodingFlag;
    rapidjson::Reader reader;
    return IsAscii(text) ? reader.Parse<flags>(stream, list) : reader.Parse<validatingFlags>(stream, list);
}

}  // namespace

// If the parser has failed, adds its error message as the last token. `parsedSize` is the number of bytes that the parser has read.
static void AddErrorIfFailed(TokenList& list, const rapidjson::ParseResult& result, std::string_view text, std::size_t parsedSize) {
    // The TokenList terminates the parser if the text is nested too deeply.
    const bool isTooDeep = list.HasMaxDepth() && result.Code() == rapidjson::kParseErrorTermination;
    if (isTooDeep) {
        list.AddError(result.Offset(), "The text is nested too deeply.");
    } else if (result.IsError()) {
        const char character = result.Offset() < text.size() ? text[result.Offset()] : 0;
        list.AddError(result.Offset(), ErrorMessage(result.Code(), character));
    } else if (parsedSize < text.size()) {
        list.AddError(parsedSize, "There is a zero byte in the text.");
    }
}

JsonTokens ScanJson(std::string_view text) {
    // Parse a copy of the text, because the parser replaces escape sequences in place.
    const std::shared_ptr<char[]> buffer = std::make_shared_for_overwrite<char[]>(text.size() + 1);
    std::ranges::copy(text, buffer.get());
    buffer[text.size()] = 0;

    rapidjson::InsituStringStream stream(buffer.get());
    TokenList list(text, stream);
    const rapidjson::ParseResult result = Parse(text, stream, list);
    AddErrorIfFailed(list, result, text, stream.Tell());
    list.Tokens.Buffer = buffer;
    return std::move(list.Tokens);
}

}  // namespace Engine
