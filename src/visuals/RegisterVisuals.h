#pragma once

namespace Brindle {

// Registers all modules of this layer. Call this once per process, after RegisterFramework; further calls do nothing.
void RegisterVisuals();

// Each module defines its function in its RegisterTypes.cpp.
void RegisterAnimationTypes();
void RegisterMaterialTypes();
void RegisterRenderTypes();

}  // namespace Brindle
