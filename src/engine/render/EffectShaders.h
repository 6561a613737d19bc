#pragma once

namespace Engine {

// Masks that wipe pictures open, the tutorial's hole, and live colours of sprites and images. All are flat and take a texture.
void AddEffectShaders();

}  // namespace Engine
