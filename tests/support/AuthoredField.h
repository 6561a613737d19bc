#pragma once
#include <stdexcept>
#include <string>

#include "engine/core/Type.h"

// Sets an authored field as content does.
template <class T> void SetField(Engine::Object& object, std::string_view name, const T& value) {
    void* whole = dynamic_cast<void*>(&object);
    const auto* field = object.GetType().LayoutOf(whole).FindField(name);
    if (!field || *field->Info->Value().Cpp != typeid(T)) throw std::logic_error(std::string(name) + " is no such field");
    *static_cast<T*>(field->AddressIn(whole)) = value;
}
