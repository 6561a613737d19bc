#pragma once
#include <cstdint>
#include <string>
#include <string_view>

namespace Engine {
struct Utf8Character;

// Writes JSON text token by token:
//
//     std::string text;
//     JsonWriter writer(text);
//     writer.ObjectBegin();
//     writer.Key("title");
//     writer.Text(title);
//     writer.ObjectEnd();
//
// Invalid UTF-8 is replaced, and numbers that are not finite become the texts "NaN", "Infinity" and "-Infinity", because JSON allows
// neither.
class JsonWriter {
public:
    // The JSON text is appended to the destination.
    explicit JsonWriter(std::string& destination, bool indented = false) : _destination(destination), _isIndented(indented) {}

    void ObjectBegin() { Open('{'); }
    void ObjectEnd() { Close('}'); }
    void ArrayBegin() { Open('['); }
    void ArrayEnd() { Close(']'); }
    void Key(std::string_view name);
    void Text(std::string_view value);
    void Integer(std::int64_t value);
    void Decimal(float value);   // writes all digits that are needed to read the same float back
    void Decimal(double value);  // writes all digits that are needed to read the same double back
    void Bool(bool value) { Raw(value ? "true" : "false"); }
    void Null() { Raw("null"); }
    void Raw(std::string_view json);  // writes a value that is already JSON text

private:
    void Open(char bracket);
    void Close(char bracket);
    void WriteQuoted(std::string_view text, std::string_view suffix = {});
    bool TryWriteShortText(std::string_view text, std::string_view suffix);
    void WriteEscaped(const Utf8Character& character, std::string_view utf8);
    void WriteControlCharacter(char character);
    void WriteSeparator();
    void WriteLineBreak();

    std::string& _destination;
    bool _isIndented;
    bool _isFirst = true;  // true while the current object or array is empty
    bool _isAfterKey = false;
    int _depth = 0;
};

}  // namespace Engine
