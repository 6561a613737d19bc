#pragma once
#include <stdexcept>
#include <string>

#include "engine/core/Type.h"

// Sets a private field, as loading a content file would. `name` is the name of the field in content files. `owner` is an engine object or a
// plain struct with a Describe() function.
template <class Owner, class T> void SetField(Owner& owner, std::string_view name, const T& value) {
    void* address = &owner;
    const Engine::Type* type = &Engine::TypeOf<Owner>();
    if constexpr (std::derived_from<Owner, Engine::Object>) {
        address = dynamic_cast<void*>(&owner);
        type = &owner.GetType();
    }
    const auto* field = type->LayoutOf(address).FindField(name);
    if (!field || *field->Info->GetValueType().TypeInfo != typeid(T))
        throw std::logic_error("there is no field '" + std::string(name) + "' of this type");
    *static_cast<T*>(field->AddressIn(address)) = value;
}
