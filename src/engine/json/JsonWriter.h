#pragma once
#include <cstdint>
#include <string>
#include <string_view>

namespace Engine {

// Writes JSON text piece by piece; its operations are named as the kinds of token. Types with a form of their own and bodies that
// are put together by hand use it:
//
//     std::string text;
//     JsonWriter writer(text);
//     writer.ObjectBegin();
//     writer.Key("title"), writer.Text(title);
//     writer.ObjectEnd();
//
// What it writes can always be read back: broken UTF-8 is replaced, decimals without a finite value become the texts "NaN",
// "Infinity" and "-Infinity".
class JsonWriter {
public:
    explicit JsonWriter(std::string& into, bool indented = false) : _into(into), _isIndented(indented) {}

    void ObjectBegin() { Open('{'); }
    void ObjectEnd() { Close('}'); }
    void ArrayBegin() { Open('['); }
    void ArrayEnd() { Close(']'); }
    void Key(std::string_view name);
    void Text(std::string_view value);
    void Integer(std::int64_t value);
    void Decimal(float value);  // the shortest text that reads back as the same number, of either width
    void Decimal(double value);
    void Bool(bool value) { Raw(value ? "true" : "false"); }
    void Null() { Raw("null"); }
    void Raw(std::string_view value);  // a value that is JSON text already

private:
    void Open(char bracket);
    void Close(char bracket);
    void Quote(std::string_view text, std::string_view after = {});
    void Separate();
    void NewLine();

    std::string& _into;
    bool _isIndented;
    bool _isFirst = true, _isAfterKey = false;
    int _depth = 0;
};

}  // namespace Engine
