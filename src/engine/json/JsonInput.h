#pragma once
#include "engine/json/JsonSerializer.h"

namespace Engine {

// Reads one JSON text for a JsonSerializer.
class JsonInput {
public:
    JsonInput(const JsonSerializer& settings, std::string_view text, JsonErrorSummary* errors);  // with null, the first error throws

    void ReadValue(const ValueType& type, void* destination);
    void ReadObject(const Type* type, void* object);
    void ExpectEnd() const;  // throws if anything follows the value

private:
    template <class Call> void TryRead(std::size_t position, const Call& read);
    void ReadMembers(const Type& type, const std::vector<LayoutEntry<SavedField>>& fields, void* object);
    void ReadInteger(const ValueType& type, void* destination);
    void ReadEnumeration(const ValueType& type, void* destination);
    double ReadDecimal(bool isFloat);
    void ReadFloats(float* destination, int count);
    void ReadReference(const ValueType& type, void* destination);
    void ReadList(const ValueType& type, void* destination);
    void ReplaceList(const ValueType& type, void* destination);
    void ReadItems(const ValueType& type, void* list);
    void ReadItem(const ValueType& element, void* destination, const Type* ownedType);  // null unless the item is Owned
    void ReadMap(const ValueType& type, void* destination);
    void ReadOptional(const ValueType& type, void* destination);
    void ReadOwned(const ValueType& type, void* destination, const Type& objectType);
    const Type& PeekType(const Type& declared) const;
    const Type* PeekItemType(const Type& declared) const;
    bool TryConsumeNull();

    const JsonSerializer& _settings;
    std::shared_ptr<const JsonSerializer::Converters> _converters;
    JsonReader _reader;
    JsonErrorSummary* _errors;
};

}  // namespace Engine
