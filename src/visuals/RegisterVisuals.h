#pragma once

namespace Brindle {

// Registers the types of this layer. Call this after RegisterFramework(). Further calls do nothing.
void RegisterVisuals();

// These functions are defined in the RegisterTypes.cpp of their modules.
void RegisterAnimationTypes();
void RegisterMaterialTypes();
void RegisterRenderTypes();

}  // namespace Brindle
