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
    if (type.Kind != ValueKind::Owned) {
        WriteValue(type, value);
        return;
    }

    // Write the object that the pointer owns, without the name of its class.
    const auto [object, objectType] = type.OwnedObject(value);
    if (object)
        WriteObject(objectType, object);
    else
        _writer.Null();
}

void JsonOutput::WriteValue(const ValueType& type, const void* value) {
    switch (type.Kind) {
        case ValueKind::Bool:
            _writer.Bool(*static_cast<const bool*>(value));
            break;
        case ValueKind::Integer:
        case ValueKind::Enumeration:
            _writer.Integer(LoadInteger(type, value));
            break;
        case ValueKind::Real:
            if (type.Size == sizeof(float))
                _writer.Decimal(*static_cast<const float*>(value));
            else
                _writer.Decimal(*static_cast<const double*>(value));
            break;
        case ValueKind::Text:
            _writer.Text(*static_cast<const std::string*>(value));
            break;
        case ValueKind::Floats:
            WriteFloats(static_cast<const float*>(value), type.Count);
            break;
        case ValueKind::Rotation: {
            const Quat& rotation = *static_cast<const Quat*>(value);
            const float parts[] = {rotation.x, rotation.y, rotation.z, rotation.w};
            WriteFloats(parts, 4);
            break;
        }
        case ValueKind::Struct:
            WriteObject(type.DeclaredType, const_cast<void*>(value));
            break;
        case ValueKind::Reference:
            WriteReference(type, value);
            break;
        case ValueKind::List:
            WriteList(type, value);
            break;
        case ValueKind::Map:
            WriteMap(type, value);
            break;
        case ValueKind::Optional:
            WriteOptional(type, value);
            break;
        case ValueKind::Owned:
            WriteOwnedObject(type, value);
            break;
        case ValueKind::CustomJson:
            type.Write(_writer, value);
            break;
    }
}

void JsonOutput::WriteObject(const Type* type, void* object, bool writesTypeName) {
    if (!type) throw JsonError("A value of a class without description cannot be saved.");

    // A class may be saved as the value of a single field, without braces and keys.
    if (const std::optional<Field>& singleField = type->Data().StoredAs) {
        WriteValue(singleField->GetValueType(), singleField->Address(object));
        return;
    }

    _writer.ObjectBegin();
    if (writesTypeName) WriteTypeName(*type);
    for (const LayoutEntry<SavedField>& field : type->LayoutOf(object).SavedFields) WriteField(field, object);
    _writer.ObjectEnd();
}

void JsonOutput::WriteTypeName(const Type& type) {
    std::string module, className;
    _settings.CurrentBinder().BindToName(type, module, className);
    _writer.Key("$type");
    _writer.Text(module.empty() ? className : className + ", " + module);
}

void JsonOutput::WriteField(const LayoutEntry<SavedField>& field, void* object) {
    const ValueType& fieldType = field.Info->GetValueType();
    _writer.Key(field.Info->Key);
    if (!field.Info->IsGetter()) {
        WriteValue(fieldType, field.AddressIn(object));
        return;
    }

    // Call the getter on the subobject whose class declares the getter.
    const auto writeResult = [&](const void* result) { WriteValue(fieldType, result); };
    field.Info->CallGetter(field.SubobjectIn(object), writeResult);
}

void JsonOutput::WriteOptional(const ValueType& type, const void* optional) {
    if (const void* value = type.ContainedValue(optional))
        WriteValue(type.ElementType(), value);
    else
        _writer.Null();
}

void JsonOutput::WriteOwnedObject(const ValueType& pointerType, const void* pointer) {
    const auto [object, objectType] = pointerType.OwnedObject(pointer);
    if (!object) {
        _writer.Null();
        return;
    }
    if (!objectType)
        throw JsonError("A class derived from '" + std::string(pointerType.DeclaredType->Name()) +
                        "' is not registered; each module's RegisterTypes.cpp lists its own.");

    // The name of the class is only needed if it is not the declared class.
    const bool writesTypeName = objectType != pointerType.DeclaredType;
    WriteObject(objectType, object, writesTypeName);
}

void JsonOutput::WriteFloats(const float* values, int count) {
    _writer.ArrayBegin();
    for (int i = 0; i < count; ++i) _writer.Decimal(values[i]);
    _writer.ArrayEnd();
}

void JsonOutput::WriteList(const ValueType& type, const void* list) {
    const ValueType& itemType = type.ElementType();
    const std::size_t itemCount = type.Length(list);
    _writer.ArrayBegin();
    for (std::size_t i = 0; i < itemCount; ++i) WriteValue(itemType, type.At(const_cast<void*>(list), i));
    _writer.ArrayEnd();
}

void JsonOutput::WriteMap(const ValueType& type, const void* map) {
    if (type.KeyType().Kind != ValueKind::Text) throw JsonError("Only maps with texts as keys can be saved.");
    _writer.ObjectBegin();
    type.ForEachEntry(map, [&](const void* key, const void* value) {
        _writer.Key(*static_cast<const std::string*>(key));
        WriteValue(type.ElementType(), value);
    });
    _writer.ObjectEnd();
}

void JsonOutput::WriteReference(const ValueType& type, const void* reference) {
    const Object* asset = type.Target(reference);
    const JsonConverter* converter = asset && type.DeclaredType ? JsonSerializer::FindConverter(*_converters, *type.DeclaredType) : nullptr;
    if (converter)
        converter->WriteJson(_writer, *asset);
    else
        _writer.Null();
}

}  // namespace Engine
