#pragma once
#include "engine/json/JsonSerializer.h"

namespace Engine {

// One text that a JsonSerializer reads.
class JsonInput {
public:
    JsonInput(const JsonSerializer& settings, std::string_view text, JsonFaults* faults);  // none: a fault throws

    void ReadValue(const ValueType& type, void* into);
    void ReadObject(const Type* type, void* object);
    void End() const;  // an error when anything else follows

private:
    template <class Call> bool ReadOrLeave(std::size_t position, const Call& read);  // false: it is left, and the fault noted
    void ReadMembers(const Type& type, const std::vector<Placed<SavedField>>& fields, void* object);
    void ReadInteger(const ValueType& type, void* into);
    void ReadEnumeration(const ValueType& type, void* into);
    double ReadDecimal(bool isFloat);
    void ReadFloats(float* into, int count);
    void ReadReference(const ValueType& type, void* into);
    void ReadList(const ValueType& type, void* into);
    void ReadArray(const ValueType& type, void* into);
    void ReadItems(const ValueType& type, void* list);
    void ReadItem(const ValueType& element, void* into, const Type* named);
    void ReadMap(const ValueType& type, void* into);
    void ReadOptional(const ValueType& type, void* into);
    void ReadOwned(const ValueType& type, void* into, const Type& wanted);
    const Type& ClassOfNext(const Type& declared) const;
    const Type* ClassOfNextItem(const Type& declared) const;
    bool TakeNull();

    const JsonSerializer& _settings;
    std::shared_ptr<const JsonSerializer::Converters> _converters;
    JsonReader _reader;
    JsonFaults* _faults;
};

}  // namespace Engine
