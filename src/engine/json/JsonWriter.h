#pragma once
#include <cstdint>
#include <string>
#include <string_view>

namespace Engine {

// Writes JSON text token by token. For types that define their own JSON form and for texts that are put together by hand:
//
//     std::string text;
//     JsonWriter writer(text);
//     writer.ObjectBegin();
//     writer.Key("title"), writer.Text(title);
//     writer.ObjectEnd();
//
// The text can always be read back: invalid UTF-8 is replaced, and numbers that are not finite become the strings "NaN", "Infinity"
// and "-Infinity".
class JsonWriter {
public:
    explicit JsonWriter(std::string& destination, bool indented = false) : _destination(destination), _isIndented(indented) {}  // appends

    void ObjectBegin() { Open('{'); }
    void ObjectEnd() { Close('}'); }
    void ArrayBegin() { Open('['); }
    void ArrayEnd() { Close(']'); }
    void Key(std::string_view name);
    void Text(std::string_view value);
    void Integer(std::int64_t value);
    void Decimal(float value);  // both write the shortest text that is read back as the same number
    void Decimal(double value);
    void Bool(bool value) { Raw(value ? "true" : "false"); }
    void Null() { Raw("null"); }
    void Raw(std::string_view value);  // a value that is JSON text already

private:
    void Open(char bracket);
    void Close(char bracket);
    void Quote(std::string_view text, std::string_view suffix = {});
    void Separate();
    void NewLine();

    std::string& _destination;
    bool _isIndented;
    bool _isFirst = true, _isAfterKey = false;
    int _depth = 0;
};

}  // namespace Engine
