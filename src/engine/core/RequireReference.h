#pragma once
#include <string_view>

#include "engine/core/Ref.h"

namespace Engine {

[[noreturn]] void ThrowMissingField(std::string_view field);

// Returns the object that a field of the content refers to. Throws an InvalidOperationError with the name of the field if it is missing.
//
//     _layerAim = Needed(characterAnimator, "characterAnimator").LayerIndex("Aim");
template <class T> T& RequireReference(const Ref<T>& reference, std::string_view field) {
    if (T* object = reference.Get()) return *object;
    ThrowMissingField(field);
}

}  // namespace Engine
