#include "engine/ui/CanvasMaterial.h"

#include "engine/core/Resettable.h"
#include "engine/render/Material.h"
#include "engine/render/Shader.h"
#include "engine/render/Texture.h"

namespace Engine {
namespace {

const std::string Vertex = R"(
in vec3 Position;
in vec2 TextureCoordinates;
in vec4 Color;
in vec4 Outline;
in vec4 Kind;
out vec2 uv;
out vec4 faceColor;
out vec4 outlineColor;
out vec3 kind;  // x: isGlyph, y: isSolidColor, z: outlineWidth

void main() {
    uv = TextureCoordinates;
    faceColor = Color;
    outlineColor = Outline;
    kind = Kind.xyz;
    gl_Position = ViewProjection * LocalToWorld * vec4(Position, 1.0);
})";

// Draws textures, plain colours and glyphs. The shader samples both textures for every pixel instead of branching: in a branch that only
// some neighbouring pixels take, the derivatives that select the mipmap level are undefined.
const ShaderSource Source{.Vertex = Vertex,
                          .Fragment = "const float distanceRange = " + std::to_string(GlyphDistanceRange) +
                                      ".0, atlasSize = " + std::to_string(GlyphAtlasSize) + ".0;" + R"(
uniform sampler2D _MainTex;
uniform sampler2D _Glyphs;
in vec2 uv;
in vec4 faceColor;
in vec4 outlineColor;
in vec3 kind;
out vec4 result;

vec4 Premultiply(vec4 color) { return vec4(color.rgb * color.a, color.a); }

// Distances have the same unit as the values of the glyph texture: 0.5 stands for distanceRange texels. An outlineWidth of 1 stands for
// distanceRange texels.
vec4 GlyphColor(float outlineWidth) {
    // Compute the width of a screen pixel. Dividing the diagonal by sqrt(2) gives the width in texels, and one texel is a distance of
    // 0.5 / distanceRange. The factor 0.35 is about 0.5 / sqrt(2).
    vec2 texel = uv * atlasSize;
    float texelsPerDiagonal = length(vec2(length(dFdx(texel)), length(dFdy(texel))));
    float pixelSize = max(texelsPerDiagonal * 0.35 / distanceRange, 0.0001);

    float distanceInside = texture(_Glyphs, texel / vec2(textureSize(_Glyphs, 0))).r - 128.0 / 255.0;  // 0 at the glyph's edge

    // The outlines of a text are drawn before its letters, with a hole for each letter. The hole ends one pixel inside the letter, so that
    // no gap is visible between them.
    bool isOnlyOutline = outlineWidth > 0.0 && faceColor.a == 0.0;
    float overlap = isOnlyOutline ? 1.0 : 0.0;  // in pixels
    float faceCoverage = clamp(distanceInside / pixelSize + 0.5 - overlap, 0.0, 1.0);

    // The texture only stores distances up to about 0.5. The widest outline ends half a pixel before that, so that its edge is still soft.
    float outlineDistance = min(outlineWidth * 0.5, 0.498 - pixelSize * 0.5);
    float outlineCoverage = clamp((distanceInside + outlineDistance) / pixelSize + 0.5, 0.0, 1.0) * step(0.001, outlineWidth);
    return mix(Premultiply(outlineColor) * outlineCoverage, Premultiply(faceColor), faceCoverage);
}

void main() {
    float isGlyph = kind.x, isSolidColor = kind.y, outlineWidth = kind.z;
    vec4 spriteColor = mix(texture(_MainTex, uv), vec4(1.0), isSolidColor) * Premultiply(faceColor);
    result = mix(spriteColor, GlyphColor(outlineWidth), isGlyph);
})"};

// Common vertex shader of the materials for large rectangles.
const std::string RectangleVertex = R"(
in vec3 Position;
in vec2 TextureCoordinates;
in vec4 Color;
out vec2 uv;
out vec4 premultipliedColor;

void main() {
    uv = TextureCoordinates;
    premultipliedColor = vec4(Color.rgb * Color.a, Color.a);
    gl_Position = ViewProjection * LocalToWorld * vec4(Position, 1.0);
})";
const ShaderSource TextureSource{.Vertex = RectangleVertex, .Fragment = R"(
uniform sampler2D _MainTex;
in vec2 uv;
in vec4 premultipliedColor;
out vec4 result;
void main() { result = texture(_MainTex, uv) * premultipliedColor; })"};
const ShaderSource SolidColorSource{.Vertex = RectangleVertex, .Fragment = R"(
in vec4 premultipliedColor;
out vec4 result;
void main() { result = premultipliedColor; })"};

struct SharedState {
    StrongRef<Material> DefaultMaterial, TextureMaterial, SolidColorMaterial;
    StrongRef<PixelTexture> WhiteTexture;
    void (*UploadNewGlyphs)() = nullptr;
};
SharedState& Shared() {
    static constinit Resettable<SharedState> state;
    return *state;
}

Ref<Material> GetOrMake(StrongRef<Material>& material, const char* shaderName, const ShaderSource& source) {
    if (!material) material = Material::Make(Shader::Add(shaderName, source));
    return material;
}

}  // namespace

Ref<Material> DefaultUiMaterial() { return GetOrMake(Shared().DefaultMaterial, "UI/Default", Source); }
Ref<Material> TextureUiMaterial() { return GetOrMake(Shared().TextureMaterial, "UI/Texture", TextureSource); }
Ref<Material> SolidColorUiMaterial() { return GetOrMake(Shared().SolidColorMaterial, "UI/SolidColor", SolidColorSource); }

Ref<Texture> WhiteTexture() {
    StrongRef<PixelTexture>& texture = Shared().WhiteTexture;
    if (!texture) {
        texture = PixelTexture::Make(1, 1);
        const Color white(1, 1, 1);
        texture->SetPixels({&white, 1});
        texture->Apply();
    }
    return texture;
}

void SetGlyphAtlas(Ref<Texture> atlas, void (*uploadNewGlyphs)()) {
    DefaultUiMaterial()->Set(Shader::Property("_Glyphs"), atlas);
    Shared().UploadNewGlyphs = uploadNewGlyphs;
}

void UpdateGlyphAtlas() {
    if (Shared().UploadNewGlyphs) Shared().UploadNewGlyphs();
}

}  // namespace Engine
