#pragma once

namespace Engine {

void AddEffectShaders();  // sprites that are transparent inside an opening, and a cover with a hole for spotlights
void AddColorShaders();   // colour adjustments, shine, blend modes, masks and paintings

}  // namespace Engine
