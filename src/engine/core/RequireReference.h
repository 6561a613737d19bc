#pragma once
#include <string_view>

#include "engine/core/Ref.h"

namespace Engine {

[[noreturn]] void ThrowMissingField(std::string_view field);

// Returns the object that a field refers to. If the reference is null, throws an InvalidOperationError that names the field.
//
//     _layerAim = RequireReference(characterAnimator, "characterAnimator").LayerIndex("Aim");
template <class T> T& RequireReference(const Ref<T>& reference, std::string_view field) {
    if (T* object = reference.Get()) return *object;
    ThrowMissingField(field);
}

}  // namespace Engine
