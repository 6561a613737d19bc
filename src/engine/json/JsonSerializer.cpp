#include "engine/json/JsonSerializer.h"

#include <algorithm>
#include <typeinfo>

#include "engine/json/JsonInput.h"
#include "engine/json/JsonOutput.h"

namespace Engine {

void JsonBinder::BindToName(const Type& type, std::string& assemblyName, std::string& typeName) const {
    const TypeData& data = type.Data();
    assemblyName = data.JsonName.empty() ? type.Module() : "";
    typeName = data.JsonName.empty() ? data.Name : data.JsonName;
}

const Type& JsonBinder::BindToType(std::string_view, std::string_view typeName) const {
    const Type* type = Type::FindByJsonName(typeName);
    if (!type) type = Type::Find(typeName);
    // Type::Find() also accepts the name without namespace, which is not allowed here.
    const bool isValidName = type && (type->Data().JsonName == typeName || type->Name() == typeName);
    if (!isValidName) throw JsonError("There is no type '" + std::string(typeName) + "'.");
    return *type;
}

bool JsonSerializer::AddConverter(std::shared_ptr<JsonConverter> converter, bool atFront) {
    const std::lock_guard lock(_convertersLock);
    for (const std::shared_ptr<JsonConverter>& existing : *_converters)
        if (existing->IsDuplicateOf(*converter)) return false;
    auto converters = std::make_shared<Converters>(*_converters);
    converters->insert(atFront ? converters->begin() : converters->end(), std::move(converter));
    _converters = std::move(converters);
    return true;
}

void JsonSerializer::RemoveConverter(const JsonConverter& converter) {
    const std::lock_guard lock(_convertersLock);
    auto converters = std::make_shared<Converters>(*_converters);
    std::erase_if(*converters, [&](const std::shared_ptr<JsonConverter>& existing) { return existing.get() == &converter; });
    _converters = std::move(converters);
}

std::shared_ptr<const JsonSerializer::Converters> JsonSerializer::CurrentConverters() const {
    const std::lock_guard lock(_convertersLock);
    return _converters;
}

const JsonConverter* JsonSerializer::FindConverter(const Converters& converters, const Type& type) {
    for (const std::shared_ptr<JsonConverter>& converter : converters)
        if (converter->CanConvert(type)) return converter.get();
    return nullptr;
}

const JsonBinder& JsonSerializer::CurrentBinder() const {
    static const JsonBinder defaultBinder;
    return Binder ? *Binder : defaultBinder;
}

// Returns true for the second and all further bytes of a UTF-8 character, which have the form 10xxxxxx.
static bool IsContinuationByte(char byte) { return (byte & 0xC0) == 0x80; }

// Returns at most `maxLength` bytes from the beginning of a longer text, without cutting a character into two parts.
static std::string_view FirstCharacters(std::string_view text, std::size_t maxLength) {
    std::size_t length = maxLength;
    while (length > 0 && IsContinuationByte(text[length])) --length;
    return text.substr(0, length);
}

// Returns at most `maxLength` bytes from the end of a longer text, without cutting a character into two parts.
static std::string_view LastCharacters(std::string_view text, std::size_t maxLength) {
    std::size_t start = text.size() - maxLength;
    while (start < text.size() && IsContinuationByte(text[start])) ++start;
    return text.substr(start);
}

// Replaces the middle of a long message with "...". The beginning usually is the path, and the end is the reason.
static std::string RemoveMiddle(std::string_view message) {
    constexpr std::size_t maxStartLength = 200, maxEndLength = 100;
    if (message.size() <= maxStartLength + maxEndLength) return std::string(message);
    return std::string(FirstCharacters(message, maxStartLength)) + "..." + std::string(LastCharacters(message, maxEndLength));
}

void JsonErrorSummary::Add(std::string_view message) {
    if (_count == 0) _firstMessage = RemoveMiddle(message);
    ++_count;
}
std::string JsonErrorSummary::ToText() const {
    if (_count < 2) return _firstMessage;
    return _firstMessage + ", and " + std::to_string(_count - 1) + " more";
}

std::string JsonSerializer::WriteRoot(const Root& root, bool indented) const {
    std::string text;
    text.reserve(256);
    JsonOutput output(*this, text, indented);
    if (root.Value)
        output.WriteRoot(*root.Value, root.Address);
    else
        output.WriteObject(root.Class, root.Address);
    return text;
}

void JsonSerializer::FillRoot(const Root& root, std::string_view text, JsonErrorSummary* errors) const {
    JsonInput input(*this, text, errors);
    if (root.Value)
        input.ReadValue(*root.Value, root.Address);
    else
        input.ReadObject(root.Class, root.Address);
    input.ExpectEnd();
}

}  // namespace Engine
