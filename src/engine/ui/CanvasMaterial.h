#pragma once
#include "engine/core/Ref.h"

namespace Engine {
class Material;
class Texture;

// The default material draws textures, plain colours and glyphs. The other two are cheaper and serve large rectangles.
Ref<Material> DefaultUiMaterial();
Ref<Material> TextureUiMaterial();     // for a texture
Ref<Material> SolidColorUiMaterial();  // for a plain colour
Ref<Texture> WhiteTexture();           // MainTexture() of a graphic without a texture

inline constexpr int GlyphDistanceRange = 8;  // texels from a glyph's edge to where its signed distance reaches 0 or 1
inline constexpr int GlyphAtlasSize = 2048;   // width and full height in texels; every device supports textures of this size

// Sets the texture that contains all glyphs, as signed distances: 0.5 at the glyph's edge, 1 far inside. The texture may be lower than
// GlyphAtlasSize; the glyphs' coordinates are fractions of the full size nevertheless. `refresh` has to upload new glyphs. It is called
// before a canvas is drawn, when the canvas's labels have requested their glyphs.
void SetGlyphAtlas(Ref<Texture> page, void (*refresh)());
void UpdateGlyphAtlas();

}  // namespace Engine
