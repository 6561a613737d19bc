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
    const bool isValidName = type && (type->Data().JsonName == typeName || type->Name() == typeName);  // Type::Find accepts short names too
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

const JsonBinder& JsonSerializer::CurrentBinder() const {
    static const JsonBinder plain;
    return Binder ? *Binder : plain;
}

void JsonErrorSummary::Add(std::string_view message) {
    if (_count++ > 0) return;
    // Cuts the middle out of a long message: it begins with the path and ends with the reason, and both may quote the JSON text.
    constexpr std::size_t maxLength = 300, tailLength = 100;
    const auto isInsideCharacter = [&](std::size_t index) { return (message[index] & 0xC0) == 0x80; };  // at a UTF-8 continuation byte
    std::size_t headEnd = message.size(), tailBegin = message.size();
    if (message.size() > maxLength) {
        headEnd = maxLength - tailLength;
        while (headEnd > 0 && isInsideCharacter(headEnd)) --headEnd;
        tailBegin = message.size() - tailLength;
        while (tailBegin < message.size() && isInsideCharacter(tailBegin)) ++tailBegin;
    }
    _firstMessage = std::string(message.substr(0, headEnd)) + (headEnd < tailBegin ? "..." : "") + std::string(message.substr(tailBegin));
}
std::string JsonErrorSummary::ToText() const {
    return _count < 2 ? _firstMessage : _firstMessage + ", and " + std::to_string(_count - 1) + " more";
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
