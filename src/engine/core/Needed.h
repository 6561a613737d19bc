#pragma once
#include <string_view>

#include "engine/core/Ref.h"

namespace Engine {

[[noreturn]] void ThrowMissingPart(std::string_view field);

// What content has to bring for a call to go on; where it is missing, the call ends with an error that names the field.
//
//     _layerAim = Needed(characterAnimator, "characterAnimator").LayerIndex("Aim");
template <class T> T& Needed(const Ref<T>& part, std::string_view field) {
    if (T* found = part.Get()) return *found;
    ThrowMissingPart(field);
}

}  // namespace Engine
