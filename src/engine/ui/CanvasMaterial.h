#pragma once
#include "engine/core/Ref.h"

namespace Engine {
class Material;
class Texture;

Ref<Material> DefaultUiMaterial();     // draws textures, plain colours and glyphs
Ref<Material> TextureUiMaterial();     // draws textures; cheaper than DefaultUiMaterial()
Ref<Material> SolidColorUiMaterial();  // draws plain colours; cheaper than DefaultUiMaterial()
Ref<Texture> WhiteTexture();           // a single white pixel

// Glyphs are stored as signed distance fields: the value of a texel is 0.5 at the edge of a glyph, rises to 1 inside and falls to 0
// outside. It reaches 1 and 0 at this distance from the edge, in texels.
inline constexpr int GlyphDistanceRange = 8;

// Width and maximum height of the texture that contains all glyphs, in texels.
inline constexpr int GlyphAtlasSize = 2048;

// Sets the texture that contains all glyphs. The UVs of glyphs are fractions of GlyphAtlasSize, even if the texture is smaller.
// `uploadNewGlyphs` is called before a canvas is drawn, after the labels of the canvas have requested their glyphs.
void SetGlyphAtlas(Ref<Texture> atlas, void (*uploadNewGlyphs)());
void UpdateGlyphAtlas();  // calls the function that was passed to SetGlyphAtlas()

}  // namespace Engine
