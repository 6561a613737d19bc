#pragma once

namespace Engine {

// All are flat and take a texture.
void AddEffectShaders();  // masks that wipe pictures open, and the tutorial's hole
void AddColorShaders();   // live colours, shines, layer styles, scrolling masks

}  // namespace Engine
