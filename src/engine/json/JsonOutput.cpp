#include "engine/json/JsonOutput.h"

#include <cstring>

#include "engine/core/Math.h"

namespace Engine {
namespace {

template <class N> std::int64_t Load(const void* source) {
    N value;
    std::memcpy(&value, source, sizeof value);
    return static_cast<std::int64_t>(value);
}

}  // namespace

std::int64_t LoadInteger(const ValueType& type, const void* source) {
    switch (type.Size) {
        case 1:
            return type.IsSigned ? Load<std::int8_t>(source) : Load<std::uint8_t>(source);
        case 2:
            return type.IsSigned ? Load<std::int16_t>(source) : Load<std::uint16_t>(source);
        case 4:
            return type.IsSigned ? Load<std::int32_t>(source) : Load<std::uint32_t>(source);
        default:
            return Load<std::int64_t>(source);
    }
}

JsonOutput::JsonOutput(const JsonSerializer& settings, std::string& destination, bool indented)
    : _settings(settings), _converters(settings.CurrentConverters()), _writer(destination, indented) {}

void JsonOutput::WriteRoot(const ValueType& type, const void* value) {
    if (type.Kind != ValueKind::Owned) return WriteValue(type, value);
    const Type* actual = nullptr;
    void* object = type.OwnedObject(value, actual);
    if (object)
        WriteObject(actual, object);
    else
        _writer.Null();
}

void JsonOutput::WriteValue(const ValueType& type, const void* value) {
    switch (type.Kind) {
        case ValueKind::Bool:
            return _writer.Bool(*static_cast<const bool*>(value));
        case ValueKind::Integer:
        case ValueKind::Enumeration:
            return _writer.Integer(LoadInteger(type, value));
        case ValueKind::Real:
            if (type.Size == sizeof(float)) return _writer.Decimal(*static_cast<const float*>(value));
            return _writer.Decimal(*static_cast<const double*>(value));
        case ValueKind::Text:
            return _writer.Text(*static_cast<const std::string*>(value));
        case ValueKind::Floats:
            return WriteFloats(static_cast<const float*>(value), type.Count);
        case ValueKind::Rotation: {
            const Quat& rotation = *static_cast<const Quat*>(value);
            const float parts[] = {rotation.x, rotation.y, rotation.z, rotation.w};
            return WriteFloats(parts, 4);
        }
        case ValueKind::Record:
            return WriteObject(type.DeclaredType, const_cast<void*>(value));
        case ValueKind::Reference:
            return WriteReference(type, value);
        case ValueKind::List:
            return WriteList(type, value);
        case ValueKind::Map:
            return WriteMap(type, value);
        case ValueKind::Optional: {
            const void* content = type.ContainedValue(value);
            if (!content) return _writer.Null();
            return WriteValue(type.Element(), content);
        }
        case ValueKind::Owned: {
            const Type* actual = nullptr;
            void* object = type.OwnedObject(value, actual);
            if (!object) return _writer.Null();
            if (!actual)
                throw JsonError("A class derived from '" + std::string(type.DeclaredType->Name()) +
                                "' is not registered; each module's RegisterTypes.cpp lists its own.");
            return WriteObject(actual, object, actual != type.DeclaredType);
        }
        case ValueKind::CustomJson:
            return type.Write(_writer, value);
    }
}

void JsonOutput::WriteObject(const Type* type, void* object, bool writesTypeName) {
    if (!type) throw JsonError("A value of a class without description cannot be saved.");
    if (const std::optional<Field>& whole = type->Data().StoredAs) return WriteValue(whole->Value(), whole->Address(object));
    _writer.ObjectBegin();
    if (writesTypeName) {
        std::string assembly, name;
        _settings.CurrentBinder().BindToName(*type, assembly, name);
        _writer.Key("$type");
        _writer.Text(assembly.empty() ? name : name + ", " + assembly);
    }
    for (const LayoutEntry<SavedField>& field : type->LayoutOf(object).Saved) {
        _writer.Key(field.Info->Key);
        if (field.Info->Address) {
            WriteValue(field.Info->Value(), field.AddressIn(object));
            continue;
        }
        field.Info->Compute(static_cast<char*>(object) + field.Offset,
                            [&](const void* result) { WriteValue(field.Info->Value(), result); });
    }
    _writer.ObjectEnd();
}

void JsonOutput::WriteFloats(const float* values, int count) {
    _writer.ArrayBegin();
    for (int i = 0; i < count; ++i) _writer.Decimal(values[i]);
    _writer.ArrayEnd();
}

void JsonOutput::WriteList(const ValueType& type, const void* list) {
    const ValueType& element = type.Element();
    _writer.ArrayBegin();
    for (std::size_t i = 0, count = type.Length(list); i < count; ++i) WriteValue(element, type.At(const_cast<void*>(list), i));
    _writer.ArrayEnd();
}

void JsonOutput::WriteMap(const ValueType& type, const void* map) {
    if (type.Key().Kind != ValueKind::Text) throw JsonError("Only maps with texts as keys can be saved.");
    _writer.ObjectBegin();
    type.ForEachEntry(map, [&](const void* key, const void* value) {
        _writer.Key(*static_cast<const std::string*>(key));
        WriteValue(type.Element(), value);
    });
    _writer.ObjectEnd();
}

void JsonOutput::WriteReference(const ValueType& type, const void* reference) {
    const Object* asset = type.Target(reference);
    if (asset && type.DeclaredType)
        for (const std::shared_ptr<JsonConverter>& converter : *_converters)
            if (converter->CanConvert(*type.DeclaredType)) return converter->WriteJson(_writer, *asset);
    _writer.Null();
}

}  // namespace Engine
