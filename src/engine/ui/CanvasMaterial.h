#pragma once
#include "engine/core/Ref.h"

namespace Engine {
class Material;
class Texture;

Ref<Material> DefaultUiMaterial();
Ref<Material> PictureUiMaterial();  // these two for what covers much: one picture, or one colour without any
Ref<Material> BlockUiMaterial();
Ref<Texture> WhiteTexture();  // what a graphic without picture answers; drawn as a block

inline constexpr int GlyphReach = 8;        // texels from a glyph's edge to where its distance is 0 or 1
inline constexpr int GlyphPageSize = 2048;  // texels; every device has pages so large

// The one texture all glyphs are in: signed distances, half = the edge, 1 = far inside. It may be lower than a whole page, of which
// coordinates are shares. The refresh is called before each drawing of a canvas, after its labels were filled: there the page hands new
// glyphs to the device.
void SetGlyphPage(Ref<Texture> page, void (*refresh)());
void RefreshGlyphPage();

}  // namespace Engine
