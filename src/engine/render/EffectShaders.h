#pragma once

namespace Engine {

void AddEffectShaders();  // masks that reveal what is behind a sprite, and the dark screen with a hole for the tutorial
void AddColorShaders();   // colour adjustments, shine, blend modes, scrolling masks

}  // namespace Engine
