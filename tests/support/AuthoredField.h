#pragma once
#include <stdexcept>
#include <string>

#include "engine/core/Type.h"

// Sets an authored field as content does, of an engine object or a plain record.
template <class Whole, class T> void SetField(Whole& whole, std::string_view name, const T& value) {
    void* address = &whole;
    const Engine::Type* type = &Engine::TypeOf<Whole>();
    if constexpr (std::derived_from<Whole, Engine::Object>) {
        address = dynamic_cast<void*>(&whole);
        type = &whole.GetType();
    }
    const auto* field = type->LayoutOf(address).FindField(name);
    if (!field || *field->Info->Value().TypeInfo != typeid(T)) throw std::logic_error(std::string(name) + " is no such field");
    *static_cast<T*>(field->AddressIn(address)) = value;
}
