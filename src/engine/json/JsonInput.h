#pragma once
#include "engine/json/JsonSerializer.h"

namespace Engine {

// Reads one JSON text for a JsonSerializer.
class JsonInput {
public:
    // If `errors` is null, the first error throws. Otherwise, reading adds the error of a member or item to `errors`, and continues after
    // this member or item if possible. Syntax errors always throw.
    JsonInput(const JsonSerializer& settings, std::string_view text, JsonErrorSummary* errors);

    void ReadValue(const ValueType& type, void* destination);
    void ReadObject(const Type* type, void* object);
    void ExpectEnd() const;  // throws if the text continues after the value

private:
    struct NextItem {                      // the next item of a list
        const Type* ObjectType = nullptr;  // for an owned object: its class
        bool ShouldSkip = false;           // true for an object of an unknown class, if the settings allow to skip it
    };

    template <class Call> void TryRead(std::size_t position, const Call& read);
    void ReadMembers(const Type& type, const std::vector<LayoutEntry<SavedField>>& fields, void* object);
    void SkipTypeName();
    void ReadField(const LayoutEntry<SavedField>& field, void* object);
    void ReadInteger(const ValueType& type, void* destination);
    void ReadEnumeration(const ValueType& type, void* destination);
    template <class Real> Real ReadReal();
    void ReadText(std::string& destination);
    void ReadFloats(float* destination, int count);
    void ReadReference(const ValueType& type, void* destination);
    void ReadList(const ValueType& type, void* destination);
    void ReplaceList(const ValueType& type, void* destination);
    void ReadItems(const ValueType& listType, void* list);
    void ReadArrayItems(const ValueType& arrayType, void* array);
    void ReadArrayItem(const ValueType& arrayType, void* array, std::size_t& arrayIndex);
    void AppendItem(const ValueType& listType, void* list);
    void ReadItem(const ValueType& itemType, const Type* objectType, void* destination);
    void ReadMap(const ValueType& type, void* destination);
    void ReadMapEntries(const ValueType& type, void* map);
    void ReadMapEntry(const ValueType& type, void* map, std::string_view key);
    void ReadOptional(const ValueType& type, void* destination);
    void ReadOwnedObject(const ValueType& type, void* destination, const Type& objectType);
    void ReadNewObject(const ValueType& type, void* pointer, const Type& objectType);
    [[noreturn]] void FailToCreate(const Type& objectType, const Type& declaredType) const;
    const Type& PeekType(const Type& declaredType) const;
    NextItem PeekItem(const ValueType& itemType) const;
    std::optional<double> TryConsumeNonFinite();
    bool TryConsumeNull();

    const JsonSerializer& _settings;
    std::shared_ptr<const JsonSerializer::Converters> _converters;
    JsonReader _reader;
    JsonErrorSummary* _errors;
};

// Sets an integer or enumeration of any size. Returns false if the value does not fit.
bool StoreInteger(const ValueType& type, std::int64_t value, void* destination);

}  // namespace Engine
