#pragma once

namespace Brindle {

// Makes every room of the visual framework known. Once per process, after the framework's rooms; calling it again does nothing.
void RegisterVisuals();

// One for each room, in its RegisterTypes.cpp.
void RegisterAnimationTypes();
void RegisterMaterialTypes();
void RegisterRenderTypes();

}  // namespace Brindle
