#pragma once
#include "engine/core/Ref.h"

namespace Engine {
class Material;
class Texture;

// The default material draws textures, plain colours and glyphs. The other two are cheaper and serve large rectangles.
Ref<Material> DefaultUiMaterial();
Ref<Material> PictureUiMaterial();  // for a texture
Ref<Material> BlockUiMaterial();    // for a plain colour
Ref<Texture> WhiteTexture();        // MainTexture() of a graphic without a texture

inline constexpr int GlyphReach = 8;        // texels from a glyph's edge to where its signed distance reaches 0 or 1
inline constexpr int GlyphPageSize = 2048;  // width and full height in texels; every device supports textures of this size

// Sets the texture that contains all glyphs, as signed distances: 0.5 at the glyph's edge, 1 far inside. The texture may be lower than
// GlyphPageSize; the glyphs' coordinates are fractions of the full size nevertheless. `refresh` has to upload new glyphs. It is called
// before a canvas is drawn, when the canvas's labels have requested their glyphs.
void SetGlyphPage(Ref<Texture> page, void (*refresh)());
void RefreshGlyphPage();

}  // namespace Engine
