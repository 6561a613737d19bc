#pragma once
#include "engine/json/JsonSerializer.h"

namespace Engine {

// One text that a JsonSerializer writes.
class JsonOutput {
public:
    JsonOutput(const JsonSerializer& settings, std::string& into, bool indented);

    void WriteRoot(const ValueType& type, const void* value);
    void WriteValue(const ValueType& type, const void* value);
    void WriteObject(const Type* type, void* object, bool named);  // named: with its "$type"

private:
    void WriteFloats(const float* values, int count);
    void WriteList(const ValueType& type, const void* list);
    void WriteMap(const ValueType& type, const void* map);
    void WriteReference(const ValueType& type, const void* reference);

    const JsonSerializer& _settings;
    std::shared_ptr<const JsonSerializer::Converters> _converters;
    JsonWriter _writer;
};

// Whole numbers and enumerations of every width.
std::int64_t LoadInteger(const ValueType& type, const void* from);

}  // namespace Engine
