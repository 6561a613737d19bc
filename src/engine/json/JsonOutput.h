#pragma once
#include "engine/json/JsonSerializer.h"

namespace Engine {

// Writes one JSON text for a JsonSerializer.
class JsonOutput {
public:
    JsonOutput(const JsonSerializer& settings, std::string& destination, bool indented);

    void WriteRoot(const ValueType& type, const void* value);  // never writes "$type" for the outermost object
    void WriteValue(const ValueType& type, const void* value);
    void WriteObject(const Type* type, void* object, bool writesTypeName = false);

private:
    void WriteTypeName(const Type& type);
    void WriteField(const LayoutEntry<SavedField>& field, void* object);
    void WriteOptional(const ValueType& type, const void* optional);
    void WriteOwnedObject(const ValueType& pointerType, const void* pointer);  // `pointer` is the address of a unique_ptr or shared_ptr
    void WriteFloats(const float* values, int count);
    void WriteList(const ValueType& type, const void* list);
    void WriteMap(const ValueType& type, const void* map);
    void WriteReference(const ValueType& type, const void* reference);

    const JsonSerializer& _settings;
    std::shared_ptr<const JsonSerializer::Converters> _converters;
    JsonWriter _writer;
};

// Returns the value of an integer or enumeration of any size.
std::int64_t LoadInteger(const ValueType& type, const void* source);

}  // namespace Engine
