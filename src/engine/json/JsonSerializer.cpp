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
    const Type* type = Type::FindSaved(typeName);
    if (!type) type = Type::Find(typeName);
    const bool isNamedSo = type && (type->Data().JsonName == typeName || type->Name() == typeName);  // not by its bare class name
    if (!isNamedSo) throw JsonError("There is no type '" + std::string(typeName) + "'.");
    return *type;
}

bool JsonSerializer::AddConverter(std::shared_ptr<JsonConverter> converter, bool first) {
    const std::lock_guard lock(_convertersLock);
    for (const std::shared_ptr<JsonConverter>& each : *_converters)
        if (each->IsLike(*converter)) return false;
    auto converters = std::make_shared<Converters>(*_converters);
    converters->insert(first ? converters->begin() : converters->end(), std::move(converter));
    _converters = std::move(converters);
    return true;
}

void JsonSerializer::RemoveConverter(const JsonConverter& converter) {
    const std::lock_guard lock(_convertersLock);
    auto converters = std::make_shared<Converters>(*_converters);
    std::erase_if(*converters, [&](const std::shared_ptr<JsonConverter>& each) { return each.get() == &converter; });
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

void JsonFaults::Add(std::string_view what) {
    if (_count++ > 0) return;
    constexpr std::size_t most = 300, end = 100;  // the place stands in front, the reason behind; both may quote the text
    const auto isInCharacter = [&](std::size_t at) { return (what[at] & 0xC0) == 0x80; };
    std::size_t left = what.size(), right = what.size();
    if (what.size() > most) {
        for (left = most - end; left > 0 && isInCharacter(left);) --left;
        for (right = what.size() - end; right < what.size() && isInCharacter(right);) ++right;
    }
    _first = std::string(what.substr(0, left)) + (left < right ? "..." : "") + std::string(what.substr(right));
}
std::string JsonFaults::ToText() const { return _count < 2 ? _first : _first + ", and " + std::to_string(_count - 1) + " more"; }

std::string JsonSerializer::WriteRoot(const Root& root, bool indented) const {
    std::string text;
    text.reserve(256);
    JsonOutput output(*this, text, indented);
    if (root.Value)
        output.WriteRoot(*root.Value, root.Address);
    else
        output.WriteObject(root.Class, root.Address, false);
    return text;
}

void JsonSerializer::FillRoot(const Root& root, std::string_view text, JsonFaults* faults) const {
    JsonInput input(*this, text, faults);
    if (root.Value)
        input.ReadValue(*root.Value, root.Address);
    else
        input.ReadObject(root.Class, root.Address);
    input.End();
}

}  // namespace Engine
